/*
 * Feeds return addresses to the callback parser and sorts each outcome into a ticket, a
 * cancellation or a refusal.
 */
import { expect, test } from '@jest/globals';
import { RIDER_SOCIAL_RETURN_URL as BACK, isSocialCancellation, parseRiderSocialCallback } from './socialSettings';

/**
 * Five characters eight times and three more make 43, the exact length the parser demands.
 */
const TICKET = `${'aB3_-'.repeat(8)}xyz`;

const read = (url: string) => {
  try {
    // The attempt id contains a space, so a%201 matches only once it is decoded.
    return parseRiderSocialCallback(url, 'a 1').ticket;
  } catch (error) {
    // Only an error with the cancellation code counts as cancelled.
    return isSocialCancellation(error) ? 'cancelled' : 'refused';
  }
};

test.each([
  [`${BACK}?attempt=a%201&ticket=${TICKET}`, TICKET],
  [`${BACK}?more=x&ticket=${TICKET}&attempt=a%201`, TICKET],
  [`${BACK}?attempt=a%201&error=SOCIAL_CANCELLED`, 'cancelled'],
  [`${BACK}?attempt=other&error=SOCIAL_CANCELLED`, 'refused'], // the answer to another attempt cancels nothing
  [`${BACK}?attempt=a%201&error=&ticket=${TICKET}`, 'refused'],
  [`${BACK}?attempt=a%201&ticket=${TICKET}0`, 'refused'],
  [`${BACK}?attempt=a%201&ticket=${TICKET.replace('_', '/')}`, 'refused'],
  [`${BACK}?attempt=a%201&ticket=${TICKET}&ticket=${TICKET}`, 'refused'],
  [`${BACK}?attempt=a%201&ticket=${TICKET}&x`, 'refused'],
  [`${BACK}?attempt=a%201&ticket=${TICKET}&x=%`, 'refused'],
  [`${BACK}?attempt=a%201&ticket=${TICKET}#x`, 'refused'],
  [`${BACK}s?attempt=a%201&ticket=${TICKET}`, 'refused'],
  [BACK, 'refused'],
])('%s', (url, answer) => {
  expect(read(url)).toBe(answer);
});
