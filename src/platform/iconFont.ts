/** The family of the icon font, which is a part of the phone's build: there at the first frame. */
export const iconFont = (): string => 'AppIcons';
