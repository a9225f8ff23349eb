/** What a form holds of the dossier while the driver changes it: one entry for each shown field, by its key. */
export interface DossierDraft {
  /** Texts as typed; dates as DD/MM/YYYY, numbers as digits. */
  values: Record<string, string>;
  photos: Record<string, DossierPhotoSlot[]>;
}

/** One place for a photo; both are empty while there is none. */
export interface DossierPhotoSlot {
  /** The stored path of the photo, or the file on the phone until it is uploaded. */
  value: string;
  /** The address that shows it. */
  display: string;
}
