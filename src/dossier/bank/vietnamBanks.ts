/*
 * Holds the banks that a driver can choose from and recognizes one by any of its names. The common
 * banks come first, and the others follow in alphabetical order regardless of case; the picker's
 * options keep that order. Lookup normalizes the given text and the listed names with the same
 * function and takes the first bank that fits. That is sound just as long as no two banks share a
 * normalized name, so a new bank or alias must be checked against the whole list.
 */
import { normalizeOptionSearch, type SelectOption } from '@/ui/pickers/optionSearch';

/**
 * One entry of the list. Because `value` is what gets stored, changing it leaves accounts saved
 * under the old name behind. Keeping the old name as an alias lets `findVietnamBank` still
 * recognize them: "OceanBank" leads to "MBV", and "Ngân hàng Đông Á" to "Vikki Bank". An alias may
 * not equal a name of another bank once both are normalized.
 */
interface VietnamBank {
  /** The short name, by which the bank is shown and stored. */
  value: string;
  /**
   * Shown below the short name as the option's description, and also a name for lookup. Branches
   * of one bank are entries of their own, such as "BNP HCM" and "BNP HN", so the branch has to
   * stay in this text: without it the two would share a name.
   */
  legalName: string;
  /** Codes, former names and other ways to write it. */
  aliases: string[];
}

/**
 * Keeps the long list readable, one bank to a call. The aliases are collected as rest arguments,
 * so a bank without any, such as "ACB", gets an empty array and not undefined. Code that spreads
 * `aliases` needs no check for that. The order matters for the first two arguments: the stored
 * name, then the legal name.
 */
const bank = (value: string, legalName: string, ...aliases: string[]): VietnamBank => ({ value, legalName, aliases });

/** The banks that most people have. */
export const COMMON_VIETNAM_BANK_OPTIONS: readonly VietnamBank[] = [
  bank('Vietcombank', 'Ngân hàng TMCP Ngoại Thương Việt Nam', 'VCB'),
  bank('VietinBank', 'Ngân hàng TMCP Công thương Việt Nam', 'ICB', 'CTG'),
  bank('BIDV', 'Ngân hàng TMCP Đầu tư và Phát triển Việt Nam'),
  bank('Agribank', 'Ngân hàng Nông nghiệp và Phát triển Nông thôn Việt Nam', 'VBA'),
  bank('MB', 'Ngân hàng TMCP Quân đội', 'MBBank', 'MB Bank'),
  bank('Techcombank', 'Ngân hàng TMCP Kỹ thương Việt Nam', 'TCB'),
  bank('VPBank', 'Ngân hàng TMCP Việt Nam Thịnh Vượng', 'VPB'),
  bank('ACB', 'Ngân hàng TMCP Á Châu'),
  bank('Sacombank', 'Ngân hàng TMCP Sài Gòn Tài Lộc', 'STB', 'Ngân hàng TMCP Sài Gòn Thương Tín'),
  bank('TPBank', 'Ngân hàng TMCP Tiên Phong', 'TPB'),
  bank('HDBank', 'Ngân hàng TMCP Phát triển Thành phố Hồ Chí Minh', 'HDB'),
  bank('VIB', 'Ngân hàng TMCP Quốc tế Việt Nam'),
  bank('SHB', 'Ngân hàng TMCP Sài Gòn - Hà Nội'),
  bank('MSB', 'Ngân hàng TMCP Hàng Hải', 'Maritime Bank', 'Ngân hàng TMCP Hàng Hải Việt Nam'),
  bank('LPBank', 'Ngân hàng TMCP Lộc Phát Việt Nam', 'LPB', 'LienVietPostBank', 'LienVietPost Bank'),
];

/** All banks that can be chosen by name. No two share a name, however it is written. */
export const VIETNAM_BANK_OPTIONS: readonly VietnamBank[] = [
  ...COMMON_VIETNAM_BANK_OPTIONS,
  bank('ABBANK', 'Ngân hàng TMCP An Bình', 'ABB'),
  bank('BacABank', 'Ngân hàng TMCP Bắc Á', 'BAB', 'Bac A Bank', 'NASB'),
  bank('BaoVietBank', 'Ngân hàng TMCP Bảo Việt', 'BVB', 'Bao Viet Bank'),
  bank('BIDC', 'Ngân hàng Đầu tư và Phát triển Campuchia'),
  bank('BNP HCM', 'Ngân hàng BNP Paribas – Chi nhánh Thành phố Hồ Chí Minh'),
  bank('BNP HN', 'Ngân hàng BNP Paribas – Chi nhánh Hà Nội'),
  bank('BOCHK', 'Ngân hàng Bank of China (Hong Kong) Limited – Chi nhánh Thành phố Hồ Chí Minh', 'Bank of China'),
  bank('BSP', 'Ngân hàng Bank SinoPac – Chi nhánh Thành phố Hồ Chí Minh', 'SinoPac', 'Bank SinoPac'),
  bank('BVBank', 'Ngân hàng TMCP Bản Việt', 'VCCB', 'VietCapitalBank', 'Viet Capital Bank'),
  bank('CAKE', 'TMCP Việt Nam Thịnh Vượng - Ngân hàng số CAKE by VPBank'),
  bank('CIMB', 'Ngân hàng TNHH MTV CIMB Việt Nam', 'CIMB Bank'),
  bank('Citibank', 'Ngân hàng Citibank, N.A. – Chi nhánh Hà Nội', 'CITI'),
  bank('COOPBANK', 'Ngân hàng Hợp tác xã Việt Nam', 'Co-opBank', 'Co-op Bank'),
  bank('CUBHCM', 'Ngân hàng Cathay United – Chi nhánh Thành phố Hồ Chí Minh', 'CUB - HCM', 'Cathay United Bank'),
  bank('DBSBank', 'Ngân hàng DBS Bank Ltd. – Chi nhánh Thành phố Hồ Chí Minh', 'DBS', 'DBS Bank'),
  bank('ESUN', 'Ngân hàng Thương mại E.SUN – Chi nhánh Đồng Nai', 'E.SUN', 'E.SUN Bank'),
  bank('Eximbank', 'Ngân hàng TMCP Xuất Nhập khẩu Việt Nam', 'EIB'),
  bank('GPBank', 'Ngân hàng Thương mại TNHH MTV Kỷ Nguyên Thịnh Vượng', 'GPB', 'Ngân hàng Dầu khí Toàn cầu'),
  bank('HongLeong', 'Ngân hàng TNHH MTV Hong Leong Việt Nam', 'HLBVN', 'Hong Leong', 'Hong Leong Bank'),
  bank('HSBC', 'Ngân hàng TNHH MTV HSBC (Việt Nam)'),
  bank('IBKHCM', 'Ngân hàng Công nghiệp Hàn Quốc - Chi nhánh TP. Hồ Chí Minh', 'IBK - HCM'),
  bank('IBKHN', 'Ngân hàng Công nghiệp Hàn Quốc - Chi nhánh Hà Nội', 'IBK - HN'),
  bank('ICBC', 'Ngân hàng Công thương Trung Quốc – Chi nhánh Hà Nội'),
  bank('IndovinaBank', 'Ngân hàng TNHH Indovina', 'IVB', 'Indovina', 'Indovina Bank'),
  bank('KBank', 'Ngân hàng Đại chúng TNHH Kasikornbank – Chi nhánh Thành phố Hồ Chí Minh', 'Kasikornbank'),
  bank('KEBHanaHCM', 'Ngân hàng KEB Hana – Chi nhánh Thành phố Hồ Chí Minh', 'KEB Hana - HCM'),
  bank('KEBHANAHN', 'Ngân hàng KEB Hana – Chi nhánh Hà Nội', 'KEB Hana - HN'),
  bank('KienLongBank', 'Ngân hàng TMCP Kiên Long', 'KLB', 'Kien Long Bank'),
  bank('KookminHCM', 'Ngân hàng Kookmin – Chi nhánh Thành phố Hồ Chí Minh', 'KBHCM', 'Kookmin - HCM'),
  bank('KookminHN', 'Ngân hàng Kookmin – Chi nhánh Hà Nội', 'KBHN', 'Kookmin - HN'),
  bank('MBV', 'Ngân hàng TNHH MTV Việt Nam Hiện Đại', 'OceanBank', 'Ngân hàng Đại Dương'),
  bank('NamABank', 'Ngân hàng TMCP Nam Á', 'NAB', 'Nam A Bank'),
  bank('NCB', 'Ngân hàng TMCP Quốc Dân', 'NVB', 'Navibank'),
  bank('Nonghyup', 'Ngân hàng Nonghyup – Chi nhánh Hà Nội', 'NHB HN', 'Nonghyup Bank'),
  bank('OCB', 'Ngân hàng TMCP Phương Đông'),
  bank('PGBank', 'Ngân hàng TMCP Thịnh vượng và Phát triển', 'PGB', 'Ngân hàng TMCP Xăng dầu Petrolimex'),
  bank('PublicBank', 'Ngân hàng TNHH MTV Public Việt Nam', 'PBVN', 'Public Bank'),
  bank('PVcomBank', 'Ngân hàng TMCP Đại Chúng Việt Nam', 'PVCB', 'PVcom Bank'),
  bank('PVcomBank Pay', 'Ngân hàng số PVcomBank', 'PVDB'),
  bank('SaigonBank', 'Ngân hàng TMCP Sài Gòn Công Thương', 'SGB', 'SGICB', 'Saigon Bank'),
  bank('SCB', 'Ngân hàng TMCP Sài Gòn'),
  bank('SeABank', 'Ngân hàng TMCP Đông Nam Á', 'SEAB', 'SSB', 'SeA Bank'),
  bank('ShinhanBank', 'Ngân hàng TNHH MTV Shinhan Việt Nam', 'SHBVN', 'Shinhan', 'Shinhan Bank'),
  bank('StandardChartered', 'Ngân hàng TNHH MTV Standard Chartered (Việt Nam)', 'SCVN', 'Standard Chartered'),
  bank(
    'Timo',
    'Ngân hàng số Timo by Ban Viet Bank (Timo by Ban Viet Bank)',
    'TIMO',
    'Timo by BVBank',
    'Timo by Ban Viet Bank',
  ),
  bank('TNEX', 'Ngân hàng số TNEX', 'TNEX by MSB'),
  bank('Ubank', 'TMCP Việt Nam Thịnh Vượng - Ngân hàng số Ubank by VPBank'),
  bank('UOB', 'Ngân hàng TNHH MTV United Overseas Bank (Việt Nam)', 'United Overseas Bank'),
  bank('VBSP', 'Ngân hàng Chính sách Xã hội', 'NHCSXH'),
  bank(
    'VCBNeo',
    'Ngân hàng Thương mại trách nhiệm hữu hạn một thành viên Ngoại thương Công nghệ số (Vietcombank Neo Limited)',
    'CBB',
    'CBBank',
    'CB Bank',
    'Ngân hàng Xây dựng',
    'CB',
  ),
  bank('VietABank', 'Ngân hàng TMCP Việt Á', 'VAB', 'Viet A Bank'),
  bank('VietBank', 'Ngân hàng TMCP Việt Nam Thương Tín', 'VBB', 'Viet Bank'),
  bank('Vikki Bank', 'Ngân hàng TNHH Một thành viên số Vikki', 'Vikki', 'DongABank', 'Dong A Bank', 'Ngân hàng Đông Á'),
  bank('VRB', 'Ngân hàng Liên doanh Việt - Nga'),
  bank('Woori', 'Ngân hàng TNHH MTV Woori Việt Nam', 'WVN', 'Woori Bank'),
];

/** The banks as options of a search field. */
export const vietnamBankChoices = (): SelectOption[] =>
  VIETNAM_BANK_OPTIONS.map(({ value, legalName, aliases }) => ({ value, description: legalName, aliases }));

/** The bank with this name or alias, however it is written. */
export function findVietnamBank(text: string): VietnamBank | undefined {
  // Lookup works on the normalized form, the same one that the names below are brought into. Thus
  // " vietcombank " finds "Vietcombank", and "ibk hcm" finds "IBKHCM". It is computed once, before
  // the search, because it is the same for all banks.
  const wanted = normalizeOptionSearch(text);
  // Text that is blank, or of which normalizing leaves nothing, names no bank. Returning here also
  // spares normalizing the whole list for an empty field.
  if (!wanted) return undefined;
  // The whole name must be equal, not just its beginning: "Vietin" finds nothing, although
  // "VietinBank" is listed. For "Ngân hàng Đông Á" the search passes the banks before it and stops
  // at "Vikki Bank", whose last alias matches. An unknown name gives undefined, which callers have
  // to handle. The result is the entry of the shared list itself and no copy, so it must not be
  // altered.
  return VIETNAM_BANK_OPTIONS.find(({ value, legalName, aliases }) =>
    [value, legalName, ...aliases].some((name) => normalizeOptionSearch(name) === wanted),
  );
}
