import type { CanvasSize } from '@shared/presets/canvas';
import type { PresetDocument } from '@shared/presets/document';
import type { Point, PresetNode } from '@shared/presets/node';
import {
  type LetteringLookId,
  type LogoCorner,
  POST_TEXT_ROLE,
  type PostFrame,
  type PostPosition,
  type PostSizeId,
  type PostTextField,
  type PostType,
  type WordsSide,
} from '../postPicture';
import { postFieldForRole } from '../postWords';
import type { TextLift } from '../textLift';
import type { LumaMap, PictureLight } from './lumaMap';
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

export class PostTextMissingError extends Error {
  override readonly name = 'PostTextMissingError';

  constructor(readonly field: PostTextField) {
    super(`Post picture has no ${field}`);
  }
}

export function postTemplateId({ type, size }: Pick<PostTemplateInput, 'type' | 'size'>): string {
  return `post-${type}-${size}`;
}

/** The words broken into lines, and a song's title in them marked as bold. A mark must not reach over a line's end. */
function wordsFields(geometry: WordsGeometry): Partial<PresetNode> {
  const { text } = setWordsOf(geometry);
  const span = titleSpanOf(geometry);
  const faces = titleFacesOf(wordsFaceOf(geometry));
  if (!span || !faces) return { text };

  const title = text.slice(span.start, span.end).replace(/[^\n]+/g, '**$&**');
  return {
    text: text.slice(0, span.start) + title + text.slice(span.end),
    fontWeight: faces.others.fontWeight,
  };
}

/** The design with a post's own texts. Each box must get one. */
export function fillPostTemplate(
  template: PostTemplate,
  texts: Partial<Record<PostTextField, string>>,
): PostTemplate['data'] {
  const nodes = template.data.nodes.map((node) => {
    const field = node.type === 'text' && node.role ? postFieldForRole(node.role) : null;
    if (!field) return node;

    const text = texts[field];
    if (!text?.trim()) throw new PostTextMissingError(field);
    return { ...node, ...(field === 'words' ? wordsFields(withWords(template.geometry, text)) : { text }) };
  });
  return { ...template.data, nodes };
}

export const wordsNodeOf = ({ nodes }: Pick<PresetDocument, 'nodes'>) =>
  nodes.find((node) => node.role === POST_TEXT_ROLE.words);
