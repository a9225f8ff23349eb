/** The family of the icon font. It is part of the phone's build, so the first frame can already use it. */
export const iconFont = (): string => 'AppIcons';
