import type { PermissionAnswer } from './types';

/** The part of a package's answer that leaves this folder. */
export function permissionAnswer(answer: { status: string; granted: boolean; canAskAgain: boolean }): PermissionAnswer {
  const status = answer.granted ? 'granted' : answer.status === 'denied' ? 'denied' : 'undetermined';
  return { status, granted: answer.granted, canAskAgain: answer.canAskAgain };
}
