/*
 * Loads the transport contract of a ride and lays it out as a document with five numbered
 * sections. `useServerRecord` does the reading, and its value decides between the document and the
 * view for loading or failure. `ContractDocument` reads nothing itself: the functions of
 * `contractRows` turn the contract into sentences and rows, and it puts them in order. The
 * viewer's role and the ride's VAT amount are not part of the contract, so they are handed down
 * beside it for the customer rows and the VAT note.
 */
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import type { UserRole } from '@/core/config/appVariant';
import { useServerRecord } from '@/core/screen/useServerRecord';
import type { RideTransportContract } from '@/rides/record/rideAnswers';
import { rideService } from '@/rides/service/rideService';
import { LoadingOrFailed } from '@/ui/controls/LoadingOrFailed';
import { APP_SURFACE, APP_TEXT, APP_UI } from '@/ui/theme/appTheme';
import { SCREEN_CONTENT_STYLE } from '@/ui/theme/screenLayout';
import { RADIUS, SPACING } from '@/ui/theme/tokens';
import { ContractRow, ContractSection } from './ContractSection';
import {
  carrierRows,
  contractHistory,
  contractStatusLabel,
  isVatIncluded,
  journeyRows,
  paymentRows,
  responsibilityRows,
  vehicleRows,
} from './contractRows';
import { readContract } from './readContract';

interface Props {
  rideId: string;
  /**
   * Decides whether the customer's identity rows can appear, so it must be the role of the person
   * who is looking at the page.
   */
  viewerRole: UserRole;
  /** The VAT amount of the ride, for a contract that has none. */
  includedVatAmount: number;
}

/** The transport contract of a ride, as the server keeps it. */
export function RideTransportContractModal({ rideId, viewerRole, includedVatAmount }: Props) {
  const contract = useServerRecord({
    subject: rideId,
    // `readContract` runs inside the read, so an answer that makes it throw counts as a failed
    // read and does not reach the document. The signal is passed on so that the request can be
    // aborted.
    read: async ({ signal }) => readContract(await rideService.transportContract(rideId, { signal })),
    failure: { title: 'Chưa tải được hợp đồng', text: 'Không tải được hợp đồng chuyến.' },
  });
  // The value is tested before the error and the loading state, so a contract that is at hand
  // stays on the page during another read or after one that failed.
  if (contract.value) {
    return (
      <ScrollView contentContainerStyle={SCREEN_CONTENT_STYLE}>
        <ContractDocument contract={contract.value} reader={viewerRole} rideVatVnd={includedVatAmount} />
      </ScrollView>
    );
  }
  // Without a value, an error means failure and its absence means that the contract is still on
  // its way. `loading` together with an error is a retry that is running.
  return (
    <LoadingOrFailed
      failed={contract.error !== null}
      retrying={contract.loading}
      onRetry={contract.refresh}
      label="Đang tải hợp đồng"
    />
  );
}

interface DocumentProps {
  contract: RideTransportContract;
  reader: UserRole;
  rideVatVnd: number;
}

/**
 * Section 5 gets an empty list of rows, because only its heading is wanted: the terms follow as
 * numbered paragraphs, and the responsibilities come after a line. The responsibilities can use
 * their labels as keys since these are fixed and differ from each other, while the fees of section
 * 4 may repeat a label.
 */
function ContractDocument({ contract, reader, rideVatVnd }: DocumentProps) {
  const { contractCode, revision, status, legacyReconstructed, terms } = contract;
  // Kept in a variable because its length also decides about the dividing line. A contract without
  // responsibilities gives an empty list, and then neither the line nor the rows appear.
  const responsibilities = responsibilityRows(contract);
  return (
    <View style={styles.paper}>
      <Text role="heading" aria-level={1} style={styles.title}>
        {'Hợp đồng vận tải điện tử'.toLocaleUpperCase('vi-VN')}
      </Text>
      <Text selectable style={styles.centred}>
        Số: {contractCode}
      </Text>
      <Text style={styles.centred}>
        Bản {revision} · {contractStatusLabel(status)}
      </Text>
      <View style={styles.shortRule} />
      {contractHistory(contract).map((sentence) => (
        <Text key={sentence} style={styles.paragraph}>
          {sentence}
        </Text>
      ))}
      {legacyReconstructed && (
        <Text style={styles.notice}>
          Lưu ý: Bản này được dựng lại từ dữ liệu còn lưu của chuyến cũ, không phải snapshot tạo tại thời điểm đặt.
        </Text>
      )}

      <ContractSection title="1. Đơn vị vận tải" rows={carrierRows(contract)} />
      <ContractSection title="2. Khách hàng và hành trình" rows={journeyRows(contract, reader)} />
      <ContractSection title="3. Tài xế và phương tiện" rows={vehicleRows(contract)} />
      <ContractSection title="4. Giá trị và thanh toán" rows={paymentRows(contract)} />
      {isVatIncluded(contract, rideVatVnd) && <Text style={styles.small}>Đã bao gồm VAT</Text>}

      <ContractSection title="5. Điều khoản và trách nhiệm" rows={[]} />
      {terms?.map((term, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: terms are known by their number
        <Text key={index} style={styles.paragraph}>
          {index + 1}. {term}
        </Text>
      ))}
      {responsibilities.length > 0 && <View style={styles.rule} />}
      {responsibilities.map(([label, value]) => (
        <ContractRow key={label} label={label} value={value} />
      ))}
      <View style={styles.rule} />
      <Text style={styles.small}>Hợp đồng được lưu trên hệ thống zuvo và có thể tra cứu từ chi tiết chuyến.</Text>
    </View>
  );
}

/**
 * `paper` puts the same gap between its children, so headings, rows and paragraphs need no margins
 * for that. In `notice`, `overflow` clips the background to the rounded corners.
 */
const styles = StyleSheet.create({
  paper: { ...APP_SURFACE.card, gap: SPACING.sm, padding: SPACING.xl },
  title: { ...APP_TEXT.heading, fontSize: 18, lineHeight: 26, textAlign: 'center' },
  centred: { ...APP_TEXT.muted, textAlign: 'center' },
  shortRule: {
    alignSelf: 'center',
    width: 64,
    height: 1,
    marginVertical: SPACING.sm,
    backgroundColor: APP_UI.inputBorder,
  },
  paragraph: { ...APP_TEXT.body, textAlign: 'justify' },
  notice: {
    ...APP_TEXT.body,
    padding: SPACING.md,
    borderRadius: RADIUS.button,
    overflow: 'hidden',
    color: APP_UI.amber,
    backgroundColor: APP_UI.amberSoft,
  },
  rule: { height: 1, marginVertical: SPACING.sm, backgroundColor: APP_UI.border },
  small: { ...APP_TEXT.muted, fontStyle: 'italic' },
});
