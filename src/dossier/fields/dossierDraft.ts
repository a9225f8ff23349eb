/** The entries of a dossier form: one for each shown field, by its key. */
export interface DossierDraft {
  /** Texts as typed; dates as DD/MM/YYYY, numbers as digits. */
  values: Record<string, string>;
  photos: Record<string, DossierPhotoSlot[]>;
}

/** One place for a photo. Both texts are empty if there is none. */
export interface DossierPhotoSlot {
  /** The stored path of the photo, or the file on the phone until it is uploaded. */
  value: string;
  /** The address that shows it. */
  display: string;
}
