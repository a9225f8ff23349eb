/*
 * Lists the document sections as pressable rows, each with the status that riderDocumentStatus
 * derives from the review. The status is translated into an icon state and a label, and that label
 * is both shown and spoken. The rows hold no state: a new view gives new marks, and a press hands
 * the section to onOpen. The account actions for the rider stand below the list.
 */
import { Pressable, StyleSheet, Text, View } from 'react-native';
import {
  type ProfileReviewView,
  RIDER_DOCUMENT_SECTIONS,
  type RiderDocumentSection,
  riderDocumentTitle,
} from '@/account/review/riderReviewModel';
import { riderDocumentStatus } from '@/account/review/riderReviewRules';
import { AccountManagementActions } from '@/account/settings/AccountManagementActions';
import { AccountEditScreenLayout } from '@/ui/account/AccountEditScreenLayout';
import { ACCOUNT_NAVIGATION_CHEVRON_SIZE } from '@/ui/account/AccountNavigationRow';
import { ProfileReviewStatusIcon } from '@/ui/account/ProfileReviewStatusIcon';
import type { ProfileReviewState } from '@/ui/account/profileStatus';
import { useChangeAnnouncement } from '@/ui/controls/AnnouncedText';
import { AppIcon } from '@/ui/controls/AppIcon';
import { ACCOUNT_TYPOGRAPHY, APP_SURFACE, APP_UI, PRESSED } from '@/ui/theme/appTheme';
import { SPACING } from '@/ui/theme/tokens';

interface Props {
  view: ProfileReviewView;
  onBack: () => void;
  onOpen: (section: RiderDocumentSection) => void;
}

/** The sections of the rider's documents with their status. A press opens a section. */
export const RiderDocumentsOverview = ({ view, onBack, onOpen }: Props) => (
  <AccountEditScreenLayout title="Thông tin khách hàng" onBack={onBack}>
    <View style={styles.sections}>
      {RIDER_DOCUMENT_SECTIONS.map((section, index) => (
        <SectionRow
          key={section}
          title={riderDocumentTitle(section)}
          mark={sectionMark(view, section)}
          isFirst={index === 0}
          onPress={() => onOpen(section)}
        />
      ))}
    </View>
    <View style={styles.account}>
      <AccountManagementActions role="rider" />
    </View>
  </AccountEditScreenLayout>
);

interface SectionRowProps {
  title: string;
  mark: SectionMark;
  /**
   * The divider is a top border, so the first row must go without one.
   */
  isFirst: boolean;
  onPress: () => void;
}

function SectionRow({ title, mark: { state, label }, isFirst, onPress }: SectionRowProps) {
  // An aria-label takes the place of the texts inside the row for a screen reader, so the status
  // has to be part of it. The same string is watched for changes, which makes a new status
  // announce itself together with the title.
  const spoken = `${title}, ${label}`;
  useChangeAnnouncement(spoken); // for example, a section that was sent is now under review
  return (
    <Pressable
      role="button"
      aria-label={spoken}
      onPress={onPress}
      style={({ pressed }) => [styles.row, !isFirst && styles.divided, pressed && PRESSED]}
    >
      <View style={styles.texts}>
        <Text style={styles.title}>{title}</Text>
        <ProfileReviewStatusIcon state={state} label={label} caption captionText={label} inNamedRow />
      </View>
      <AppIcon name="chevron-forward" size={ACCOUNT_NAVIGATION_CHEVRON_SIZE} color={APP_UI.muted} />
    </Pressable>
  );
}

/**
 * The state picks the icon, and the label is what the rider reads and hears.
 */
interface SectionMark {
  state: ProfileReviewState;
  label: string;
}

/**
 * Maps the status of a section to its mark by comparing the exact Vietnamese texts. For example,
 * “Chờ duyệt” becomes pending with the label “Đang xác minh”, while “Đã duyệt” keeps its own text.
 * Any status that is not compared here ends as missing with “Chờ bổ sung”, so a renamed or added
 * status would show up that way without an error.
 */
function sectionMark(view: ProfileReviewView, section: RiderDocumentSection): SectionMark {
  const status = riderDocumentStatus(view, section);
  if (status === 'Chờ duyệt') return { state: 'pending', label: 'Đang xác minh' };
  if (status === 'Cần sửa') return { state: 'rejected', label: 'Bị từ chối' };
  return status === 'Đã duyệt' ? { state: 'verified', label: status } : { state: 'missing', label: 'Chờ bổ sung' };
}

/**
 * The hidden overflow cuts the pressed style of a row off at the edge of the card. The texts may
 * wrap, so a long status moves below the title instead of squeezing it.
 */
const styles = StyleSheet.create({
  sections: { ...APP_SURFACE.card, overflow: 'hidden' },
  row: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm, minHeight: 60, padding: SPACING.lg },
  divided: { borderTopWidth: 1, borderTopColor: APP_UI.border },
  texts: { flex: 1, flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', justifyContent: 'space-between' },
  title: { ...ACCOUNT_TYPOGRAPHY.value, color: APP_UI.ink },
  account: { marginTop: SPACING.xl },
});
