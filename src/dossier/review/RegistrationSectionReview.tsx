import { StyleSheet, Text, View } from 'react-native';
import { APP_SURFACE, APP_TEXT } from '@/ui/theme/appTheme';
import { COLORS, RADIUS, SPACING } from '@/ui/theme/tokens';
import { driverOnboardingFieldLabel } from '../data/onboardingLabels';
import type { DossierField, DriverOnboardingView } from '../fields/dossierRecords';
import { type DriverRegistrationSection, driverRegistrationSectionDisplayFields } from '../rules/dossierSections';
import { DriverOnboardingProfile } from './DriverOnboardingProfile';
import { isRefused } from './sectionAction';

interface Props {
  view: DriverOnboardingView;
  section: DriverRegistrationSection;
  onEdit: (fieldKey: string) => void;
  onUpdated: (view: DriverOnboardingView) => void;
}

/** The fields of a section, and what an operator has refused. */
export function RegistrationSectionReview({ view, section, onEdit, onUpdated }: Props) {
  const keys = driverRegistrationSectionDisplayFields(section).map(({ key }) => key);
  const refusedElsewhere = section.fields.filter((field) => isRefused(field) && !keys.includes(field.key));
  return (
    <>
      <View style={styles.card}>
        <DriverOnboardingProfile
          view={view}
          display={{ kind: 'fields', keys }}
          readOnly={section.id !== 'personal'}
          onEdit={(key) => onEdit(section.id === 'bank' ? 'bank' : key)}
          onUpdated={onUpdated}
        />
      </View>
      {refusedElsewhere.length > 0 && <Refusals fields={refusedElsewhere} />}
    </>
  );
}

/** Refused fields that the page does not list, for example the name on an identity card. */
const Refusals = ({ fields }: { fields: DossierField[] }) => (
  <View style={styles.refusals}>
    {fields.map((field) => {
      const label = driverOnboardingFieldLabel(field);
      return (
        <View key={field.key}>
          <Text style={APP_TEXT.heading}>{label}</Text>
          <Text style={APP_TEXT.body}>{field.reason || `Cần bổ sung ${label.toLowerCase()}.`}</Text>
        </View>
      );
    })}
  </View>
);

const styles = StyleSheet.create({
  card: { ...APP_SURFACE.card, paddingHorizontal: SPACING.lg, paddingVertical: SPACING.sm },
  refusals: {
    gap: SPACING.md,
    padding: SPACING.lg,
    borderRadius: RADIUS.card,
    backgroundColor: COLORS.warningBg,
  },
});
