/*
 * Shows the link for the invoice of one ride, the form that requests it, and the confirmation that
 * follows. All state comes from one call of `useRideInvoiceRequest`, and its result is passed down
 * whole, so the link, the fields and the confirmation agree with each other. The link opens the
 * form through `show`, typing goes through `update`, and the form's button calls `submit`. Once
 * `success` is set, the confirmation is given to the modal as its alternate content, and leaving
 * it calls `close`, as cancelling the form does.
 */
import type { ComponentProps } from 'react';
import { ActivityIndicator, Pressable, StyleSheet, Text, View } from 'react-native';
import { AccountEditModalLayout } from '@/ui/account/AccountEditModalLayout';
import { AnnouncedText } from '@/ui/controls/AnnouncedText';
import { AppIcon } from '@/ui/controls/AppIcon';
import { Button } from '@/ui/controls/Button';
import { ModalSurface } from '@/ui/controls/ModalSurface';
import { Input } from '@/ui/forms/Input';
import { APP_SURFACE, APP_TEXT, APP_UI, PRESSED } from '@/ui/theme/appTheme';
import { COLORS, SPACING } from '@/ui/theme/tokens';
import { INVOICE_FIELD_LIMITS, type InvoiceInput, readTaxCode } from './invoiceInput';
import { useRideInvoiceRequest } from './useRideInvoiceRequest';

export const INVOICE_SUCCESS_MESSAGE = 'Zuvo đã nhận yêu cầu hóa đơn của bạn.';

/**
 * Taken from the hook's return type, so a change there shows up as a type error in the components
 * below.
 */
type Invoice = ReturnType<typeof useRideInvoiceRequest>;

/** The link that requests the invoice of a ride, or says that this was done. */
export function RideInvoiceRequestAction({ rideId }: { rideId: string }) {
  const invoice = useRideInvoiceRequest(rideId);
  // `error` has two places: in the modal while the form is open, and below the link while it is
  // closed. The check of `open` keeps the page from showing it a second time behind the form.
  const { open, success, busy, error } = invoice;
  return (
    <View>
      <InvoiceLink invoice={invoice} />
      {error && !open && (
        <AnnouncedText role="alert" style={styles.error}>
          {error}
        </AnnouncedText>
      )}
      <AccountEditModalLayout
        visible={open}
        title="Yêu cầu xuất hóa đơn"
        actionLabel="Gửi yêu cầu"
        busy={busy}
        error={error}
        onSubmit={() => void invoice.submit()}
        onCancel={invoice.close}
        alternateContent={success && <Confirmation onClose={invoice.close} />}
        onAlternateCancel={invoice.close}
      >
        <InvoiceFields invoice={invoice} />
      </AccountEditModalLayout>
    </View>
  );
}

/**
 * Whether there is an `onPress` decides everything about pressing: the disabled state, what a
 * screen reader hears, and the underlined link colour. A request that is already known keeps its
 * tick during loading, and the spinner appears only without one.
 */
function InvoiceLink({ invoice }: { invoice: Invoice }) {
  const { text, onPress } = linkOf(invoice);
  const { request, loading } = invoice;
  return (
    <Pressable
      role="button"
      aria-label={text}
      aria-disabled={!onPress}
      aria-busy={loading}
      disabled={!onPress}
      onPress={onPress}
      style={({ pressed }) => [styles.link, pressed && PRESSED]}
    >
      {request ? (
        <AppIcon name="checkmark-circle-outline" size={18} color={APP_UI.muted} />
      ) : (
        loading && <ActivityIndicator size="small" color={APP_UI.muted} />
      )}
      <Text style={[styles.linkText, onPress && styles.activeLinkText]}>{text}</Text>
    </Pressable>
  );
}

/**
 * The order matters. A known request wins over loading, so reading again does not take "sent" off
 * the page. After that, `loaded` separates a read that found no request, where the form may be
 * opened, from one that failed, where a press reads again. The first two cases have no `onPress`,
 * which makes the link inactive.
 */
function linkOf({ request, loading, loaded, show, retry }: Invoice): { text: string; onPress?: () => void } {
  if (request) return { text: 'Đã gửi yêu cầu hóa đơn' };
  if (loading) return { text: 'Đang kiểm tra yêu cầu hóa đơn…' };
  return loaded
    ? { text: 'Yêu cầu xuất hóa đơn', onPress: show }
    : { text: 'Tải lại thông tin hóa đơn', onPress: retry };
}

/**
 * `field` is the key into the draft, the errors and the length limits, and the other properties go
 * to the input as they are. The fields appear in this order.
 */
const FIELDS: (Partial<ComponentProps<typeof Input>> & { field: keyof InvoiceInput })[] = [
  {
    field: 'taxCode',
    label: 'Mã số thuế',
    placeholder: '10 hoặc 13 chữ số',
    keyboardType: 'phone-pad', // digits and "-"
    autoCapitalize: 'none',
  },
  { field: 'companyName', label: 'Tên công ty/đơn vị', autoCapitalize: 'sentences' },
  { field: 'companyAddress', label: 'Địa chỉ công ty/đơn vị', autoCapitalize: 'sentences', multiline: true },
  {
    field: 'email',
    label: 'Email nhận hóa đơn',
    placeholder: 'ketoan@congty.vn',
    keyboardType: 'email-address',
    autoCapitalize: 'none',
  },
];

/**
 * The tax code gets no `maxLength`, because the input would cut the typed text before
 * `readTaxCode` sees it: "0312.345.678 - 001" has 18 characters for 13 digits. The other fields
 * are limited and keep the text as typed. Fields are locked while `busy`, so the entries cannot
 * change during the sending.
 */
const InvoiceFields = ({ invoice }: { invoice: Invoice }) =>
  FIELDS.map(({ field, ...input }) => (
    <Input
      {...input}
      key={field}
      required
      compact
      autoCorrect={false}
      editable={!invoice.busy}
      maxLength={field === 'taxCode' ? undefined : INVOICE_FIELD_LIMITS[field]}
      value={invoice.draft[field]}
      error={invoice.errors[field]}
      onChangeText={(text) => invoice.update(field, field === 'taxCode' ? readTaxCode(text) : text)}
    />
  ));

const Confirmation = ({ onClose }: { onClose: () => void }) => (
  <View style={styles.overlay}>
    <ModalSurface aria-modal maxWidth={440} style={styles.confirmation}>
      <View style={styles.badge}>
        <AppIcon name="checkmark" size={28} color={APP_UI.green} />
      </View>
      <AnnouncedText role="alert" style={styles.confirmationText}>
        {INVOICE_SUCCESS_MESSAGE}
      </AnnouncedText>
      <Button modern title="OK" onPress={onClose} style={styles.ok} />
    </ModalSurface>
  </View>
);

/**
 * `flexShrink` lets a long link text wrap beside its icon instead of running out of the row. The
 * badge is a circle because its radius, 28, is half of its width and height.
 */
const styles = StyleSheet.create({
  link: { alignSelf: 'flex-start', minHeight: 44, flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  linkText: { ...APP_TEXT.body, flexShrink: 1, color: APP_UI.muted },
  activeLinkText: { color: APP_UI.link, textDecorationLine: 'underline' },
  error: { ...APP_TEXT.muted, color: COLORS.danger },
  overlay: { flex: 1, justifyContent: 'center', paddingHorizontal: SPACING.lg, backgroundColor: 'rgba(0,0,0,0.45)' },
  confirmation: { ...APP_SURFACE.card, alignItems: 'center', gap: SPACING.lg, padding: SPACING.xxl },
  badge: {
    width: 56,
    height: 56,
    borderRadius: 28,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: APP_UI.greenSoft,
  },
  confirmationText: { ...APP_TEXT.heading, textAlign: 'center' },
  ok: { alignSelf: 'stretch' },
});
