import type { PermissionAnswer } from './types';

/** Keeps only the fields that the app uses. */
export function permissionAnswer(answer: { status: string; granted: boolean; canAskAgain: boolean }): PermissionAnswer {
  const status = answer.granted ? 'granted' : answer.status === 'denied' ? 'denied' : 'undetermined';
  return { status, granted: answer.granted, canAskAgain: answer.canAskAgain };
}

/** For browsers and tests, where only a refusal is final. */
export function answerOf(status: PermissionAnswer['status']): PermissionAnswer {
  return { status, granted: status === 'granted', canAskAgain: status !== 'denied' };
}
