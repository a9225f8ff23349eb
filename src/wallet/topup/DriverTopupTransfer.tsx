import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { formatCurrency } from '@/core/text/format';
import { showAlert } from '@/platform/alert';
import { setClipboard } from '@/platform/clipboard';
import { RemoteImage } from '@/platform/RemoteImage';
import { Button } from '@/ui/controls/Button';
import { mediaUrl } from '@/ui/images/mediaSources';
import { APP_SURFACE, APP_TEXT } from '@/ui/theme/appTheme';
import { COLORS, FONT_WEIGHT, SPACING } from '@/ui/theme/tokens';
import { downloadQrImage } from '../invite/downloadQrImage';
import type { TopupPayment } from '../walletRecords';
import { openTopupBankApp, TOPUP_SENDER_APPS } from './topupBankApps';

interface Props {
  payment: TopupPayment;
  content: string;
  amount: number;
  disabled: boolean;
}

/** What the driver needs in their banking app: a QR code, and lines to copy. */
export function DriverTopupTransfer({ payment, content, amount, disabled }: Props) {
  const accountNumber = payment.accountNumber?.trim() ?? '';
  return (
    <View style={styles.card}>
      <Text role="heading" style={APP_TEXT.heading}>
        Chuyển khoản
      </Text>
      {payment.topupQrUrl && <VietQr address={mediaUrl(payment.topupQrUrl)} disabled={disabled} />}
      <View>
        <Text style={APP_TEXT.heading}>{payment.bankName?.trim()}</Text>
        {payment.accountName && <Text style={APP_TEXT.muted}>{payment.accountName}</Text>}
      </View>
      <CopyRows
        disabled={disabled}
        rows={[
          { label: 'Số tài khoản', shown: accountNumber, value: accountNumber },
          { label: 'Số tiền', shown: formatCurrency(amount), value: String(amount) },
          { label: 'Nội dung', shown: content, value: content },
        ]}
      />
      <Text style={APP_TEXT.muted}>Chuyển đủ số tiền nạp. Phí ngân hàng (nếu có) do người chuyển trả riêng.</Text>
      <BankApps disabled={disabled} />
    </View>
  );
}

/** Shows nothing if the picture cannot be loaded: the lines below it say the same. */
function VietQr({ address, disabled }: { address: string; disabled: boolean }) {
  const [brokenAddress, setBrokenAddress] = useState<string | null>(null);
  if (brokenAddress === address) return null;

  const save = async () => {
    try {
      await downloadQrImage(address, 'zuvo-vietqr-nap-vi');
    } catch {
      showAlert('Không lưu được VietQR');
    }
  };
  return (
    <View>
      <RemoteImage
        uri={address}
        resizeMode="contain"
        accessibilityLabel="Mã VietQR nhận tiền"
        onError={() => setBrokenAddress(address)}
        style={styles.qr}
      />
      <Button title="Lưu VietQR" variant="text" disabled={disabled} onPress={save} />
    </View>
  );
}

interface CopyRow {
  label: string;
  shown: string;
  value: string;
}

function CopyRows({ rows, disabled }: { rows: CopyRow[]; disabled: boolean }) {
  const [copied, setCopied] = useState<CopyRow | null>(null);
  const copy = async (row: CopyRow) => setCopied((await setClipboard(row.value).catch(() => false)) ? row : null);
  return (
    <View style={styles.rows}>
      {rows.map((row) => {
        const isCopied = copied?.label === row.label && copied.value === row.value;
        return (
          <View key={row.label} style={styles.row}>
            <View style={styles.value}>
              <Text style={APP_TEXT.muted}>{row.label}</Text>
              <Text selectable style={styles.valueText}>
                {row.shown}
              </Text>
            </View>
            <Button
              title={isCopied ? 'Đã chép' : 'Sao chép'}
              variant="text"
              accessibilityLabel={`Sao chép ${row.label.toLowerCase()}`}
              disabled={disabled}
              onPress={() => copy(row)}
              style={styles.copy}
            />
          </View>
        );
      })}
    </View>
  );
}

function BankApps({ disabled }: { disabled: boolean }) {
  const [isOpen, setIsOpen] = useState(false);
  const open = async (id: string) => {
    setIsOpen(false);
    try {
      await openTopupBankApp(id);
    } catch {
      const text = 'Mở app ngân hàng của bạn và dùng VietQR hoặc thông tin chuyển khoản.';
      showAlert('Không mở được ngân hàng', text);
    }
  };
  return (
    <View>
      <Button
        title="Chọn app ngân hàng"
        variant="outline"
        aria-expanded={isOpen}
        disabled={disabled}
        onPress={() => setIsOpen((before) => !before)}
      />
      {isOpen && (
        <>
          {TOPUP_SENDER_APPS.map(({ id, label }) => (
            <Button key={id} title={label} variant="text" onPress={() => open(id)} />
          ))}
          <Text style={APP_TEXT.muted}>Ngân hàng khác: mở app của bạn để quét VietQR hoặc nhập thông tin.</Text>
        </>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  card: { ...APP_SURFACE.softCard, padding: SPACING.lg, gap: SPACING.md },
  qr: {
    alignSelf: 'center',
    width: '100%',
    maxWidth: 220,
    aspectRatio: 1,
    backgroundColor: COLORS.background,
  },
  rows: { gap: SPACING.sm },
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', justifyContent: 'space-between' },
  value: { flexShrink: 1 },
  valueText: { ...APP_TEXT.body, fontWeight: FONT_WEIGHT.medium, fontVariant: ['tabular-nums'] },
  copy: { paddingHorizontal: 0 },
});
