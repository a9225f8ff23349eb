import { extractFormError } from '@/core/api/apiErrors';

/** A failure that the chat explains itself: `message` is the text for the user. */
export class ChatRequestError extends Error {}

/** The text for a failed request; null if nothing need be shown. */
export const chatFailureText = (error: unknown, fallback: string): string | null =>
  error instanceof ChatRequestError ? error.message : extractFormError(error, fallback);
