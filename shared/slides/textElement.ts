import type { TEXT_ELEMENT_TYPES } from '@cloud/slideDesigner';
import type { CopyrightInfo } from '../bible/copyrightInfo';

export type TextElementType = (typeof TEXT_ELEMENT_TYPES)[number];

/** One typed piece of text on a deck slide. */
export interface TextElement {
  type: TextElementType;
  /** Emphasis is marked inline, with one, two or three asterisks around a span. */
  text: string;
  /** The operator's wording, shown instead of `text`. */
  userText?: string;
  hasUserEmphasisEdits?: boolean;
  reference?: string;
  version?: string;
  needsLookup?: boolean;
  preferredTranslation?: string;
  /** Set once the verse text has been looked up: it marks a scripture element as filled. */
  translationSource?: 'local' | 'online';
  copyright?: CopyrightInfo;
  fumsToken?: string;
  /** When licensed online text was fetched (ISO 8601). Kept on this computer only. */
  fetchedAt?: string;
  author?: string;
  term?: string;
  pointNumber?: number;
  textOmitted?: boolean;
}
