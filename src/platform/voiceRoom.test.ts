import { expect, jest, test } from '@jest/globals';

jest.mock('@livekit/react-native', () => {
  const phone = { outputs: [] as string[], selected: [] as string[] };
  const AudioSession = {
    getAudioOutputs: async () => phone.outputs,
    selectAudioOutput: async (output: string) => void phone.selected.push(output),
  };
  return { phone, AudioSession, registerGlobals() {} };
});

import { setLoudspeaker } from './voiceRoom.ts';

const { phone } = jest.requireMock<{ phone: { outputs: string[]; selected: string[] } }>('@livekit/react-native');

test('without the loudspeaker, a call uses the best output at the ear', async () => {
  for (const outputs of [['speaker', 'earpiece', 'bluetooth'], ['speaker', 'headset'], ['speaker', 'earpiece'], []]) {
    phone.outputs = outputs;
    await setLoudspeaker(true);
    await setLoudspeaker(false);
  }
  expect(phone.selected.filter((output) => output !== 'speaker')).toEqual([
    'bluetooth',
    'headset',
    'earpiece',
    'earpiece', // The phone cannot tell which outputs it has.
  ]);
});
