/*
 * Draws the consent part of a form: one or more boxes to tick, with document names in the labels
 * as links. A caller describes either a single box or a list of them; both are brought to one
 * list, and each entry becomes a row. The ticks belong to the caller: a press only calls
 * `onToggle`, and the row changes when new props arrive. `splitConsentLabel` decides which parts
 * of a label are links, and the same links are offered to every row.
 */
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { openPublicUrl } from '@/core/text/openPublicUrl';
import { AnnouncedText } from '@/ui/controls/AnnouncedText';
import { AppIcon } from '@/ui/controls/AppIcon';
import { RequiredMark } from '@/ui/forms/FormRow';
import { KycSectionCard } from '@/ui/forms/KycSectionCard';
import { APP_SURFACE, APP_TEXT, APP_UI } from '@/ui/theme/appTheme';
import { COLORS, FONT_SIZE } from '@/ui/theme/tokens';
import { type ConsentConfirmation, type ConsentLink, splitConsentLabel } from './consentLabel';

/**
 * The props come in two shapes: the three fields of a single box, or a list of confirmations.
 * Declaring `confirmations` as undefined in the first shape lets the code read that field on
 * either one and tell from it which shape it has.
 */
type LegalConsentContentProps = {
  /**
   * Shared by all rows. A link shows up only in a label that contains its document name, so an
   * entry that no label mentions is never drawn.
   */
  links: readonly ConsentLink[];
  /**
   * Colours the rows that are still unticked; ticked rows keep their normal look. Without
   * `errorMessage` the colour is the only sign.
   */
  error?: boolean;
  /** Shown below the rows if `error` is set. */
  errorMessage?: string;
} & (
  | { accepted: boolean; acceptanceLabel: string; onToggle: () => void; confirmations?: undefined }
  | { confirmations: readonly ConsentConfirmation[] }
);

/**
 * An intersection with the whole union, so a caller still has to give exactly one complete shape
 * of consent fields.
 */
type RegistrationLegalStepProps = LegalConsentContentProps & {
  title?: string;
  /** A plain group below a dividing line, instead of a card. */
  flat?: boolean;
};

/** The section of a form that asks for consent to the legal documents. */
export function RegistrationLegalStep({ title, flat = false, ...content }: RegistrationLegalStepProps) {
  // Only the title and `flat` are used here. The other props go on as one object, so the two
  // shapes of consent fields need no handling at this level.
  return (
    <KycSectionCard title={title} flat={flat}>
      <LegalConsentContent {...content} />
    </KycSectionCard>
  );
}

/** The boxes to tick. Document names in their labels open the public pages. */
export function LegalConsentContent({ links, error = false, errorMessage, ...rows }: LegalConsentContentProps) {
  // Wraps the single box in a list of one, so that the drawing below has one case to handle. The
  // fields are read through `rows` so that the check on `confirmations` also tells the compiler
  // that the other three are present. An empty list is not replaced: it draws no boxes.
  const confirmations = rows.confirmations ?? [
    { label: rows.acceptanceLabel, checked: rows.accepted, onToggle: rows.onToggle },
  ];
  // The label is the React key, so two boxes must not share the same wording. The message needs
  // both the flag and a text; otherwise the result is null, which also keeps an empty string from
  // becoming a direct child of the view.
  return (
    <View style={styles.rows}>
      {confirmations.map((confirmation) => (
        <ConsentRow key={confirmation.label} {...confirmation} links={links} error={error} />
      ))}
      {error && errorMessage ? (
        <AnnouncedText role="alert" style={styles.error}>
          {errorMessage}
        </AnnouncedText>
      ) : null}
    </View>
  );
}

/**
 * The label, the tick and its handler differ per row, whereas these two additions are the same for
 * all rows of the step.
 */
interface ConsentRowProps extends ConsentConfirmation {
  links: readonly ConsentLink[];
  error: boolean;
}

/**
 * Holds no tick of its own. If the caller's `onToggle` does not lead to a new `checked`, the row
 * looks the same after a press.
 */
function ConsentRow({ label, checked, onToggle, links, error }: ConsentRowProps) {
  // The tick is tested before the error, so a ticked row is never shown as missing: ticked gives
  // `checkedRow`, unticked with an error gives `missingRow`, unticked without one keeps the base
  // look. Label pieces without a page stay bare strings, which need no key. Linked pieces use
  // their text as key, so a linked name should occur only once in a label with the same spelling.
  return (
    <Pressable
      role="checkbox"
      aria-checked={checked}
      onPress={onToggle}
      style={[styles.row, checked ? styles.checkedRow : error && styles.missingRow]}
    >
      <View style={[styles.box, checked && styles.checkedBox]}>
        {checked && <AppIcon name="checkmark" size={16} color={COLORS.onPrimary} />}
      </View>
      <Text style={styles.label}>
        {splitConsentLabel(label, links).map(({ text, url }) =>
          url ? <DocumentLink key={text} text={text} url={url} /> : text,
        )}
        <RequiredMark required keepWithLabel />
      </Text>
    </Pressable>
  );
}

/** A press on the link opens the document and does not tick the box. */
function DocumentLink({ text, url }: { text: string; url: string }) {
  // A nested text rather than a button, so that a long document name flows and wraps with the
  // words around it. Being the innermost element with a press handler, it takes the touch ahead of
  // the row. The second argument is the wording for a link that could not be opened.
  return (
    <Text role="link" onPress={() => openPublicUrl(url, 'Chưa mở được liên kết')} style={styles.link}>
      {text}
    </Text>
  );
}

/**
 * `checkedRow` and `missingRow` set only colours and stand after `row` in the style list, so they
 * override those of the card while its layout stays. `flex-start` keeps the box at the top when a
 * label wraps over several lines. The box is 22 wide with a border of 1.5 on each side, which
 * leaves 19 for the checkmark of 16.
 */
const styles = StyleSheet.create({
  rows: { gap: 10 },
  row: { ...APP_SURFACE.softCard, flexDirection: 'row', alignItems: 'flex-start', gap: 12, padding: 14 },
  checkedRow: { borderColor: APP_UI.link, backgroundColor: APP_UI.blueSoft },
  missingRow: { borderColor: COLORS.danger, backgroundColor: COLORS.dangerBg },
  box: {
    width: 22,
    height: 22,
    borderRadius: 6,
    borderWidth: 1.5,
    borderColor: COLORS.borderStrong,
    backgroundColor: APP_UI.white,
    alignItems: 'center',
    justifyContent: 'center',
  },
  checkedBox: { borderColor: COLORS.primary, backgroundColor: COLORS.primary },
  label: { ...APP_TEXT.body, flex: 1 },
  link: { color: APP_UI.link, textDecorationLine: 'underline' },
  error: { fontSize: FONT_SIZE.small, color: COLORS.danger },
});
