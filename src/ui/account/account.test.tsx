/*
 * Tests the account rows, accordions, edit layouts and the pull-to-refresh hook through what a
 * user sees, hears and presses. Most cases render a component, press or type, and then check the
 * accessible names and the calls of one shared mock. The hook is driven with promises that the
 * test settles by hand, which fixes the order in which overlapping refreshes end.
 */
import { afterEach, expect, jest, test } from '@jest/globals';
import { act, render, renderHook, screen, userEvent } from '@testing-library/react-native';
import type { ComponentProps } from 'react';
import { Text } from 'react-native';
import { OnScreen, pressBackInDialog } from '@/core/screen/testScreen';
import { AccordionGroup } from './AccordionGroup';
import { AccountDetailsAccordion } from './AccountDetailsAccordion';
import { AccountEditModalLayout } from './AccountEditModalLayout';
import { AccountEditScreenLayout } from './AccountEditScreenLayout';
import { AccountNavigationRow } from './AccountNavigationRow';
import { InlineEditableProfileRow } from './InlineEditableProfileRow';
import { usePullToRefresh } from './usePullToRefresh';

/**
 * Serves as the handler for presses, and in one test for text changes.
 */
const pressed = jest.fn();
// Without this, calls from one test would count in the next and break the checks on call counts.
afterEach(() => {
  pressed.mockClear();
});

/**
 * Throws unless exactly one button matches, so a lookup is already a check of the spoken name.
 */
const button = (name: string) => screen.getByRole('button', { name });

type Row = Partial<ComponentProps<typeof InlineEditableProfileRow>>;

// Each case gives its name, the props, the expected spoken name and the expected caption. A null
// caption means that no mark is drawn; an empty string means that a mark is drawn but its text is
// not checked.
test.each<[string, Row, string, string | null]>([
  ['without review', { value: '0901' }, 'SĐT: 0901', null],
  ['empty', {}, 'SĐT: Chưa cập nhật', null],
  ['verified', { value: '0901', verificationStatus: 'verified' }, 'SĐT: 0901. Đã xác minh', null],
  ['expired', { value: '0901', verificationStatus: 'expired' }, 'SĐT: 0901. Giấy tờ đã hết hạn', 'Bị từ chối'],
  ['changed', { value: '0901', verificationStatus: 'changed' }, 'SĐT: 0901. Đã chỉnh sửa', ''],
  [
    'changed once more after a refusal',
    { value: '0901', verificationStatus: 'rejected', pendingValue: '0902' },
    'SĐT: 0901. Thay đổi đang chờ duyệt. Chờ duyệt: 0902',
    'Đang chờ duyệt',
  ],
  [
    'with another value that was refused',
    { value: '0901', refusedValue: '0902', personalCard: true },
    'SĐT: 0901. Bị từ chối: 0902',
    'Bị từ chối: 0902',
  ],
  [
    'with words of its own',
    { value: '0901', verificationStatus: 'missing', verificationLabel: 'Chưa xác minh', reviewCaptionText: 'Xác minh' },
    'SĐT: 0901. Chưa xác minh',
    'Xác minh',
  ],
])('a profile row shows its review status: %s', async (_, row, name, caption) => {
  // The case's props come last, so they can override the common ones.
  await render(<InlineEditableProfileRow label="SĐT" editable editPresentation="modal" reviewCaption {...row} />);
  expect(button(name)).toBeTruthy();
  // Icons are recognised as text elements that are hidden from screen readers.
  const icons = screen.container.queryAll(({ type, props }) => type === 'Text' && props['aria-hidden']);
  expect(icons).toHaveLength(caption === null ? 1 : 2); // the chevron, and the mark if there is one
  expect(screen.queryByRole('img')).toBeNull(); // the button already names the status
  if (caption) expect(screen.getByText(caption)).toBeTruthy();
});

test('a row that cannot be edited now ignores presses and says so', async () => {
  await render(
    <InlineEditableProfileRow
      label="SĐT"
      value="0901"
      editable
      editPresentation="modal"
      editDisabled
      onEdit={pressed}
    />,
  );
  // Asking for `disabled: true` also checks that the state is announced, not just that presses
  // have no effect.
  const row = screen.getByRole('button', { name: 'SĐT: 0901', disabled: true });
  expect(row.props.accessibilityHint).toBe('Hiện chưa thể chỉnh sửa');
  await userEvent.press(row);
  expect(pressed).not.toHaveBeenCalled();
});

test('a row edits in place, and not while its form is being saved', async () => {
  // There is no `multiline` here, so the check below shows that the label alone makes the address
  // field multiline.
  const row = { label: 'Địa chỉ', draftValue: 'Số 12', editable: true, editing: true, onChangeText: pressed };
  const view = await render(<InlineEditableProfileRow {...row} />);
  const input = screen.getByLabelText('Nhập địa chỉ');
  expect(input.props.multiline).toBe(true);
  // The mock does not feed the text back, so the draft stays "Số 12" and one typed character gives
  // "Số 12!".
  await userEvent.type(input, '!');
  expect(pressed).toHaveBeenLastCalledWith('Số 12!');

  // The same row during a save: the editor is still there, but neither the input nor the pencil
  // can be used.
  await view.rerender(<InlineEditableProfileRow {...row} saving />);
  expect(screen.getByLabelText('Nhập địa chỉ').props.editable).toBe(false);
  expect(screen.getByRole('button', { name: 'Chỉnh sửa địa chỉ', disabled: true })).toBeTruthy();
});

// The limits of the badge: a negative count shows nothing, 99 is the last number shown in full,
// and 100 is the first shown as "99+" while its exact number is still read aloud.
test.each([
  [-3, false, null, 'Hộp thư'],
  [99, false, '99', 'Hộp thư, 99 chưa đọc'],
  [100, true, '99+', 'Hộp thư, 100 chưa đọc, Có mục bắt buộc đang chờ duyệt hoặc bị từ chối'],
])('a menu row with %s unread items, review warning %s', async (badge, reviewWarning, shown, name) => {
  await render(
    <AccountNavigationRow icon="mail" title="Hộp thư" badge={badge} reviewWarning={reviewWarning} onPress={pressed} />,
  );
  expect(button(name)).toBeTruthy();
  // Looks for any digit, so a stray "0" or "-3" would fail too.
  if (shown) expect(screen.getByText(shown)).toBeTruthy();
  else expect(screen.queryByText(/\d/)).toBeNull();
});

// A and B share a group and C stands outside it, so opening B must close A and leave C open.
test('only one accordion of a group is open; others open independently', async () => {
  const accordion = (title: string) => (
    <AccountDetailsAccordion title={title} icon="gift-outline">
      <Text>Nội dung {title}</Text>
    </AccountDetailsAccordion>
  );
  await render(
    <>
      <AccordionGroup>
        {accordion('A')}
        {accordion('B')}
      </AccordionGroup>
      {accordion('C')}
    </>,
  );
  // The title is a separate child of the text, so the parts are joined before they are compared.
  const open = () => screen.queryAllByText(/^Nội dung/).map(({ children }) => children.join(''));
  await userEvent.press(button('A'));
  await userEvent.press(button('C'));
  expect(open()).toEqual(['Nội dung A', 'Nội dung C']);
  await userEvent.press(button('B'));
  expect(open()).toEqual(['Nội dung B', 'Nội dung C']);
  // A second press closes the open accordion and opens no other in its place.
  await userEvent.press(button('B'));
  expect(open()).toEqual(['Nội dung C']);
});

test('while a save runs, an edit screen can be left only with `allowBackWhileBusy`', async () => {
  // The overrides come last, so a case can also remove a prop by passing undefined.
  const edit = (props: Partial<ComponentProps<typeof AccountEditScreenLayout>>) => (
    <OnScreen>
      <AccountEditScreenLayout
        title="E-mail"
        actionLabel="Lưu"
        onBack={pressed}
        onCancel={pressed}
        onSubmit={pressed}
        {...props}
      />
    </OnScreen>
  );
  const view = await render(edit({ busy: true }));
  // All three ways out of the form are tried, and none may reach its handler during the save.
  for (const name of ['Quay lại', 'Huỷ bỏ', 'Lưu']) await userEvent.press(button(name));
  expect(pressed).not.toHaveBeenCalled();

  await view.rerender(edit({ busy: true, allowBackWhileBusy: true }));
  await userEvent.press(button('Quay lại'));
  // Not busy any more, so cancel works again. `onSubmit` is still set, which shows that a handler
  // without a label gives no submit button.
  await view.rerender(edit({ actionLabel: undefined }));
  await userEvent.press(button('Huỷ bỏ'));
  // One call comes from back during the save and one from cancel after it.
  expect(pressed).toHaveBeenCalledTimes(2);
  expect(screen.queryByRole('button', { name: 'Lưu' })).toBeNull();
});

test('while a save runs, an edit dialog stays, but its result can be closed', async () => {
  // `busy` stays true in both halves of the test; only the alternate content makes the difference.
  const dialog = { title: 'E-mail', onCancel: pressed, onSubmit: pressed, busy: true };
  const view = await render(<AccountEditModalLayout {...dialog} error="E-mail đã được dùng." />);
  await pressBackInDialog();
  for (const name of ['Huỷ bỏ', 'Lưu']) await userEvent.press(button(name));
  expect(screen.getByRole('alert')).toHaveTextContent('E-mail đã được dùng.');
  expect(pressed).not.toHaveBeenCalled();

  // A mock of its own shows that the back press goes to `onAlternateCancel`.
  const closed = jest.fn();
  await view.rerender(
    <AccountEditModalLayout {...dialog} alternateContent={<Text>Đã gửi</Text>} onAlternateCancel={closed} />,
  );
  expect(screen.getByText('Đã gửi')).toBeTruthy();
  await pressBackInDialog();
  expect(closed).toHaveBeenCalledTimes(1);
});

test('a second pull joins the first, and a refresh of another account is ignored', async () => {
  const view = await renderHook((owner: string) => usePullToRefresh(owner), { initialProps: 'account-1' });
  // Collects the function that ends each task, in the order in which the tasks started.
  const ends: (() => void)[] = [];
  const task = jest.fn(() => new Promise<void>((resolve) => ends.push(resolve)));
  // `void` drops the returned promise. Otherwise `act` would wait for a task that ends only when
  // the test calls `end`.
  const pull = () => act(async () => void view.result.current.runPullRefresh(task));
  const end = (index: number) => act(async () => ends[index]());

  await pull();
  await pull();
  expect(task).toHaveBeenCalledTimes(1);
  expect(view.result.current.pullRefreshing).toBe(true);

  // A new owner clears the indicator at once, although the task of the first account is still
  // running.
  await view.rerender('account-2');
  expect(view.result.current.pullRefreshing).toBe(false);
  await pull();
  // Ends the first account's task late. It must not clear the indicator that now belongs to the
  // second account's refresh.
  await end(0);
  expect(view.result.current.pullRefreshing).toBe(true);
  await end(1);
  expect(view.result.current.pullRefreshing).toBe(false);

  // The reset follows in the same step, before the task has started. The count stays at 2, so this
  // task must never run.
  await act(async () => {
    view.result.current.runPullRefresh(task);
    view.result.current.resetPullRefresh(); // the user leaves the screen at the same moment
  });
  expect(task).toHaveBeenCalledTimes(2);

  // A failed refresh passes its error on to the caller and still clears the indicator.
  const failing = () => Promise.reject(new Error('lost'));
  await act(() => expect(view.result.current.runPullRefresh(failing)).rejects.toThrow('lost'));
  expect(view.result.current.pullRefreshing).toBe(false);
});
