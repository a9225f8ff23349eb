/*
 * Places date inputs and searchable selects in one form, in editable, preset, error and disabled
 * variants. Three values live in Pickers: its fields read them and write them back, and the line
 * of text at the top prints them, so a change is visible outside the field. The remaining fields
 * have fixed values or none, and no state behind them.
 */
import { useState } from 'react';
import { StyleSheet, Text } from 'react-native';
import { KeyboardForm } from '@/ui/forms/KeyboardForm';
import { CalendarDateInput } from '@/ui/pickers/CalendarDateInput';
import type { SelectOption } from '@/ui/pickers/optionSearch';
import { SearchableSelectField } from '@/ui/pickers/SearchableSelectField';
import { GalleryNavigator } from '../GalleryNavigator';

/**
 * The entries differ in shape: the first two have a description and no label, while the last has a
 * label that differs from its value. Three of the selects share this list.
 */
const BANKS: SelectOption[] = [
  { value: 'Ngân hàng A', description: 'Ngân hàng Thương mại Cổ phần Ngoại Thương Miền Đông', aliases: ['NHA'] },
  { value: 'Ngân hàng B', description: 'Ngân hàng Nông nghiệp và Phát triển Nông thôn Đồng bằng sông Cửu Long' },
  { value: 'HCM', label: 'TP. Hồ Chí Minh', aliases: ['Sài Gòn'] },
];

/**
 * A long list of 500 entries, made once at load. A description is set where the index divides by
 * 3, so "Phường 1" (index 0) and "Phường 4" (index 3) have one, while "Phường 2" and "Phường 3" do
 * not.
 */
const WARDS: SelectOption[] = Array.from({ length: 500 }, (_, index) => ({
  value: `Phường ${index + 1}`,
  description: index % 3 ? undefined : 'Quận Bình Thạnh, Thành phố Hồ Chí Minh',
}));

export default function PickersPage() {
  return <GalleryNavigator title="Ngày và danh sách" screen={Pickers} />;
}

function Pickers() {
  const [birthday, setBirthday] = useState('');
  const [bank, setBank] = useState('');
  // Starts on a value that WARDS contains: index 11 gives "Phường 12". Renaming the generated
  // values would leave this field with a value outside its options.
  const [ward, setWard] = useState('Phường 12');
  // The summary prints the state as stored and shows a dash for a birthday or bank not yet filled
  // in. The ward has no dash because it starts with a value.
  return (
    <KeyboardForm contentContainerStyle={styles.page}>
      <Text>{`Ngày sinh: ${birthday || '–'}, ngân hàng: ${bank || '–'}, phường: ${ward}`}</Text>
      <CalendarDateInput label="Ngày sinh" value={birthday} onChangeText={setBirthday} maximumDate="2008-12-31" />
      <CalendarDateInput label="Ngày hết hạn" value="05/03/2030" />
      <SearchableSelectField label="Ngân hàng" required options={BANKS} value={bank} onChange={setBank} allowCustom />
      <SearchableSelectField label="Phường" options={WARDS} value={ward} onChange={setWard} compact />
      <SearchableSelectField
        label="Chi nhánh"
        options={BANKS}
        value="Chi nhánh Thành phố Hồ Chí Minh, phòng giao dịch Nguyễn Thị Minh Khai"
        onChange={() => {}}
        error="Chọn chi nhánh của ngân hàng."
        appearance="underline"
      />
      <SearchableSelectField label="Hãng xe" options={BANKS} onChange={() => {}} disabled />
    </KeyboardForm>
  );
}

const styles = StyleSheet.create({ page: { padding: 16, gap: 16 } });
