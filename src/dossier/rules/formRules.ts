import type { DossierChange, DriverOnboardingView } from '../fields/dossierRecords';

/** What all forms of the dossier have in common. */
export interface DossierEntry {
  /**
   * The dossier that the entries are compared with. They are sent as changes of it. Null if the driver has no dossier.
   */
  view: DriverOnboardingView | null;
}

/**
 * A section, the emergency contact and the bank account share the code that sends them, and that handles changes of the
 * dossier from elsewhere. These rules are all that differs.
 */
export interface FormRules<Form extends DossierEntry> {
  /** The fields of the form, in their order. */
  fieldKeys(form: Form): string[];
  mayChange(form: Form, key: string): boolean;
  /** The keys of fields whose entry differs from the dossier. */
  changedKeys(form: Form): string[];
  /** The form as the driver sees it, and as it is sent. Fields that they may no longer change show the stored value. */
  shown(form: Form): Form;
  /** Bases the form on a newer dossier. What the driver has typed or photographed is kept. */
  moveOnto(form: Form, view: DriverOnboardingView): Form;
  /**
   * The changes to send. New photos are named by their files on the phone. Throws `driverDossierValidationError` if
   * there are errors.
   */
  changes(form: Form): DossierChange[];
  /** Notes the path of an uploaded photo on the server, so that it is not uploaded again. */
  noteUploaded?(form: Form, file: string, path: string): Form;
}
