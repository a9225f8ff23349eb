import { expect, test } from '@jest/globals';
import { changeOutgoing, outgoingOf } from './outbox';

test('of a conversation in which nothing is left to send, nothing is kept', () => {
  const neverWrittenIn = outgoingOf('none');
  changeOutgoing('ride-1', { text: 'Em tới rồi' });
  changeOutgoing('ride-2', { text: 'Chờ em' });
  changeOutgoing('ride-1', { text: '' });
  expect(outgoingOf('ride-1')).toBe(neverWrittenIn);
  expect(outgoingOf('ride-2').text).toBe('Chờ em');
});
