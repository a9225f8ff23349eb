import { answerOf } from './permissionAnswer';
import { type DeviceSettings, testDevice, testSetting } from './testDevice';
import type { PermissionAnswer } from './types';

type Permission = Extract<keyof DeviceSettings, `${string}Permission`>;

/** A permission in browsers and tests. It is granted, unless a test says otherwise. */
export async function readTestPermission(name: Permission): Promise<PermissionAnswer> {
  return answerOf(testSetting(name) ?? 'granted');
}

/** The prompt is shown once, and its answer is kept. */
export async function requestTestPermission(name: Permission): Promise<PermissionAnswer> {
  if (testSetting(name) === 'undetermined') testDevice.set(name, testSetting('promptAnswer') ?? 'granted');
  return readTestPermission(name);
}
