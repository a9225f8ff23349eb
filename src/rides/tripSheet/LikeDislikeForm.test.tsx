import { beforeEach, expect, jest, test } from '@jest/globals';
import { fireEvent, render, screen } from '@testing-library/react-native';
import type { ComponentProps } from 'react';
import { later, OnScreen } from '@/core/screen/testScreen';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { testDevice } from '@/platform/testDevice';
import type { DriverRating } from '../record/rideRating';
import { LikeDislikeForm } from './LikeDislikeForm';

const [REASON, OTHER_REASON] = ['Xe không giữ vệ sinh', 'Tài xế ứng xử không chuẩn mực'];

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
});

async function openForm(props: Partial<ComponentProps<typeof LikeDislikeForm>> = {}) {
  const onSubmit = jest.fn(async (_rating: DriverRating) => {});
  await render(<LikeDislikeForm showRiderTags onSubmit={onSubmit} {...props} />, { wrapper: OnScreen });
  return onSubmit;
}

const press = async (name: string, role: 'radio' | 'checkbox' | 'button' = 'button') => {
  await fireEvent.press(screen.getByRole(role, { name }));
  await later(10);
};
const write = (text: string) => fireEvent.changeText(screen.getByPlaceholderText('Nhận xét thêm'), text);
const send = () => press('Gửi đánh giá');

test('a dislike needs a reason, and is sent with what the rider wrote', async () => {
  const onSubmit = await openForm();
  await send();
  expect(shownAlert()?.message).toBe('Chọn thích hoặc không thích để đánh giá');
  pressAlert();
  await press('Không thích', 'radio');
  expect(testDevice.records('announcedTexts')).toEqual(['Bạn sẽ không còn được ghép với tài xế này ở các chuyến sau.']);
  await send();
  expect(shownAlert()?.message).toBe('Vui lòng chọn ít nhất một mục phù hợp.');
  pressAlert();
  screen.getByText('Vui lòng chọn ít nhất một mục phù hợp.');

  await press(REASON, 'checkbox');
  expect(screen.queryByText('Vui lòng chọn ít nhất một mục phù hợp.')).toBeNull();
  await press(OTHER_REASON, 'checkbox');
  await write('  Ghế ướt ');
  await send();
  expect(onSubmit.mock.calls).toEqual([[{ liked: false, comment: 'Ghế ướt', tags: [REASON, OTHER_REASON] }]]);
});

test('if the rider changes from a dislike to a like, nothing of the dislike is sent', async () => {
  const onSubmit = await openForm();
  await press('Không thích', 'radio');
  await press(REASON, 'checkbox');
  await write('Đi chậm');
  await press('Thích', 'radio');
  await send();
  expect(onSubmit).toHaveBeenCalledWith({ liked: true, comment: undefined, tags: [] });

  await press('Không thích', 'radio');
  expect(screen.getByPlaceholderText('Nhận xét thêm').props.value).toBe('');
  expect(screen.getByRole('checkbox', { name: REASON, checked: false })).toBeTruthy();
});

test('several presses send the rating once; after a failure, the entries are still there', async () => {
  let fail = (_error: Error) => {};
  const attempts = [new Promise((_resolve, reject) => (fail = reject)), Promise.resolve()];
  const onSubmit = jest.fn(async (_rating: DriverRating) => attempts.shift());
  await openForm({ onSubmit });
  await press('Không thích', 'radio');
  await press(REASON, 'checkbox');
  await send();
  await send();
  await press('Thích', 'radio');
  fail(new Error('lost'));
  await later(10);
  expect(shownAlert()?.message).toBe('Vui lòng thử lại.');
  pressAlert();
  await send();
  const rating = { liked: false, comment: undefined, tags: [REASON] };
  expect(onSubmit.mock.calls).toEqual([[rating], [rating]]);
});

test('a rated ride shows the stored rating, which cannot be changed', async () => {
  const onSubmit = jest.fn(async (_rating: DriverRating) => {});
  const { rerender } = await render(<LikeDislikeForm showRiderTags onSubmit={onSubmit} />, { wrapper: OnScreen });
  await press('Thích', 'radio');
  await rerender(
    <LikeDislikeForm
      showRiderTags
      disabled
      initialLiked={false}
      initialTags={[REASON]}
      initialComment="Ghế ướt"
      onSubmit={onSubmit}
    />,
  );
  expect(screen.getByRole('radio', { name: 'Không thích', checked: true })).toBeTruthy();
  expect(screen.getByRole('checkbox', { name: REASON, checked: true, disabled: true })).toBeTruthy();
  expect(screen.getByPlaceholderText('Nhận xét thêm').props).toMatchObject({ value: 'Ghế ướt', editable: false });
  await send();
  expect(onSubmit).not.toHaveBeenCalled();

  await rerender(<LikeDislikeForm showRiderTags disabled initialLiked onSubmit={onSubmit} />); // changed on another page
  expect(screen.getByRole('radio', { name: 'Thích', checked: true })).toBeTruthy();
});
