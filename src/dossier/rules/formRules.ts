import type { DossierChange, DriverOnboardingView } from '../fields/dossierRecords';

/** What a driver is entering. */
export interface DossierEntry {
  /** The dossier on which the entries rest: they are sent as changes of it. null: the driver has none. */
  view: DriverOnboardingView | null;
}

/**
 * The dossier has one form, for a section, for the emergency contact and for the bank account. This is all in which these three
 * differ when they are sent, or when somebody else changes the dossier meanwhile.
 */
export interface FormRules<Form extends DossierEntry> {
  /** The fields of the form, in their order. */
  fieldKeys(form: Form): string[];
  mayChange(form: Form, key: string): boolean;
  /** The fields whose entries differ from the dossier. */
  changedKeys(form: Form): string[];
  /** As the driver sees it, and as it is sent: a field that they may not change any more is as the dossier has it. */
  shown(form: Form): Form;
  /** Lets the entries rest on another reading of the dossier. Nothing that was typed or taken is lost. */
  moveOnto(form: Form, view: DriverOnboardingView): Form;
  /** What to send; photos of the phone by their files. Throws `driverDossierValidationError` when it is not fit to send. */
  changes(form: Form): DossierChange[];
  /** Notes where a photo of the phone lies on the server: it is not uploaded again. */
  noteUploaded?(form: Form, file: string, path: string): Form;
}
