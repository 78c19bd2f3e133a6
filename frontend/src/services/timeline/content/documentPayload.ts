/*
 * Turns a slide into the payload that is stored for it: a content type, a layout and a list of
 * texts with roles. The slide first becomes a plain content document; the layout is then chosen
 * from both, and the fields are built from the document by the shared preset factories. For
 * ordinary slides, emphasis marks are put back in between, since the document has lost them.
 */
import {
  buildSongFields,
  createPassageContent,
  createSlideContent,
  createVerseContent,
} from '@shared/presets/content/contentFactories';
import type { GroupV3 } from '@shared/timeline/group';
import type { PayloadField, StoredContentPayload } from '@shared/timeline/payload';
import type { SlideContent } from '@shared/timeline/slideContent';
import { type DocumentSource, toContentDocument } from './contentDocument';
import { extractSlideTextParts, stripWellFormedEmphasis } from './textParts';

const KNOWN_LAYOUTS = ['verse', 'passage', 'lyrics', 'song-title', 'body', 'title', 'quote'];

const EMPHASIZED_TEXTS = ['title', 'subtitle', 'body', 'quote', 'primaryText'] as const;

/** The payload that fits a slide's document and layout. Media has none. */
export function payloadFromContentDocument(
  slide: DocumentSource,
  group?: GroupV3,
): StoredContentPayload | undefined {
  const document = toContentDocument(slide, group);
  const type = document.contentType;
  if (type === 'media') return undefined;

  const layout = layoutOf(slide, document);
  // Only the plain slide type gets its marks back. Verse and song fields are built from the
  // document as it is.
  const fields = fieldsFromContentDocument(
    type === 'slide' ? withEmphasis(document, slide) : document,
    layout,
  );
  const fumsToken = slide.payload?.fumsToken;
  // Without a token the key is left out altogether, rather than stored as undefined.
  return { type, layout, fields, ...(fumsToken && { fumsToken }) };
}

/**
 * The order of the checks decides. A layout stored on the slide wins if it is a known one; any
 * other value is ignored and the layout is worked out from the document. Scripture and passages
 * come before the content type, and whatever matches nothing ends as 'body'.
 */
function layoutOf(slide: DocumentSource, { contentType, sourceKind, layoutIntent }: SlideContent): string {
  if (slide.layout && KNOWN_LAYOUTS.includes(slide.layout)) return slide.layout;
  if (sourceKind === 'scripture') return 'verse';
  if (sourceKind === 'authored-passage' || layoutIntent === 'passage') return 'passage';
  if (contentType === 'song') return slide.kind === 'songTitle' ? 'song-title' : 'lyrics';
  return layoutIntent === 'title' || layoutIntent === 'quote' ? layoutIntent : 'body';
}

/** A document holds plain texts. The marks come back from the slide, wherever the words still agree. */
function withEmphasis(document: SlideContent, slide: DocumentSource): SlideContent {
  const parts = extractSlideTextParts(slide, { keepEmphasis: true });
  const emphasized = { ...document };

  for (const name of EMPHASIZED_TEXTS) {
    const marked = parts[name];
    // A title 'Be still' in the document takes back 'Be **still**', because the two agree once the
    // marks are stripped. If the words differ, the document's text stands, so marks never bring
    // other words with them.
    if (marked && stripWellFormedEmphasis(marked) === document[name]) emphasized[name] = marked;
  }
  return emphasized;
}

function fieldsFromContentDocument(document: SlideContent, layout: string): PayloadField[] {
  const { contentType, primaryText, title, subtitle, reference = '', version, copyright } = document;

  if (contentType === 'verse')
    return createVerseContent({ text: primaryText, reference, version, copyright }).fields;
  if (contentType === 'song') {
    // The primary text of a lyric slide is only its first line.
    const lyrics = document.lyricLines?.join('\n') || primaryText;
    return buildSongFields({ ...document, lyrics, guardLyricsAndTitle: true });
  }
  if (layout === 'passage') {
    // Fields with an empty text are dropped, so a passage without a reference or version stores no
    // blank address.
    return createPassageContent({ text: primaryText, reference, version }).fields.filter(
      (field) => field.text,
    );
  }

  const headings = createSlideContent({ title, subtitle }).fields;
  // At most one of body and quote is set, and each falls back to the primary text. Under the
  // layout 'title' both are undefined, which leaves the headings alone.
  const main = createSlideContent({
    body: layout === 'body' ? document.body || primaryText : undefined,
    quote: layout === 'quote' ? document.quote || primaryText : undefined,
  }).fields;
  return [...headings, ...main];
}
