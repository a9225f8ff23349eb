import { answerOf } from './permissionAnswer';
import { type DeviceSettings, testDevice, testSetting } from './testDevice';
import type { PermissionAnswer } from './types';

type Permission = Extract<keyof DeviceSettings, `${string}Permission`>;

/** A permission of a device without prompts of its own: granted, unless a test says otherwise. */
export async function readTestPermission(name: Permission): Promise<PermissionAnswer> {
  return answerOf(testSetting(name) ?? 'granted');
}

/** The prompt comes once; its answer stays. */
export async function requestTestPermission(name: Permission): Promise<PermissionAnswer> {
  if (testSetting(name) === 'undetermined') testDevice.set(name, testSetting('promptAnswer') ?? 'granted');
  return readTestPermission(name);
}
