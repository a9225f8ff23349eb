/** Letters, marks and what joins the parts of a name. It begins with a letter. */
export const PERSON_NAME_RE = /^[\p{L}\p{M}][\p{L}\p{M}\s'’.-]*$/u;

/** At least one letter in the first line. */
export const BANK_NAME_RE = /^(?=.*\p{L})[\p{L}\p{M}0-9\s&'(),./’–-]+$/u;

/** In upper case: "51F-123.45", "59-X1 12345", "29A1234"; "59-MĐ1 123.45" is an electric moped. */
export const LICENSE_PLATE_RE = /^[0-9]{2}[- ]?[A-ZĐ]{1,2}[0-9]?[- ]?[0-9]{3}(?:\.[0-9]{2}|[0-9]{1,2})$/;

export const PERSONAL_TAX_CODE_RE = /^[0-9]{10,13}$/;

export const UUID_RE = /^[0-9a-f]{8}-[0-9a-f]{4}-[1-5][0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/i;
