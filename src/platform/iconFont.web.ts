const file: string = require('../../assets/fonts/AppIcons.ttf');

let face: FontFace | undefined;

/** The family of the icon font. The browser loads the font when the first icon is shown. */
export function iconFont(): string {
  if (!face) {
    face = new FontFace('AppIcons', `url(${file})`, { display: 'block' });
    document.fonts.add(face);
  }
  return face.family;
}
