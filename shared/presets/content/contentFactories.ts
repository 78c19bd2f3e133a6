/*
 * Turns verses, passages, songs and slides into content records, the common form that holds texts
 * by role before a preset is applied. Each factory stamps a new id and time, lists the texts to
 * show in `fields`, keeps the source facts under `data.meta`, and records the slide's place in
 * `sequence`. Optional texts that are empty get no field.
 */
import { verseCopyrightLine } from '../../bible/verseCopyrightLine';
import type { TextRole } from '../roles/textRole';
import {
  type ContentField,
  type ContentMeta,
  type ContentRecord,
  mintContentId,
  sequenceAt,
} from './contentRecord';
import { buildSongCopyrightText } from './songCopyright';

/**
 * Returns a list and not a field, so that callers can spread it and an absent or empty text leaves
 * no trace.
 */
function fieldIfSet(role: TextRole, text: string | undefined): ContentField[] {
  return text ? [{ role, text }] : [];
}

/**
 * The id has a random part, so building the same content twice gives two different ids.
 */
function stamp(kind: string): Pick<ContentRecord, 'id' | 'timestamp' | 'source'> {
  return { id: mintContentId(kind), timestamp: Date.now(), source: `${kind}-factory` };
}

interface VerseInput {
  text: string;
  reference: string;
  version?: string;
  copyright?: string;
  fumsToken?: string;
  book?: string;
  chapter?: number;
  verseStart?: number;
  verseEnd?: number;
}

export function createVerseContent(input: VerseInput): ContentRecord {
  const {
    text,
    reference,
    version,
    copyright = '',
    fumsToken = '',
    book,
    chapter,
    verseStart,
    verseEnd,
  } = input;

  return {
    ...stamp('verse'),
    type: 'verse',
    data: { copyright, fumsToken, meta: { book, chapter, verseStart, verseEnd, rawReference: reference } },
    fields: [
      { role: 'verse', text },
      { role: 'verse-address', text: reference },
      ...fieldIfSet('verse-version', version),
      ...fieldIfSet('verse-copyright', verseCopyrightLine(version, copyright)),
    ],
    sequence: sequenceAt(0, 1),
  };
}

interface PassageInput {
  text: string;
  reference?: string;
  version?: string;
  fumsToken?: string;
}

export function createPassageContent({
  text,
  reference,
  version,
  fumsToken = '',
}: PassageInput): ContentRecord {
  // "John 3:16" with version "NIV" becomes "John 3:16 NIV", and a reference that already contains
  // "NIV" stays as it is. Without a reference there is no label, even when a version is given.
  const label = reference && version && !reference.includes(version) ? `${reference} ${version}` : reference;

  // A passage has the type "slide", so `isPassage` in the meta is what tells it from an ordinary
  // slide.
  return {
    ...stamp('passage'),
    type: 'slide',
    data: { fumsToken, meta: { rawReference: reference, version, isPassage: true } },
    fields: [{ role: 'passage-text', text }, ...fieldIfSet('passage-address', label)],
    sequence: sequenceAt(0, 1),
  };
}

interface SongFieldsInput {
  lyrics?: string;
  title?: string;
  /** The finished copyright line. */
  copyright?: string;
  songNumber?: string;
  sectionLabel?: string;
  /** Leave the lyrics and the title out when they are empty. */
  guardLyricsAndTitle?: boolean;
}

export function buildSongFields(input: SongFieldsInput): ContentField[] {
  // Both fields exist at first, with an empty text for a missing value. The filter below drops the
  // empty ones only when `guardLyricsAndTitle` is set.
  const main: ContentField[] = [
    { role: 'song-lyrics', text: input.lyrics ?? '' },
    { role: 'song-title', text: input.title ?? '' },
  ];

  return [
    ...main.filter((field) => field.text || !input.guardLyricsAndTitle),
    ...fieldIfSet('song-copyright', input.copyright),
    ...fieldIfSet('song-number', input.songNumber),
    ...fieldIfSet('song-section', input.sectionLabel),
  ];
}

interface SongInput {
  title: string;
  lyrics?: string;
  /** With lines, the slide shows only the one at `currentBarIndex`. */
  lyricLines?: string[];
  /**
   * Counts from 0. An index past the last line gives an empty lyrics field.
   */
  currentBarIndex?: number;
  copyright?: string;
  ccli?: string;
  author?: string;
  churchCcliLicenseNumber?: string;
  songNumber?: string;
  sectionName?: string;
  groupId?: string;
}

export function createSongContent(input: SongInput): ContentRecord {
  const {
    title,
    lyrics,
    lyricLines,
    currentBarIndex = 0,
    ccli,
    author,
    songNumber,
    sectionName,
    groupId,
  } = input;
  const isMultiBar = Boolean(lyricLines?.length);

  // With three lines and `currentBarIndex` 2, the lyrics field holds the third line and the
  // sequence says last of three. `fullLyrics` still keeps the whole text.
  return {
    ...stamp('song'),
    type: 'song',
    data: { meta: { lyricLines, ccli, author, fullLyrics: lyrics, isMultiBar } },
    fields: buildSongFields({
      lyrics: isMultiBar ? lyricLines?.[currentBarIndex] : lyrics,
      title,
      copyright: buildSongCopyrightText({ ...input, artist: author }),
      songNumber,
      sectionLabel: sectionName,
    }),
    sequence: { ...sequenceAt(currentBarIndex, lyricLines?.length ?? 1), groupId, sectionName },
  };
}

interface SlideInput {
  title?: string;
  subtitle?: string;
  body?: string;
  quote?: string;
  notes?: string;
  meta?: ContentMeta;
  slideIndex?: number;
  totalSlides?: number;
  groupId?: string;
}

export function createSlideContent(input: SlideInput): ContentRecord {
  const { title, subtitle, body, quote, notes, meta, slideIndex = 0, totalSlides = 1, groupId } = input;

  // The caller's `meta` is spread last, so it can replace the facts computed here, such as
  // `hasQuote`.
  return {
    ...stamp('slide'),
    type: 'slide',
    data: { meta: { hasQuote: Boolean(quote), originalBody: body, originalQuote: quote, notes, ...meta } },
    fields: [
      ...fieldIfSet('slide-body', body),
      ...fieldIfSet('slide-title', title),
      ...fieldIfSet('slide-subtitle', subtitle),
      ...fieldIfSet('slide-quote', quote),
    ],
    sequence: { ...sequenceAt(slideIndex, totalSlides), groupId },
  };
}
