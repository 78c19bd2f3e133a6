/*
 * Turns a slide, or a bare list of text elements, into one SlideContent that says what the slide
 * shows and in which layout. A usable stored document is taken as it is, apart from one repair;
 * otherwise a draft is derived from the slide's kind, its text parts and, for a song, its group.
 * Both entry points end in finish, which adds the source slide id and the named slots and drops
 * undefined fields. Nothing here changes the slide it is given.
 */
import { buildSongCopyrightText } from '@shared/presets/content/songCopyright';
import { sectionRoleOf } from '@shared/slides/elements';
import type { TextElement } from '@shared/slides/textElement';
import type { GroupV3 } from '@shared/timeline/group';
import type { SlideV3 } from '@shared/timeline/slide';
import type { LayoutIntent, SlideContent } from '@shared/timeline/slideContent';
import { isSongKind, isSongTitleSlide } from '@shared/timeline/slideKinds';
import { withoutUndefined } from '@shared/utils/withoutUndefined';
import { churchCcliLicenseNumber } from '@/stores/account/accountStore';
import { extractSlideTextParts, type SlideTextParts } from './textParts';

export type DocumentSource = Partial<SlideV3> & Pick<SlideV3, 'kind'> & { body?: string };

/**
 * The id is left out because finish adds it, with a fallback when there is none.
 */
type Draft = Omit<SlideContent, 'sourceSlideId'>;

/**
 * Typed as unknown so that includes accepts whatever a stored document holds, even a type that is
 * not in the list.
 */
const CONTENT_TYPES: readonly unknown[] = ['verse', 'song', 'slide', 'media'];

/** What a slide says: the document it stores, or one derived from its fields. Never fails. */
export function toContentDocument(slide: DocumentSource, group?: GroupV3): SlideContent {
  const stored = slide.metadata?.contentDocument;
  // A stored document of an unlisted type is passed over whole; none of its fields are mixed into
  // the derived one.
  if (!stored || !CONTENT_TYPES.includes(stored.contentType)) return finish(derive(slide, group), slide.id);

  // Older builds stored a passage that was typed as a slide under the type of a Bible verse.
  const isMistyped = stored.sourceKind === 'authored-passage' && stored.contentType === 'verse';
  // An empty body also falls back to primaryText. Slots that were stored are kept, since finish
  // builds them just when they are absent.
  const document: Draft = isMistyped
    ? { ...stored, contentType: 'slide', layoutIntent: 'passage', body: stored.body || stored.primaryText }
    : stored;
  return finish(document, stored.sourceSlideId || slide.id);
}

interface ElementSlide {
  id: string;
  elements: TextElement[];
  primaryType?: string;
  sectionTitle?: string;
  resolvedTitle?: string;
}

/**
 * There is no group or slide kind here, so scripture becomes an authored passage and the rest a
 * text slide, never a song or a verse.
 */
export function contentDocumentFromElements({
  id,
  elements,
  primaryType,
  sectionTitle,
  resolvedTitle,
}: ElementSlide): SlideContent {
  const parts = extractSlideTextParts({ resolvedTitle, metadata: { elements, primaryType, sectionTitle } });
  return finish(
    primaryType === 'scripture' ? passageOf(parts) : textSlideOf(parts, intentOfElements(primaryType, parts)),
    id,
  );
}

/**
 * The quote test comes first, so a quote role wins even when there is a body. Any body rules out
 * 'title': a main_point whose role is 'body' gives 'title' with a title alone, and 'body' once it
 * has body text.
 */
function intentOfElements(
  primaryType: string | undefined,
  { title, body, quote }: SlideTextParts,
): LayoutIntent {
  const role = sectionRoleOf(primaryType);
  if (role === 'quote' || (quote && !body)) return 'quote';

  const isHeading = role !== 'body' || (primaryType === 'main_point' && title);
  return isHeading && !body ? 'title' : 'body';
}

/**
 * The order matters. Media and songs return before any text parts are extracted, and the passage
 * test precedes the verse test because a typed slide may have the kind 'verse' as well: with
 * originalType 'TEXT' it becomes a passage, without it a verse.
 */
function derive(slide: DocumentSource, group: GroupV3 | undefined): Draft {
  if (slide.kind === 'media') {
    return {
      contentType: 'media',
      sourceKind: 'media',
      layoutIntent: 'media',
      primaryText: '',
      title: slide.title,
    };
  }
  if (isSongKind(slide.kind)) return songOf(slide, group);

  const parts = extractSlideTextParts(slide);
  if (isAuthoredPassage(slide)) return passageOf(parts);
  if (slide.kind === 'verse') return verseOf(slide, parts);
  return textSlideOf(parts, slide.layout === 'title' || slide.layout === 'quote' ? slide.layout : 'body');
}

function isAuthoredPassage({ kind, originalType, layout, variantSlot, metadata }: DocumentSource): boolean {
  const looksLikeScripture =
    kind === 'verse' ||
    layout === 'passage' ||
    variantSlot === 'verse' ||
    ['scripture', 'verse'].includes(metadata?.primaryType ?? '');
  // The scripture hints count just for slides typed as text; the kind 'passage' is enough by
  // itself.
  return kind === 'passage' || (originalType === 'TEXT' && looksLikeScripture);
}

/**
 * The words go into both primaryText and body, the same shape that toContentDocument gives a
 * mistyped stored passage.
 */
function passageOf({ primaryText, reference, version, notes }: SlideTextParts): Draft {
  return {
    contentType: 'slide',
    sourceKind: 'authored-passage',
    layoutIntent: 'passage',
    primaryText,
    body: primaryText,
    reference,
    version,
    notes,
  };
}

/**
 * hasScripture is taken out so that the spread does not carry it into the document.
 */
function textSlideOf({ hasScripture: _, ...texts }: SlideTextParts, layoutIntent: LayoutIntent): Draft {
  return { contentType: 'slide', sourceKind: 'authored-slide', layoutIntent, ...texts };
}

function verseOf(
  slide: DocumentSource,
  { primaryText, title, subtitle, reference, notes, version }: SlideTextParts,
): Draft {
  return {
    contentType: 'verse',
    sourceKind: 'scripture',
    layoutIntent: 'passage',
    primaryText,
    title,
    subtitle,
    reference,
    notes,
    version: slide.versionLabel || version,
    copyright: slide.metadata?.copyright || slide.copyright,
  };
}

function songOf(slide: DocumentSource, group: GroupV3 | undefined): Draft {
  // These defaults replace undefined alone, so an empty artist in the group is kept and does not
  // give way to the slide's subtitle.
  const {
    copyright,
    ccli,
    artist = slide.subtitle,
    songNumber = slide.songNumber,
  } = group?.songMetadata ?? {};
  const isTitle = isSongTitleSlide(slide);

  return {
    contentType: 'song',
    sourceKind: 'song',
    layoutIntent: isTitle ? 'title' : 'lyrics',
    primaryText: slide.content ?? '',
    title: group?.title || slide.title,
    subtitle: slide.subtitle,
    copyright: isTitle
      ? buildSongCopyrightText({
          copyright,
          ccli,
          artist,
          churchCcliLicenseNumber: churchCcliLicenseNumber(),
        })
      : undefined,
    songNumber,
    sectionLabel: slide.metadata?.sectionName || slide.metadata?.sectionLabel,
  };
}

/**
 * Stored slots are kept whole, not merged with fresh ones. An empty slide id becomes
 * 'unknown-slide', so sourceSlideId is never blank.
 */
function finish(document: Draft, slideId: string | undefined): SlideContent {
  return withoutUndefined({
    ...document,
    primaryText: document.primaryText ?? '',
    sourceSlideId: slideId || 'unknown-slide',
    slots: document.slots ?? buildSlots(document),
  });
}

/**
 * Names the fields by their place in a layout, such as title as 'heading'. The body has no slot; a
 * passage's words arrive through 'primary'.
 */
function buildSlots(document: Draft): SlideContent['slots'] {
  return withoutUndefined({
    heading: document.title,
    subheading: document.subtitle,
    attribution: document.attribution,
    number: document.songNumber,
    reference: document.reference,
    version: document.version,
    legal: document.copyright,
    'section-label': document.sectionLabel,
    notes: document.notes,
    primary: document.primaryText,
    quote: document.quote,
  });
}
