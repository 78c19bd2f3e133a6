import { splitIntoLines } from '../formats/stripRtf';
import { childAt, childrenNamed, parseXml, type XmlElement } from '../formats/xml';
import { reportDeckProblem } from './reportDeckProblem';

/** In hundredths of a point. Smaller type is a caption, not something to sing. */
const MIN_FONT_SIZE = 1200;

interface SlideLines {
  /** Without the small print. */
  visible: string[];
  all: string[];
  /** The slide is in the deck, and left out of the show. */
  isHidden?: boolean;
}

export function extractSlideLines(xml: string): SlideLines {
  try {
    const document = parseXml(xml);
    const paragraphs = textBodies(document).flatMap((body) => childrenNamed(body, 'p'));
    const linesOf = (keep: (run: XmlElement) => boolean) =>
      paragraphs.flatMap((paragraph) => paragraphLines(paragraph, keep));
    const { show = '' } = childAt(document, 'sld')?.attributes ?? {};
    return {
      visible: linesOf((run) => !isSmallPrint(run)),
      all: linesOf(() => true),
      isHidden: ['0', 'false'].includes(show),
    };
  } catch (error) {
    reportDeckProblem('Failed to parse slide XML, skipping slide', error);
    return { visible: [], all: [] };
  }
}

function textBodies(element: XmlElement): XmlElement[] {
  return element.name === 'txBody' ? [element] : element.children.flatMap(textBodies);
}

/** Only a run's own size counts; what it would inherit is not looked up. */
function isSmallPrint(run: XmlElement): boolean {
  return Number.parseInt(childAt(run, 'rPr')?.attributes.sz ?? '', 10) < MIN_FONT_SIZE;
}

/** Runs are joined untrimmed, since a word is often split over two. Fields (dates, slide numbers) are left out. */
function paragraphLines(paragraph: XmlElement, keep: (run: XmlElement) => boolean): string[] {
  const pieces = paragraph.children.map((child) => {
    if (child.name === 'br') return '\n';
    return child.name === 'r' && keep(child) ? (childAt(child, 't')?.text ?? '') : '';
  });
  return splitIntoLines(pieces.join(''));
}
