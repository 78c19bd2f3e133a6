/*
 * Draws a grid of number buttons, used for chapters as well as verses. What is chosen lives with
 * the caller: it answers `isChosen` for each number and gets clicks through `onPick`.
 */
import { cn } from '@/components/ui';

interface NumberGridProps {
  /** What each number is: "Chapter" or "Verse". */
  noun: string;
  /**
   * Must hold no duplicates, since each number is also its button's React key.
   */
  numbers: readonly number[];
  /**
   * Without it `aria-pressed` stays undefined and React leaves the attribute out, so the buttons
   * are plain ones and not toggles.
   */
  isChosen?(number: number): boolean;
  /** `isRange` is true while Shift is held. */
  onPick(number: number, isRange: boolean): void;
}

export function NumberGrid({ noun, numbers, isChosen, onPick }: NumberGridProps) {
  return (
    <div className="grid grid-cols-[repeat(auto-fill,minmax(36px,1fr))] gap-1">
      {numbers.map((number) => (
        <button
          key={number}
          type="button"
          aria-label={`${noun} ${number}`}
          aria-pressed={isChosen?.(number)}
          onClick={(event) => onPick(number, event.shiftKey)}
          className={cn(
            'h-8.5 rounded-sm border text-control font-medium tabular-nums transition',
            isChosen?.(number)
              ? 'bg-accent text-on-color'
              : 'bg-surface-2 hover:bg-verse/12 hover:text-verse',
          )}
        >
          {number}
        </button>
      ))}
    </div>
  );
}
