/*
 * Checks the issue lists of both roles against the form rules and the lookup, then the form's
 * messages just outside its limits. Each issue is tried as a real ticket, with its label as
 * subject and its hint as description, so neither may break a length limit.
 */
import { expect, test } from '@jest/globals';
import { supportFormErrorMessage, validateSupportForm } from './supportForm';
import { findTripSupportIssue, tripSupportGroups } from './supportIssues';

test('every issue can be sent as the subject of a ticket, and is found only with its own role and group', () => {
  for (const role of ['rider', 'driver'] as const) {
    const other = role === 'rider' ? 'driver' : 'rider';
    const groups = tripSupportGroups(role);
    expect(groups.flatMap(({ issues }) => issues)).toHaveLength(23);
    for (const { key: category, issues } of groups) {
      for (const issue of issues) {
        const description = issue.hint;
        expect(validateSupportForm({ category, subject: issue.label, description })).toBeNull();
        expect(findTripSupportIssue(role, category, issue.key)).toBe(issue);
        expect(findTripSupportIssue(other, category, issue.key)).toBeNull();
        // Picks a group that surely differs from the issue's own: SAFETY for TRIP, TRIP for the
        // other three.
        expect(findTripSupportIssue(role, category === 'TRIP' ? 'SAFETY' : 'TRIP', issue.key)).toBeNull();
      }
    }
  }
});

// The third row breaks two rules, but the subject is checked before the description, so only its
// message is expected.
test.each([
  [null, 'Tiêu đề', '0123456789', 'Vui lòng chọn nhóm vấn đề cần hỗ trợ.'],
  ['TRIP', ' abc ', '0123456789', 'Tiêu đề cần ít nhất 4 ký tự.'],
  ['TRIP', 'a'.repeat(121), '', 'Tiêu đề không được vượt quá 120 ký tự.'],
  ['TRIP', 'Tiêu đề', '  012345678  ', 'Mô tả cần ít nhất 10 ký tự để bộ phận hỗ trợ hiểu vấn đề.'],
  ['TRIP', 'Tiêu đề', 'a'.repeat(2001), 'Mô tả không được vượt quá 2.000 ký tự.'],
])('%s, "%s": says what is wrong', (category, subject, description, message) => {
  const error = validateSupportForm({ category, subject, description });
  expect(error && supportFormErrorMessage(error).message).toBe(message);
});
