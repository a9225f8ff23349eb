import type { FieldErrors } from '@/core/text/validators';

/** The company that an invoice is for, and the e-mail address that it is sent to. */
export interface InvoiceInput {
  taxCode: string;
  companyName: string;
  companyAddress: string;
  email: string;
}

/**
 * The maximum length of each field. A tax code has none: if a longer one were cut off, it could be the code of another
 * company.
 */
export const INVOICE_FIELD_LIMITS: Readonly<Record<Exclude<keyof InvoiceInput, 'taxCode'>, number>> = {
  companyName: 255,
  companyAddress: 500,
  email: 254,
};

/** A tax code as it was typed or pasted, with any dash: "0312.345.678 – 001" is "0312345678-001". */
export const readTaxCode = (text: string): string =>
  text.replace(/[\s.]/g, '').replace(/[\u2010-\u2015\u2212\uFE58\uFE63\uFF0D]/g, '-');

export const normalizeInvoiceInput = ({ taxCode, companyName, companyAddress, email }: InvoiceInput): InvoiceInput => ({
  taxCode: taxCode.trim().replace(/^([0-9]{10})-([0-9]{3})$/, '$1$2'),
  companyName: companyName.trim(),
  companyAddress: companyAddress.trim(),
  email: email.trim().toLowerCase(),
});

/** The message of each refused field, in the order of the form. */
export function invoiceInputErrors(input: InvoiceInput): FieldErrors {
  const { taxCode, companyName, companyAddress, email } = normalizeInvoiceInput(input);
  const errors: FieldErrors = {};
  if (!/^([0-9]{10}|[0-9]{13})$/.test(taxCode)) errors.taxCode = 'Nhập mã số thuế 10 hoặc 13 chữ số.';
  if (!fits('companyName', companyName)) errors.companyName = 'Nhập tên công ty/đơn vị (tối đa 255 ký tự).';
  if (!fits('companyAddress', companyAddress))
    errors.companyAddress = 'Nhập địa chỉ công ty/đơn vị (tối đa 500 ký tự).';
  if (!fits('email', email) || !/^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(email)) {
    errors.email = 'Nhập email nhận hóa đơn hợp lệ.';
  }
  return errors;
}

const fits = (field: keyof typeof INVOICE_FIELD_LIMITS, text: string) =>
  text !== '' && text.length <= INVOICE_FIELD_LIMITS[field];
