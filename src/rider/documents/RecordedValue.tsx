/*
 * Displays review fields that cannot be edited here, either the submitted value with its status
 * and refusal reason or the approved value in use. Both go through one row component, so they are
 * formatted alike and differ in the label and the error text. An empty reason is turned into
 * undefined before it reaches FieldError.
 */
import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { riderReviewIcon, riderReviewValue } from '@/account/review/profileReviewState';
import type { ProfileReviewField, RiderReviewValue } from '@/account/review/riderReviewModel';
import { ProfileReviewStatusIcon } from '@/ui/account/ProfileReviewStatusIcon';
import { AccountFieldLabel } from '@/ui/forms/AccountEditTextField';
import { FieldError, FormRow } from '@/ui/forms/FormRow';
import { APP_TEXT } from '@/ui/theme/appTheme';

/** The label of a value on record, with the status of its review. */
export const RecordLabel = ({ field: { label, required, status } }: { field: ProfileReviewField }) => (
  <View style={styles.label}>
    <AccountFieldLabel label={label} required={required} />
    <ProfileReviewStatusIcon state={riderReviewIcon(status)} size={16} />
  </View>
);

/** A value on record, and why it was refused. */
export const RecordedValue = ({ field }: { field: ProfileReviewField }) => (
  <View style={styles.value}>
    <ValueRow label={<RecordLabel field={field} />} value={field.value} />
    <FieldError text={field.reason || undefined} />
  </View>
);

/** The value that is in use. */
export const ApprovedValue = ({ field: { label, approvedValue } }: { field: ProfileReviewField }) => (
  <ValueRow label={<AccountFieldLabel label={label} />} value={approvedValue} />
);

/**
 * The dash appears only if riderReviewValue gives null or undefined; an empty string would be
 * shown as it is. The text is selectable, so that a rider can copy a number from it.
 */
const ValueRow = ({ label, value }: { label: ReactNode; value: RiderReviewValue }) => (
  <FormRow label={label}>
    <Text selectable style={APP_TEXT.body}>
      {riderReviewValue(value) ?? '—'}
    </Text>
  </FormRow>
);

const styles = StyleSheet.create({
  label: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  value: { paddingVertical: 6 },
});
