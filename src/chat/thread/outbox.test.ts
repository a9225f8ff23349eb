import { expect, test } from '@jest/globals';
import { changeOutgoing, outgoingOf } from './outbox';

test('a conversation with nothing left to send is forgotten', () => {
  const neverWrittenIn = outgoingOf('none');
  changeOutgoing('ride-1', { text: 'Em tới rồi' });
  changeOutgoing('ride-2', { text: 'Chờ em' });
  changeOutgoing('ride-1', { text: '' });
  expect(outgoingOf('ride-1')).toBe(neverWrittenIn);
  expect(outgoingOf('ride-2').text).toBe('Chờ em');
});
