import { Pressable, StyleSheet, Text, View } from 'react-native';
import { ContentSection } from '@/ui/account/ContentSection';
import { ProfileReviewStatusIcon } from '@/ui/account/ProfileReviewStatusIcon';
import { useChangeAnnouncement } from '@/ui/controls/AnnouncedText';
import { AppIcon } from '@/ui/controls/AppIcon';
import { ACCOUNT_TYPOGRAPHY } from '@/ui/theme/appTheme';
import { COLORS, SPACING } from '@/ui/theme/tokens';
import type { DriverOnboardingView } from '../fields/dossierRecords';
import { type DriverRegistrationChecklistItem, driverRegistrationChecklist } from '../rules/registrationChecklist';
import { checklistCaption } from './checklistCaption';

interface Props {
  view: DriverOnboardingView;
  onOpenSection: (sectionId: string) => void;
}

/** The sections of the dossier, each with what it still needs. */
export function DriverRegistrationOverview({ view, onOpenSection }: Props) {
  const items = driverRegistrationChecklist(view).filter(({ id }) => id !== 'personal');
  return (
    <ContentSection modern>
      {items.map((item, index) => (
        <SectionRow key={item.id} item={item} isFirst={index === 0} onPress={() => onOpenSection(item.id)} />
      ))}
    </ContentSection>
  );
}

interface SectionRowProps {
  item: DriverRegistrationChecklistItem;
  isFirst: boolean;
  onPress: () => void;
}

function SectionRow({ item, isFirst, onPress }: SectionRowProps) {
  const [caption, state] = checklistCaption(item);
  const spoken = `${item.title}, ${caption}`;
  useChangeAnnouncement(spoken); // for example that the section waits for review now
  return (
    <Pressable
      role="button"
      aria-label={spoken}
      onPress={onPress}
      style={({ pressed }) => [styles.row, !isFirst && styles.separated, pressed && styles.pressed]}
    >
      <View style={styles.texts}>
        <Text style={styles.title}>{item.title}</Text>
        <ProfileReviewStatusIcon state={state} label={caption} caption captionText={caption} inNamedRow />
      </View>
      <AppIcon name="chevron-forward" size={18} color={COLORS.muted} />
    </Pressable>
  );
}

const styles = StyleSheet.create({
  row: {
    minHeight: 56,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACING.sm,
    paddingHorizontal: SPACING.lg,
    paddingVertical: SPACING.md,
  },
  separated: { borderTopWidth: StyleSheet.hairlineWidth, borderTopColor: COLORS.border },
  pressed: { backgroundColor: COLORS.surfaceAlt },
  // With large text the mark moves below the title.
  texts: { flex: 1, flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: SPACING.sm },
  title: { ...ACCOUNT_TYPOGRAPHY.body, flexGrow: 1, color: COLORS.text },
});
