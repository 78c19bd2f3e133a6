import type { DesignedElement, DesignedSlide, DesignReply } from '@cloud/slideDesigner';
import { parseReference } from '@shared/bible/referenceParser';

const HEADING = /^#+\s*|^\d+[.)]\s*/;
/** "John 3:16-18" or "Isaiah 61:1-4, 8", also in the middle of a sentence. */
const CITATION = /(?:[1-3]\s)?\p{Lu}\p{L}+(?:\sof\s\p{L}+)?\s\d+:\d+(?:\s?[-–,]\s?\d+)*/gu;

/** The first line is the title, each heading or numbered line a point, and each citation a passage to look up. */
export function designSlides(notes: string): DesignReply {
  const [title = '', ...lines] = notes
    .split('\n')
    .map((line) => line.trim())
    .filter(Boolean);
  const slides: DesignedSlide[] = [{ elements: [{ type: 'title', text: title.replace(HEADING, '') }] }];
  let pointNumber = 0;

  for (const line of lines) {
    const verses = (line.match(CITATION) ?? []).filter((citation) => parseReference(citation).success);
    const words = verses.reduce((rest, verse) => rest.replace(verse, ''), line).replace(/^\W+|\W+$/g, '');

    if (HEADING.test(line)) {
      slides.push({
        elements: [{ type: 'main_point', text: words.replace(HEADING, ''), point_number: ++pointNumber }],
      });
    } else if (words) {
      slides.at(-1)?.elements.push({ type: 'sub_point', text: words });
    }
    slides.at(-1)?.elements.push(...verses.map(scriptureOf));
  }
  return { success: true, group_title: title.replace(HEADING, ''), slides };
}

function scriptureOf(reference: string): DesignedElement {
  return { type: 'scripture', text: '', reference, needs_lookup: true };
}
