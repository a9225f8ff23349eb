import { registerOutgoingClearer } from '@/core/api/memoryReadCache';

/**
 * What was sent to the support team and has no answer yet, by what it is about. It outlives the page: whoever leaves and
 * comes back must see it arrive, or they send it again.
 */
export function createUnderWay<Answer>() {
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
