import { registerOutgoingClearer } from '@/core/api/memoryReadCache';

/**
 * Requests to the support team that have no answer yet, by their subject. They outlive the page: a user who leaves and
 * comes back has to see the request arrive, or they would send it again.
 */
export function createPendingRequests<Answer>() {
  const sent = new Map<string, Promise<Answer>>();
  registerOutgoingClearer(() => sent.clear());

  return {
    of: (subject: string): Promise<Answer> | undefined => sent.get(subject),
    send(subject: string, request: () => Promise<Answer>): Promise<Answer> {
      const answer = request().finally(() => {
        if (sent.get(subject) === answer) sent.delete(subject);
      });
      sent.set(subject, answer);
      return answer;
    },
  };
}
