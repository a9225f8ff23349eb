import { type ComponentProps, useState } from 'react';
import { SearchableSelectField } from '@/ui/pickers/SearchableSelectField';
import { findVietnamBank, vietnamBankChoices } from './vietnamBanks';

type SelectProps = ComponentProps<typeof SearchableSelectField>;

interface Props extends Omit<SelectProps, 'label' | 'options' | 'value'> {
  /**
   * As stored. If a bank is written in another way, its short name is shown, but the value stays until another bank is
   * chosen.
   */
  value: string;
  label?: string;
}

/** A bank from the list, or any other name. */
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
