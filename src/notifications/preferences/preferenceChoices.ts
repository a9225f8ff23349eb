import { fieldsOf } from '@/core/api/answerFields';
import type { PreferenceAccount } from '@/core/hooks';

/** What an account chose about its notifications. */
export interface NotificationPrefs {
  /** The sound that announces a new notification in the open app. */
  soundEnabled: boolean;
  /** If off, new chat messages make no sound and count as read. */
  chatNotifyEnabled: boolean;
  /** The driver's phone vibrates for a new offer. */
  vibrateOnOffer: boolean;
}

/** The choices that are known; the others are at their default. */
export type PreferenceChoices = Partial<NotificationPrefs>;

export const DEFAULT_APP_PREFERENCES: NotificationPrefs = {
  soundEnabled: true,
  chatNotifyEnabled: true,
  vibrateOnOffer: true,
};

export const PREFERENCE_KEYS = Object.keys(DEFAULT_APP_PREFERENCES) as (keyof NotificationPrefs)[];

/** Reads the choices from a stored record or an answer. Everything else in it is ignored. */
export function readPreferenceChoices(value: unknown): PreferenceChoices {
  const record = fieldsOf(value);
  return Object.fromEntries(
    PREFERENCE_KEYS.filter((key) => typeof record[key] === 'boolean').map((key) => [key, record[key]]),
  );
}

export const preferenceAccountKey = ({ id, role }: PreferenceAccount): string => `${role}:${id}`;
