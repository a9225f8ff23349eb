// The QR code by which Vietnamese banking apps fill in a transfer.
import { qrPicture } from './qrPicture.ts';

const BANK_CODES: Record<string, string> = {
  Vietcombank: '970436',
  Techcombank: '970407',
  VietinBank: '970415',
  BIDV: '970418',
  Agribank: '970405',
  'MB Bank': '970422',
  ACB: '970416',
  Sacombank: '970403',
};

interface Transfer {
  bankName: string;
  bankAccount: string;
  /** Without it the payer enters the amount. */
  amountVnd?: number;
  purpose?: string;
}

/** The picture, or null if `BANK_CODES` lacks the bank. */
export function transferQr(transfer: Transfer): Buffer | null {
  const bankCode = BANK_CODES[transfer.bankName];
  return bankCode ? qrPicture(transferText(bankCode, transfer)) : null;
}

/** The national format: nested fields of id, length and value, with a checksum at the end. */
function transferText(bankCode: string, { bankAccount, amountVnd, purpose }: Transfer) {
  const receiver = field('00', bankCode) + field('01', bankAccount);
  const text = [
    field('00', '01'),
    field('01', amountVnd === undefined ? '11' : '12'),
    field('38', field('00', 'A000000727') + field('01', receiver) + field('02', 'QRIBFTTA')),
    field('53', '704'), // dong
    amountVnd === undefined ? '' : field('54', String(amountVnd)),
    field('58', 'VN'),
    purpose === undefined ? '' : field('62', field('08', purpose)),
    '6304',
  ].join('');
  return text + checksum(text);
}

const field = (id: string, value: string) => id + String(value.length).padStart(2, '0') + value;

/** CRC-16/CCITT-FALSE, as the format asks for. */
function checksum(text: string) {
  let crc = 0xffff;
  for (const byte of Buffer.from(text)) {
    crc ^= byte << 8;
    for (let bit = 0; bit < 8; bit++) crc = crc & 0x8000 ? ((crc << 1) ^ 0x1021) & 0xffff : (crc << 1) & 0xffff;
  }
  return crc.toString(16).toUpperCase().padStart(4, '0');
}
