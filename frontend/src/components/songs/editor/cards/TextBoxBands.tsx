/*
 * Draws the coloured bands behind a lyric text box, one for each slide that its text is cut into,
 * and marks the hidden lines on top. The rows come from the caller, the slide cuts and hidden keys
 * from the editor store. Positions are computed from row numbers and a fixed row height, not
 * measured.
 */
import { hideKey } from '@shared/song/lines/lineKeys';
import { isTagLine } from '@shared/song/text/lyricBlock';
import { chunkBlockLines, DEFAULT_MAX_LINES, type SlideLines } from '@shared/song/text/lyricChunking';
import { isRightToLeft } from '@shared/utils/isRightToLeft';
import { cn } from '@/components/ui';
import { useLyricEditorStore } from '@/stores/songs/lyricEditorStore';
import { HIDDEN_LINE_BAND } from './hiddenLines';

/**
 * BandLabel repeats this height in its classes, so both must change together with the line height
 * of the text.
 */
const ROW_REM = 1.5;

const rowsAt = (start: number, count: number) => ({
  top: `${start * ROW_REM}rem`,
  height: `${count * ROW_REM}rem`,
});

/** Tag lines are no part of a slide. The rows between them are cut by themselves. */
function stripesOf(rows: readonly string[], slideLines: readonly SlideLines[]) {
  // A tag counts only in the first row or below a blank one; directly under a line of words it
  // stays part of the slide.
  const tagRows = rows.flatMap((row, at) => (isTagLine(row) && !rows[at - 1]?.trim() ? [at] : []));

  // The -1 acts as a tag above the first row, so rows before the first real tag are cut too. Tags
  // at rows 0 and 5 give an empty slice, rows 1 to 4, and row 6 to the end, where `tagRows[at]` is
  // undefined.
  return [-1, ...tagRows].flatMap((tagRow, at) =>
    chunkBlockLines(rows.slice(tagRow + 1, tagRows[at]), DEFAULT_MAX_LINES, slideLines).map(
      ({ start, rowCount, lines }) => {
        const isBlank = lines.length === 0;
        // A blank slide gets a single row in the middle of its stretch. Three blank rows at start
        // 4 below tag row 0 give 0 + 1 + 4 + 1 = row 6.
        const row = tagRow + 1 + start + (isBlank ? Math.floor((rowCount - 1) / 2) : 0);
        return { row, count: isBlank ? 1 : rowCount, isBlank };
      },
    ),
  );
}

/** Stands where the line beside it ends. One that has no room there wraps out of sight. */
function BandLabel({ line, children }: { line: string; children: string }) {
  return (
    <div
      className={cn(
        'flex h-[1.5rem] flex-wrap content-start justify-between gap-x-2 overflow-hidden px-3 leading-[1.5rem]',
        isRightToLeft(line) && 'flex-row-reverse',
      )}
    >
      <span
        data-line={line}
        className="invisible max-w-full overflow-hidden font-mono text-control leading-[1.5rem] whitespace-pre before:content-[attr(data-line)]"
      />
      <span className="text-micro leading-[1.5rem] text-secondary">{children}</span>
    </div>
  );
}

/** Behind the text: how its lines fall into slides, and which of them are hidden. */
export function TextBoxBands({ rows, tint }: { rows: readonly string[]; tint: string }) {
  const { hiddenLineKeys, slideLines } = useLyricEditorStore((state) => state.document);
  const hiddenRows = rows.flatMap((line, row) => (hiddenLineKeys.has(hideKey(line)) ? [row] : []));
  const stripes = stripesOf(rows, slideLines);

  return (
    <div aria-hidden className="pointer-events-none absolute inset-0 contain-strict">
      {stripes.map(({ row, count, isBlank }, index) => (
        <div
          key={row}
          className="absolute inset-x-0"
          style={{
            ...rowsAt(row, count),
            background: `color-mix(in oklab, ${tint} ${isBlank || index % 2 === 1 ? 14 : 5}%, transparent)`,
          }}
        >
          {stripes.length > 1 && (
            <BandLabel line={rows[row] ?? ''}>{`Slide ${index + 1}${isBlank ? ' · Blank' : ''}`}</BandLabel>
          )}
        </div>
      ))}
      {hiddenRows.map((row) => (
        <div key={row} className={cn('absolute inset-x-0', HIDDEN_LINE_BAND)} style={rowsAt(row, 1)} />
      ))}
    </div>
  );
}
