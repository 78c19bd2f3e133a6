/*
 * Makes up a title for a group from its slides and kind. Song, media and other kinds need only a
 * slide title or a count. Scripture joins its first and last references into one range where it
 * can, and otherwise counts verses.
 */
import { formatReference, type PassageAddress } from '@shared/bible/passage';
import type { GroupKind } from '@shared/timeline/group';
import type { SlideV3 } from '@shared/timeline/slide';

export function defaultGroupTitle(slides: readonly SlideV3[], kind: GroupKind): string {
  if (slides.length === 0) return 'Empty Group';

  switch (kind) {
    case 'SONG':
      // An empty title is passed over as well as a missing one, so the first slide with text in
      // its title names the song.
      return slides.find((slide) => slide.title)?.title ?? 'Untitled Song';
    case 'SCRIPTURE':
      return scriptureTitle(slides);
    case 'MEDIA':
      return `${slides.length} Media Items`;
    case 'MIXED':
      return mixedTitle(slides);
    default:
      return `Group of ${slides.length} Items`;
  }
}

function scriptureTitle(slides: readonly SlideV3[]): string {
  const references = slides.flatMap((slide) => slide.ref || []);
  // Only the two ends are compared; the order of the references between them, and gaps, go
  // unnoticed.
  const [first, last] = [references[0], references.at(-1)];
  if (!first || !last) return `${slides.length} Verses`;
  if (references.length === 1) return first;

  const [from, to] = [splitReference(first), splitReference(last)];
  if (first === last || !from || from.book !== to?.book) return `${references.length} Verses`;

  const isWithinChapter = from.chapter === to.chapter && from.verseStart && to.verseStart;
  // 'John 3:14-15' and 'John 3:16-18' keep verse 14 from the first and take verse 18 from the
  // last: 'John 3:14-18'.
  return isWithinChapter ? formatReference({ ...from, verseEnd: to.verseEnd }) : `${first} - ${last}`;
}

function splitReference(reference: string): PassageAddress | null {
  // A single verse is its own last verse, so 'John 3:16' ends at 16. 'John 3' leaves both
  // undefined.
  const [, book, chapter, verse, lastVerse = verse] =
    /^(.+) (\d+)(?::(\d+)(?:-(\d+))?)?$/.exec(reference.trim()) ?? [];
  if (!book) return null;

  const numberOf = (digits: string | undefined) => (digits ? Number(digits) : undefined);
  return { book, chapter: Number(chapter), verseStart: numberOf(verse), verseEnd: numberOf(lastVerse) };
}

function mixedTitle(slides: readonly SlideV3[]): string {
  const kinds = new Set(slides.map((slide) => slide.kind));
  if (kinds.size > 1) return `Mixed Content (${slides.length} items)`;
  if (kinds.has('verse')) return `${slides.length} Verses`;
  return `${slides.length} ${kinds.has('media') ? 'Media' : 'Items'}`;
}
