/*
 * Offers the verses of one chapter in a popover and reports the choice as a reference text, not as
 * numbers. The verses are fetched at each opening, and the highlighted ones are derived from
 * `address`, so a pick shows up once the caller passes a new address.
 */
import { formatReference, type PassageAddress } from '@shared/bible/passage';
import { ChevronDown } from 'lucide-react';
import { useRef, useState } from 'react';
import { Button, Popover } from '@/components/ui';
import { bibleTextService } from '@/services/bible/bibleTextService';
import { NumberGrid } from './NumberGrid';

/** The verses of the passage's chapter, to narrow it to one of them or, with Shift, to a range. */
export function VersePicker({
  address,
  onPick,
}: {
  address: PassageAddress;
  onPick(reference: string): void;
}) {
  const { book, chapter, verseStart, endChapter } = address;
  // The last verse to highlight. A passage that runs into a later chapter, such as 3:16 to 4:2,
  // covers everything from 16 on in this grid, hence infinity. A single verse 16 has no end of its
  // own and gives 16 to 16.
  const verseEnd = endChapter && verseStart ? Number.POSITIVE_INFINITY : (address.verseEnd ?? verseStart);
  const triggerRef = useRef<HTMLButtonElement>(null);
  const [isOpen, setOpen] = useState(false);
  const [numbers, setNumbers] = useState<number[]>([]);

  async function open(): Promise<void> {
    const found = await bibleTextService.fetchPassageVerses({ book, chapter });
    // A failed read empties the list, so that the popover opens with a message and not with the
    // numbers of an earlier chapter.
    setNumbers(found.ok ? found.verse.map((verse) => verse.verseStart) : []);
    setOpen(true);
  }

  function pick(verse: number, isRange: boolean): void {
    // A range runs from the passage's first verse to the clicked one, in either direction: with 16
    // as the start, Shift and 12 gives 12 to 16.
    const ends = isRange && verseStart ? [verseStart, verse] : [verse];
    onPick(formatReference({ book, chapter, verseStart: Math.min(...ends), verseEnd: Math.max(...ends) }));
    // A Shift click without a first verse picks just that verse and doesn't close the popover, as
    // the range still lacks its other end.
    if (!isRange || verseStart) setOpen(false);
  }

  return (
    <>
      <Button
        ref={triggerRef}
        size="sm"
        variant="ghost"
        rightIcon={ChevronDown}
        aria-haspopup="dialog"
        aria-expanded={isOpen}
        onClick={open}
        className="h-6 gap-1 px-1.5 text-caption text-secondary"
      >
        Verse
      </Button>

      <Popover
        {...{ isOpen, triggerRef }}
        onClose={() => setOpen(false)}
        ariaLabel="Choose a verse"
        align="end"
        minWidth={264}
        panelClassName="p-2.5"
      >
        <p className="text-caption text-tertiary not-last:mb-2">
          {numbers.length > 0
            ? 'Hold Shift to choose a range.'
            : `The verses of ${formatReference({ book, chapter })} can't be read right now.`}
        </p>
        {numbers.length > 0 && (
          <NumberGrid
            noun="Verse"
            numbers={numbers}
            onPick={pick}
            isChosen={(verse) => verse >= (verseStart ?? 0) && verse <= (verseEnd ?? 0)}
          />
        )}
      </Popover>
    </>
  );
}
