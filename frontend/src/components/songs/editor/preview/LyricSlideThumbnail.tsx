/*
 * Draws one slide of the lyric preview as a small screen, with its section chip, its number and a
 * warning if it holds too many rows. The row count is estimated from the number of characters, not
 * measured from the drawing. The frame and the picture in it are memoized separately and compared
 * by content, so an edit redraws only what looks different.
 */
import { canvasSizeOf } from '@shared/presets/canvas';
import type { PresetDocument } from '@shared/presets/document';
import { visibleLines } from '@shared/song/lyricSlides';
import type { LyricSlide } from '@shared/song/song';
import { memo } from 'react';
import { PresetView } from '@/components/drawing/PresetView';
import { cn } from '@/components/ui';
import { buildMergedData } from '@/stores/presets/slideMerge';
import { lyricSlideOf } from '@/stores/timeline/buildSongGroup';
import { READABLE_SHARE } from '@/utils/drawing/text/fitTextToBox';
import { SectionChip } from '../../sections/SectionChip';

/** About what a screen holds in a row of the designed size. */
const CHARACTERS_PER_ROW = 48;
/**
 * Up to 4 rows pass without a warning, 5 and 6 are a long slide, and 7 or more are too many.
 */
const WARN_LINES = 4;
const MAX_LINES = 6;

const BADGE = 'inline-flex h-5 items-center rounded-xs px-1.5 text-caption font-semibold whitespace-nowrap';

/** As a screen draws them: the lines wrap only when they would become too small without it. */
function rowsOf(lines: readonly string[]): number {
  // Without any lines this is -Infinity, and both ways below then count 0 rows.
  const longest = Math.max(...lines.map((line) => line.length));
  // The quotient is how far the longest line must shrink to fit in one row: 96 characters give 48
  // / 96 = 0.5. As long as that is not below READABLE_SHARE, no line wraps and each counts once.
  if (CHARACTERS_PER_ROW / longest >= READABLE_SHARE) return lines.length;

  // Once lines wrap, one of 100 characters counts as 3 rows and one of 30 as 1, which makes 4
  // together.
  return lines.reduce((sum, line) => sum + Math.ceil(line.length / CHARACTERS_PER_ROW), 0);
}

function warningOf(lines: readonly string[]) {
  const rows = rowsOf(lines);

  // The higher limit is tested first, since a count above it is above the lower one too.
  if (rows > MAX_LINES) return { text: 'Too many lines', ring: 'ring-2 ring-error', ink: 'text-error' };
  if (rows > WARN_LINES) return { text: 'Long slide', ring: 'ring-2 ring-warning', ink: 'text-warning' };
  return undefined;
}

/** Equal for slides that look the same, wherever they stand in the song. */
export const contentKeyOf = ({ id: _, ...content }: LyricSlide) => JSON.stringify(content);

interface SlideProps {
  slide: LyricSlide;
  preset: PresetDocument | undefined;
  songTitle: string;
}

/** Every edit makes all slides anew, so they are compared by content. */
const lookAlike = (before: SlideProps, after: SlideProps) =>
  before.preset === after.preset &&
  before.songTitle === after.songTitle &&
  contentKeyOf(before.slide) === contentKeyOf(after.slide);

/**
 * The index counts here because the badge shows it. A slide pushed from place 3 to 4 renders its
 * frame again, but SlidePicture gets no index and keeps its drawing.
 */
export const LyricSlideThumbnail = memo(
  Thumbnail,
  (before, after) => before.index === after.index && lookAlike(before, after),
);

function Thumbnail({ index, ...picture }: SlideProps & { index: number }) {
  const { slide } = picture;
  const lines = visibleLines(slide);
  const warning = warningOf(lines);
  const { section, sectionNumber, customLabel } = slide;

  return (
    <li
      aria-label={lines.join(' ') || 'Blank slide'}
      className={cn(
        'relative aspect-video overflow-hidden rounded-md bg-screen [content-visibility:auto]',
        warning?.ring ?? 'ring-1 ring-default',
      )}
    >
      <SlidePicture {...picture} />

      <div className="absolute inset-x-1.5 top-1.5 flex flex-wrap gap-1">
        {(section || customLabel) && (
          <SectionChip readOnly section={section} sectionNumber={sectionNumber} label={customLabel} />
        )}
        {warning && <span className={cn(BADGE, 'bg-raised', warning.ink)}>{warning.text}</span>}
      </div>
      <span className={cn(BADGE, 'absolute right-1.5 bottom-1.5 bg-raised text-song tabular-nums')}>
        {index + 1}
      </span>
    </li>
  );
}

/** Built as the timeline builds it. */
const SlidePicture = memo(function SlidePicture({ slide, preset, songTitle }: SlideProps) {
  // The title from the editor replaces the one that `lyricSlideOf` gives, so a title still being
  // typed shows at once in designs that have it.
  const merged =
    preset && buildMergedData(preset, { ...lyricSlideOf(slide, 0, preset.id, preset), title: songTitle });
  if (merged)
    return (
      <PresetView
        nodes={merged.main}
        canvasBackground={merged.canvas}
        canvasSize={canvasSizeOf(preset)}
        className="h-full"
      />
    );

  // Reached without a preset or without merged data; the words can still be read.
  return (
    <p className="grid size-full place-items-center p-2 text-center text-caption whitespace-pre-line text-on-color">
      <span className="own-direction">{visibleLines(slide).join('\n')}</span>
    </p>
  );
}, lookAlike);
