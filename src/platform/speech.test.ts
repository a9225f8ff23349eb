import { beforeEach, expect, jest, test } from '@jest/globals';

/** A phone on which Android can end the voice at any moment. */
const phone = jest.requireMock<{ phone: { hasVoice: boolean; isInstalled: boolean; said: string[] } }>('expo').phone;

jest.mock('expo', () => {
  const phone = { hasVoice: false, isInstalled: true, said: [] as string[] };
  const voice = {
    prepare: async () => {
      phone.hasVoice = phone.isInstalled;
      return phone.hasVoice;
    },
    speak: async (text: string) => {
      if (phone.hasVoice) phone.said.push(text);
      return phone.hasVoice;
    },
    stop: async () => {},
  };
  return { phone, requireNativeModule: () => voice };
});

import { speak, stopSpeaking } from './speech.ts';

beforeEach(() => {
  Object.assign(phone, { hasVoice: false, isInstalled: true, said: [] });
});

test('sentences are spoken again after Android has ended the voice, or once a voice is installed', async () => {
  phone.isInstalled = false;
  await speak('Rẽ trái');
  phone.isInstalled = true;
  await speak('Rẽ phải');
  phone.hasVoice = false;
  await speak('Đi thẳng');
  await speak('Đã đến nơi');
  expect(phone.said).toEqual(['Rẽ phải', 'Đi thẳng', 'Đã đến nơi']);
});

test('while the voice is being prepared, a later sentence or a stop replaces the waiting one', async () => {
  await Promise.all([speak('Rẽ trái'), speak('Rẽ phải')]);
  expect(phone.said).toEqual(['Rẽ phải']);

  phone.hasVoice = false;
  await Promise.all([speak('Đi thẳng'), stopSpeaking()]);
  expect(phone.said).toEqual(['Rẽ phải']);
});
