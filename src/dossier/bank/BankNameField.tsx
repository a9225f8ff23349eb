import { type ComponentProps, useState } from 'react';
import { SearchableSelectField } from '@/ui/pickers/SearchableSelectField';
import { findVietnamBank, vietnamBankChoices } from './vietnamBanks';

type SelectProps = ComponentProps<typeof SearchableSelectField>;

interface Props extends Omit<SelectProps, 'label' | 'options' | 'value'> {
  /** As stored: a bank written in another way is shown by its short name, and stays as it is until another is chosen. */
  value: string;
  label?: string;
}

/** A bank out of the list, or one that is not in it. */
export function BankNameField({ value, label = 'Tên ngân hàng', compact = true, maxLength = 255, ...field }: Props) {
  const [options] = useState(vietnamBankChoices);
  return (
    <SearchableSelectField
      {...field}
      label={label}
      options={options}
      value={findVietnamBank(value)?.value ?? value}
      compact={compact}
      maxLength={maxLength}
      searchPlaceholder="Tìm tên hoặc mã ngân hàng"
      allowCustom
      customActionLabel="Khác"
    />
  );
}
