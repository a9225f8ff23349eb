import { extractFormError } from '@/core/api/apiErrors';

/** A request of the chat ended in a way that only the chat can explain. `message` is for the user. */
export class ChatRequestError extends Error {}

/** The text for a failed request; null for what needs none. */
export const chatFailureText = (error: unknown, fallback: string): string | null =>
  error instanceof ChatRequestError ? error.message : extractFormError(error, fallback);
