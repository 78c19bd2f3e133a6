/*
 * Offers the spots in WORDS_SPOT_IDS as a three-column grid of small drawings, with a button below
 * for automatic placing. The marked spot is worked out from the geometry on each render and
 * nothing is stored here; a click reports the spot through onPick, or the automatic choice through
 * onBest. A spot whose side is missing from drawableSides stays visible but can't be picked.
 */
import { Button, cn } from '@/components/ui';
import { EDIT_POST_TEXTS as TEXTS } from '@/utils/sundayPosts/editor/postEditTexts';
import { WORDS_SPOT_IDS } from '@/utils/sundayPosts/picture/postPicture';
import { type WordsSpot, wordsSpotId, wordsSpotOf } from '@/utils/sundayPosts/picture/postWords';
import { drawableSides } from '@/utils/sundayPosts/picture/snapWords';
import type { WordsGeometry } from '@/utils/sundayPosts/picture/wordsGeometry';

/**
 * The icon is a flex column, so the justify classes move its lines up or down and the items
 * classes move them left or right.
 */
const ROW = { top: 'justify-start', middle: 'justify-center', bottom: 'justify-end' };
const COLUMN = { left: 'items-start', center: 'items-center', right: 'items-end' };

/** Short lines where the words would stand. */
function SpotIcon({ spot: { position, side } }: { spot: WordsSpot }) {
  return (
    <span
      aria-hidden
      className={cn(
        'flex size-7 flex-col gap-0.5 rounded-xs border border-current p-1 opacity-80',
        ROW[position],
        COLUMN[side],
      )}
    >
      <span className="h-0.5 w-2.5 rounded-full bg-current" />
      <span className="h-0.5 w-1.5 rounded-full bg-current" />
    </span>
  );
}

interface WordsPositionPickerProps {
  geometry: WordsGeometry;
  /** The words were dragged to a place of their own. */
  isDragged: boolean;
  /**
   * Marks the automatic button and has no part in marking the grid, so a spot and the button can
   * be pressed together.
   */
  isAuto: boolean;
  disabled: boolean;
  onPick(spot: WordsSpot): void;
  onBest(): void;
}

export function WordsPositionPicker({
  geometry,
  isDragged,
  isAuto,
  disabled,
  onPick,
  onBest,
}: WordsPositionPickerProps) {
  // A geometry without a side counts as centred: 'top' with no side marks the same button as 'top'
  // with 'center'. While the words are dragged, no spot is marked at all.
  const current = wordsSpotId({ position: geometry.position, side: geometry.side ?? 'center' });
  const sides = drawableSides(geometry);

  return (
    <div className="flex flex-col items-start gap-2">
      <div
        role="group"
        aria-label={TEXTS.positionHeading}
        data-tour="sundayposts.words-position"
        className="grid grid-cols-3 gap-1"
      >
        {WORDS_SPOT_IDS.map((id) => {
          const spot = wordsSpotOf(id);
          // A full side gets aria-disabled and not disabled, so its button can still take focus
          // and give the reason in its tooltip. Clicks still arrive then, which is why onClick
          // checks isFull itself.
          const isFull = !sides.includes(spot.side);
          return (
            <button
              key={id}
              type="button"
              aria-label={TEXTS.positionNames[id]}
              aria-pressed={!isDragged && id === current}
              aria-disabled={isFull || undefined}
              aria-description={isFull ? TEXTS.positionSideFull : undefined}
              data-tooltip={isFull ? TEXTS.positionSideFull : TEXTS.positionNames[id]}
              disabled={disabled}
              onClick={() => !isFull && onPick(spot)}
              className="grid size-10 place-items-center rounded-sm text-secondary enabled:hover:bg-hover aria-disabled:opacity-40 aria-pressed:bg-accent-soft aria-pressed:text-accent-text disabled:opacity-50"
            >
              <SpotIcon spot={spot} />
            </button>
          );
        })}
      </div>
      <Button
        variant="secondary"
        size="sm"
        aria-label={TEXTS.positionAutoLabel}
        aria-pressed={isAuto}
        data-tour="sundayposts.best-spot"
        disabled={disabled}
        onClick={onBest}
        className="aria-pressed:border-accent aria-pressed:bg-accent-soft aria-pressed:text-accent-text"
      >
        {TEXTS.positionAuto}
      </Button>
    </div>
  );
}
