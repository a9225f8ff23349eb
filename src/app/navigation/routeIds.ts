import type { AppRoutes } from '@/core/screen/routes';

/** Each conversation has a screen of its own: a tap on another one's message must not end up in the open one. */
export const chatThreadId = ({ params }: { params: AppRoutes['ChatThread'] }): string | undefined =>
  params.conversationId ?? params.rideId;
