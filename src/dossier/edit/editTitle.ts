/** The heading of a form that edits what `title` names. */
export const editTitle = (title: string): string =>
  `Chỉnh sửa ${title.charAt(0).toLocaleLowerCase('vi')}${title.slice(1)}`;
