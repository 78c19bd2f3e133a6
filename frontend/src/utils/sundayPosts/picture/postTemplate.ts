import { type CanvasSize, denormalizeNode } from '@shared/presets/canvas';
import type { PresetDocument } from '@shared/presets/document';
import { type EmphasisRun, markedTextOf, parseEmphasisRuns, plainTextOf } from '@shared/presets/emphasis';
import type { Point, PresetNode } from '@shared/presets/node';
import { cutToBox } from './cutToBox';
import type { LumaMap, PictureLight } from './lumaMap';
import {
  LETTERING_LOOKS,
  type LetteringLookId,
  type LogoCorner,
  type PostFrame,
  type PostPosition,
  type PostSizeId,
  type PostTextField,
  type PostType,
  type WordsSide,
} from './postPicture';
import { postFieldForRole } from './postWords';
import { LINE_END } from './setLines';
import type { TextLift } from './textLift';
import { titleFacesOf } from './titleFaces';
import { setWordsOf, titleSpanOf, withWords, wordsFaceOf } from './wordsFit';
import type { WordsGeometry } from './wordsGeometry';

export interface PostTemplateInput {
  type: PostType;
  size: PostSizeId;
  look?: LetteringLookId;
  position?: PostPosition;
  side?: WordsSide;
  textScale?: number;
  font?: string;
  wordsColour?: string;
  lift?: TextLift;
  reference?: string;
  churchNameLine?: boolean;
  churchName?: string;
  frame?: PostFrame;
  points?: readonly string[];
  /** A song's title, which stands out from the words around it. */
  boldTitle?: string;
  logo?: { src: string; corner: LogoCorner };
  background?: { src: string; luma?: LumaMap; light?: PictureLight };
  /** The picture is laid out for these words. */
  words?: string;
  /** Where they were dragged to, as the middle of their box in fractions of the picture. */
  placement?: { words: string; at: Point };
}

/** The design of a picture, ready for its texts. */
export interface PostTemplate {
  data: PresetDocument & { canvasSize: CanvasSize };
  geometry: WordsGeometry;
}

/** Unseen in a line that the layout ended. Other lines end where somebody ended them. */
const LAYOUT_MARK = '\u200B';

export class PostTextMissingError extends Error {
  override readonly name = 'PostTextMissingError';

  constructor(readonly field: PostTextField) {
    super(`Post picture has no ${field}`);
  }
}

export function postTemplateId({ type, size }: Pick<PostTemplateInput, 'type' | 'size'>): string {
  return `post-${type}-${size}`;
}

/** The words as they are drawn: broken into lines, with what is bold or italic in them marked line by line. */
function wordsFields(geometry: WordsGeometry): Partial<PresetNode> {
  const { words } = geometry;
  const set = setWordsOf(geometry).text;
  const title = titleSpanOf(geometry);
  const faces = title && titleFacesOf(wordsFaceOf(geometry));
  const runs: EmphasisRun[] = faces
    ? [
        { text: words.slice(0, title.start) },
        { text: words.slice(title.start, title.end), bold: true },
        { text: words.slice(title.end) },
      ]
    : parseEmphasisRuns(words);

  let start = 0;
  const setRuns = runs.map((run) => {
    const text = set.slice(start, start + run.text.length).replaceAll(LINE_END, `${LAYOUT_MARK}\n`);
    start += run.text.length;
    return { ...run, text };
  });
  return { text: markedTextOf(setRuns), ...(faces && { fontWeight: faces.others.fontWeight }) };
}

/** Bold words that the layout had set in two lines are bold in one piece again. */
function joinLines(before: string, after: string): string {
  const marks = /\*{1,3}$/.exec(before)?.[0];
  return marks && after.startsWith(marks)
    ? `${before.slice(0, -marks.length)} ${after.slice(marks.length)}`
    : `${before} ${after}`;
}

/** Turns words that were typed over those of a picture back into plain ones, which know nothing of its lines. */
export function wordsTypedOver({ geometry }: PostTemplate, typed: string): string {
  const [first = '', ...others] = typed.split('\n');
  const joined = others.reduce(
    ({ text, endsByItself }, line) => ({
      text: endsByItself ? joinLines(text, line) : `${text}\n${line}`,
      endsByItself: line.includes(LAYOUT_MARK),
    }),
    { text: first, endsByItself: first.includes(LAYOUT_MARK) },
  );
  const words = joined.text
    .replaceAll(LAYOUT_MARK, '')
    .replace(/[^\S\n]+/g, ' ')
    .trim();
  return titleSpanOf(geometry) ? plainTextOf(words) : words;
}

type PostTexts = Partial<Record<PostTextField, string>>;

/** The design with as many of its texts as there are, as the editor shows it. */
export function showPostTemplate(template: PostTemplate, texts: PostTexts): PostTemplate['data'] {
  const nodes = template.data.nodes.map((node) => {
    const field = node.type === 'text' && node.role ? postFieldForRole(node.role) : null;
    if (!field) return node;

    const text = texts[field] ?? '';
    if (field === 'words' && text.trim() !== '')
      return { ...node, ...wordsFields(withWords(template.geometry, text)) };

    const face = LETTERING_LOOKS[template.geometry.look][field];
    return { ...node, text: cutToBox(text, face, denormalizeNode(node, template.data.canvasSize)) };
  });
  return { ...template.data, nodes };
}

/** The design with a post's own texts. Each box must get one. */
export function fillPostTemplate(template: PostTemplate, texts: PostTexts): PostTemplate['data'] {
  for (const { type, role } of template.data.nodes) {
    const field = type === 'text' && role ? postFieldForRole(role) : null;
    if (field && !texts[field]?.trim()) throw new PostTextMissingError(field);
  }
  return showPostTemplate(template, texts);
}
