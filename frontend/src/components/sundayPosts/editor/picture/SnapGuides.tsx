/*
 * Draws the aids for placing words: dashed snap lines, bands marking what a phone covers on a
 * story, and the button that turns snapping on or off. All three are plain views of their props.
 * Lines and bands let the pointer through, so they cannot interrupt a drag.
 */
import { clamp } from '@shared/utils/clamp';
import { Magnet } from 'lucide-react';
import { cn, Icon } from '@/components/ui';
import { type PostSizeId, phoneCoveredBands } from '@/utils/sundayPosts/picture/postPicture';
import type { WordsGuide } from '@/utils/sundayPosts/picture/snapWords';

/**
 * Matches the size-8 class of the button at the usual root size of 16 pixels; change both
 * together.
 */
const TOGGLE_PX = 32;
/**
 * Leaves at least 4 pixels above and below the button inside a band.
 */
const LEAST_BAND_PX = 40;

export function SnapGuide({ line, at }: WordsGuide) {
  // Held within the picture, so a line at 1.02 is drawn at 100%.
  const place = `${clamp(at, 0, 1) * 100}%`;
  return (
    <div
      aria-hidden
      data-snap-guide={line}
      className={cn(
        'pointer-events-none absolute border-accent border-dashed',
        line === 'vertical' ? 'inset-y-0 border-l' : 'inset-x-0 border-t',
      )}
      style={line === 'vertical' ? { left: place } : { top: place }}
    />
  );
}

/** The parts of a story that the controls of a phone lie over. */
export function StoryCoverMarks({ size }: { size: PostSizeId }) {
  // Empty for sizes that have no covered bands, and then nothing is rendered.
  const bands = phoneCoveredBands(size);
  return (
    bands &&
    (['top', 'bottom'] as const).map((edge) => (
      <div
        key={edge}
        aria-hidden
        className={cn(
          'pointer-events-none absolute inset-x-0 grid place-items-center bg-black/45 text-center text-micro font-medium text-white',
          edge === 'top' ? 'top-0' : 'bottom-0',
        )}
        style={{ height: `${bands[edge] * 100}%` }}
      >
        The phone's own buttons cover this
      </div>
    ))
  );
}

interface SnapToggleProps {
  isOn: boolean;
  onToggle(): void;
  /**
   * At rest the button is transparent but still appears on keyboard focus; "dragging" adds the
   * accent colour.
   */
  attention: 'rest' | 'picture' | 'dragging';
  size: PostSizeId;
  pictureHeight: number;
}

/**
 * Centres the button in the top band, or sets it beside the picture if the band is too low. With a
 * top band of 0.1, a height of 600 gives 60 pixels and a top of 14; a height of 300 gives 30,
 * under the limit, so the button moves out to the right.
 */
function togglePlace(size: PostSizeId, pictureHeight: number) {
  const bands = phoneCoveredBands(size);
  if (!bands) return { top: 16, right: 16 };

  const bandHeight = bands.top * pictureHeight;
  if (bandHeight < LEAST_BAND_PX) return { top: 0, left: 'calc(100% + 8px)' };
  return { top: Math.round((bandHeight - TOGGLE_PX) / 2), right: 16 };
}

/** Whether dragged words are drawn to the lines of the picture. */
export function SnapToggle({ isOn, onToggle, attention, size, pictureHeight }: SnapToggleProps) {
  return (
    <button
      type="button"
      aria-label="Snap into place"
      aria-pressed={isOn}
      data-tooltip={`Snap into place: ${isOn ? 'on' : 'off'}`}
      data-tour="sundayposts.edit-magnet"
      onClick={onToggle}
      style={togglePlace(size, pictureHeight)}
      className={cn(
        'absolute grid size-8 place-items-center rounded-full border bg-raised shadow-popover transition',
        attention === 'rest' ? 'opacity-0 focus-visible:opacity-100' : 'opacity-100',
        attention === 'dragging' ? 'border-accent text-accent-text' : 'text-secondary hover:text-primary',
      )}
    >
      <Icon icon={Magnet} size={15} className={isOn ? undefined : 'opacity-50'} />
      {!isOn && <span aria-hidden className="absolute h-5 w-0.5 rotate-45 rounded-full bg-current" />}
    </button>
  );
}
