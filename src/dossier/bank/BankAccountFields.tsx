import { StyleSheet, View } from 'react-native';
import type { FieldErrors } from '@/core/text/validators';
import { AccountEditTextField, AccountFieldLabel } from '@/ui/forms/AccountEditTextField';
import { numberInput } from '@/ui/forms/numberInput';
import { DRIVER_BANK_HOLDER_MAX_LENGTH, DRIVER_BANK_NAME_MAX_LENGTH } from '../fields/fieldKeys';
import { BankNameField } from './BankNameField';
import type { BankAccountDraft } from './bankAccountDraft';

type BankKey = keyof BankAccountDraft;

interface Props {
  draft: BankAccountDraft;
  errors: FieldErrors;
  onChange: (change: Partial<BankAccountDraft>) => void;
  disabled?: boolean;
  /** The keys of fields that cannot be edited. */
  lockedFields?: readonly string[];
  /** Apply the length limits of a driver's dossier. */
  driverLimits?: boolean;
}

const LABELS: Record<BankKey, string> = {
  bankAccountHolder: 'Tên (theo tài khoản ngân hàng)',
  bankName: 'Tên ngân hàng',
  bankAccount: 'Số tài khoản ngân hàng',
};

const LONGEST_ACCOUNT = 16;

/** Holder, bank and number of the account that receives money. */
export function BankAccountFields({
  draft,
  errors,
  onChange,
  disabled = false,
  lockedFields = [],
  driverLimits = false,
}: Props) {
  const shared = (key: BankKey) => ({
    label: LABELS[key],
    labelContent: <AccountFieldLabel label={LABELS[key]} required />,
    required: true,
    value: draft[key],
    error: errors[key],
  });
  const isLocked = (key: BankKey) => disabled || lockedFields.includes(key);

  return (
    <View style={styles.fields}>
      <AccountEditTextField
        {...shared('bankAccountHolder')}
        stacked
        autoCapitalize="characters"
        autoCorrect={false}
        maxLength={driverLimits ? DRIVER_BANK_HOLDER_MAX_LENGTH : 100}
        editable={!isLocked('bankAccountHolder')}
        onChangeText={(bankAccountHolder) => onChange({ bankAccountHolder })}
      />
      <BankNameField
        {...shared('bankName')}
        appearance="underline"
        maxLength={driverLimits ? DRIVER_BANK_NAME_MAX_LENGTH : undefined}
        disabled={isLocked('bankName')}
        onChange={(bankName) => onChange({ bankName })}
      />
      <AccountEditTextField
        {...shared('bankAccount')}
        {...numberInput(draft.bankAccount, LONGEST_ACCOUNT, (bankAccount) => onChange({ bankAccount }))}
        editable={!isLocked('bankAccount')}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  fields: { gap: 16 },
});
