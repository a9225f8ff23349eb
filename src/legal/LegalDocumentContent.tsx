/*
 * Draws legal documents as bulleted text, either the ones an account has accepted or texts handed
 * in directly. Accepted documents without any sections are dropped first. What remains becomes
 * groups with a title and a line on state and date, and those groups pass through the same drawing
 * code that loose bullets use. If nothing readable remains, a short notice takes the place of the
 * list. Nothing here loads data or keeps state, so the output depends on the props alone.
 */
import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { writtenDate } from '@/core/text/writtenDate';
import { AppIcon } from '@/ui/controls/AppIcon';
import { KycSectionCard } from '@/ui/forms/KycSectionCard';
import { ACCOUNT_TYPOGRAPHY, APP_SURFACE, APP_TEXT, APP_UI } from '@/ui/theme/appTheme';
import { COLORS, SPACING } from '@/ui/theme/tokens';
import type { LegalSection } from './texts/legalText';

/** A legal document that an account accepted, with the text of that time. */
export interface LegalAcceptance {
  /**
   * Goes into the React key of the drawn document together with the line on state and date, so one
   * title may occur for several accepted revisions as long as that line differs.
   */
  title: string;
  /** Whether the accepted revision is still in force. */
  current: boolean;
  /** ISO 8601. */
  acceptedAt: string;
  /**
   * May turn out empty at run time. Such a document is not drawn, but it still counts when the
   * notice for an empty list is worded.
   */
  sections: readonly LegalSection[];
}

/**
 * Both options act on separate outcomes: `presentation` matters only when there is something to
 * read, `fillEmpty` only when there is not.
 */
interface AccountLegalDocumentsProps {
  documents: readonly LegalAcceptance[];
  /** "plain": without a card around it. */
  presentation?: 'card' | 'plain';
  /** If there are no documents, the text that says so is centred in the free height. */
  fillEmpty?: boolean;
}

/** The documents that an account has accepted, with their texts. */
export function AccountLegalDocuments({
  documents,
  presentation = 'card',
  fillEmpty = false,
}: AccountLegalDocumentsProps) {
  // The optional chaining also covers a record whose sections are absent at run time, although the
  // type requires them. An absent list and an empty one are both falsy here, so either drops the
  // document.
  const readable = documents.filter(({ sections }) => sections?.length);
  // Tests the filtered list, not `documents`, since the two differ when texts are absent. Two
  // documents with no sections give `readable.length` 0 and `documents.length` 2, so the notice
  // says that the text could not be loaded. With no documents at all it says that no acceptance is
  // recorded. If one of three is readable, this branch is skipped and that one is drawn.
  if (readable.length === 0) {
    // Returned before the choice between card and plain, so the notice has no card in either
    // presentation. `fill` adds only `flexGrow`, which has an effect when the parent has height
    // left to share; the centring itself comes from `empty`.
    return (
      <View style={[styles.empty, fillEmpty && styles.fill]}>
        <Text style={styles.emptyText}>
          {documents.length ? 'Chưa tải được nội dung bản đã đồng ý.' : 'Chưa ghi nhận bản chấp thuận.'}
        </Text>
      </View>
    );
  }

  // Turns each acceptance into a group. The state and the date are folded into one `meta` string
  // here, because the drawing code knows nothing of revisions in force. If `writtenDate` gives
  // null or undefined, the line ends after the words for "accepted" instead of showing that value.
  const content = (
    <LegalDocumentContent
      groups={readable.map(({ title, current, acceptedAt, sections }) => ({
        title,
        meta: `${current ? 'Bản hiện hành' : 'Bản đã đồng ý, không còn hiện hành'} · Đã đồng ý ${writtenDate(acceptedAt) ?? ''}`,
        sections,
      }))}
    />
  );
  // The content is the same in both cases; only the frame and its title differ. A plain caller
  // therefore gets no overall title and has to supply its own if it needs one.
  return presentation === 'plain' ? content : <KycSectionCard title="Hợp đồng và chính sách">{content}</KycSectionCard>;
}

/**
 * Both lists are optional and may be given together, in which case the items are drawn before the
 * sections. Leaving out both draws nothing.
 */
interface LegalTexts {
  /** Bullets without a heading. */
  items?: readonly string[];
  /**
   * Headings have to differ within one list, because each one serves as the React key of its
   * section.
   */
  sections?: readonly LegalSection[];
}

/**
 * Adds only the title and `meta` to the texts, so that once those two are taken off, the rest can
 * be handed to `Bullets` unchanged.
 */
interface LegalGroup extends LegalTexts {
  title: string;
  /**
   * Completes the React key with the title, which keeps two revisions of one document apart if
   * their state or date reads differently. When it is left out, no line is drawn under the title.
   */
  meta?: string;
}

/** Draws legal texts as bullets. Each group is one document with its title. */
export function LegalDocumentContent({ groups = [], ...texts }: LegalTexts & { groups?: readonly LegalGroup[] }) {
  // Loose texts come first, then the groups. `place` counts groups only, so three groups get two
  // dividing lines, and the first group has none even when loose bullets stand above it. The
  // heading role with level 2 exposes each document title to screen readers as a heading.
  return (
    <View style={styles.bullets}>
      <Bullets {...texts} />
      {groups.map(({ title, meta, ...groupTexts }, place) => (
        <View key={`${title} ${meta}`} style={[styles.bullets, place > 0 && styles.divided]}>
          <View style={styles.titleRow}>
            <View style={APP_SURFACE.iconTile}>
              <AppIcon name="document-text-outline" size={20} color={APP_UI.link} />
            </View>
            <Text role="heading" aria-level={2} style={styles.title}>
              {title}
            </Text>
          </View>
          {meta && <Text style={APP_TEXT.muted}>{meta}</Text>}
          <Bullets {...groupTexts} />
        </View>
      ))}
    </View>
  );
}

/**
 * Returns a fragment rather than a view, so the bullets become direct children of the caller's
 * `bullets` view and take their spacing from its `gap`. A wrapping view here would count as a
 * single child and lose that spacing. Each item's text is its own key, so items in one list have
 * to differ.
 */
function Bullets({ items = [], sections = [] }: LegalTexts): ReactNode {
  // From the second section on, `nextSection` adds its margin on top of the parent's gap, so
  // sections stand `SPACING.md` plus `SPACING.lg` apart, while plain items are `SPACING.md` apart.
  // The first section gets no extra margin, even after items.
  return (
    <>
      {items.map((item) => (
        <LegalBullet key={item} body={item} />
      ))}
      {sections.map((section, place) => (
        <View key={section.heading} style={place > 0 && styles.nextSection}>
          <LegalBullet {...section} />
        </View>
      ))}
    </>
  );
}

/**
 * Serves both kinds of bullet: an item passes only a body, a section is spread in with its heading
 * and body.
 */
export function LegalBullet({ heading, body }: { heading?: string; body: string }) {
  // The heading is nested inside the body's text, so the two wrap as one paragraph. The colon and
  // the space are added here, so headings should not end in a colon. Blank lines within a body are
  // kept, which is how one bullet can show several paragraphs.
  return (
    <View style={styles.bullet}>
      <View style={styles.dot} />
      <Text style={styles.body}>
        {heading && <Text style={styles.heading}>{heading}: </Text>}
        {body}
      </Text>
    </View>
  );
}

/**
 * `flex: 1` on `body` and `title` limits them to the width left beside the dot or icon, so long
 * text wraps instead of running out of the row. The dot's top margin moves it down from the top
 * edge towards the first line, where it stays however long the body grows. Where a theme style is
 * spread in, the overrides have to follow it to take effect.
 */
const styles = StyleSheet.create({
  empty: { paddingVertical: SPACING.xxl, alignItems: 'center', justifyContent: 'center' },
  fill: { flexGrow: 1 },
  emptyText: { ...ACCOUNT_TYPOGRAPHY.empty, color: COLORS.muted, textAlign: 'center' },
  bullets: { gap: SPACING.md },
  divided: {
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: COLORS.border,
    paddingTop: SPACING.lg,
    marginTop: SPACING.sm,
  },
  titleRow: { flexDirection: 'row', alignItems: 'center', gap: SPACING.md },
  title: { ...APP_TEXT.heading, flex: 1 },
  bullet: { flexDirection: 'row', gap: 10 },
  nextSection: { marginTop: SPACING.lg }, // more than the space between the paragraphs of one section
  dot: { width: 5, height: 5, borderRadius: 3, marginTop: 9, backgroundColor: APP_UI.muted },
  heading: { ...ACCOUNT_TYPOGRAPHY.section, color: APP_UI.ink },
  body: { ...APP_TEXT.body, flex: 1 },
});
