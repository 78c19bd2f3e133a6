/*
 * A slider for the position in a video, worked by pointer or keyboard. A press starts a drag by
 * reporting a scrub time to the parent, moves update it, and the release seeks and then clears it.
 * The parent owns that scrub time, and its being non-null is what marks a drag; only the hover
 * time is local. Keys skip the drag state and seek at once. With no duration the handlers are not
 * attached, so the bar is inert.
 */
import { clamp } from '@shared/utils/clamp';
import { type KeyboardEvent, type PointerEvent, useState } from 'react';
import { cn } from '@/components/ui';
import { formatPlaybackTime } from '@/utils/live/playbackTime';

/**
 * Seconds to add to the current time. The infinities rely on the clamp in onKeyDown: Home ends at
 * 0 and End at the duration, whatever the current time is.
 */
const KEY_STEPS: Record<string, number> = {
  ArrowLeft: -5,
  ArrowDown: -5,
  ArrowRight: 5,
  ArrowUp: 5,
  Home: Number.NEGATIVE_INFINITY,
  End: Number.POSITIVE_INFINITY,
};

interface ScrubBarProps {
  currentTime: number;
  duration: number;
  /** Where the pointer is during a drag. The video moves only when it is released. */
  scrubTime: number | null;
  /**
   * Called with null when a drag ends, whether it was released or cancelled.
   */
  onScrubTimeChange(seconds: number | null): void;
  onSeek(seconds: number): void;
}

export function ScrubBar({ currentTime, duration, scrubTime, onScrubTimeChange, onSeek }: ScrubBarProps) {
  const [hoverTime, setHoverTime] = useState<number | null>(null);
  const isEnabled = duration > 0;
  const isScrubbing = scrubTime !== null;
  const shownTime = scrubTime ?? currentTime;
  // A drag wins over hovering; with neither, the tip is not drawn.
  const tipTime = scrubTime ?? hoverTime;

  // Position as a percentage: 30 of 120 seconds gives 25%. The check on isEnabled avoids dividing
  // by a duration of 0, and the clamp keeps the fill within the track.
  const shareOf = (seconds: number) => `${isEnabled ? clamp(seconds / duration, 0, 1) * 100 : 0}%`;

  function timeAt({ clientX, currentTarget }: PointerEvent): number {
    // currentTarget is the bar, not the child under the pointer. For a bar 400 wide starting at
    // 100, a pointer at 200 is a quarter of the way, or 30 seconds of 120. Beyond either end the
    // clamp holds it at 0 or the duration.
    const { left, width } = currentTarget.getBoundingClientRect();
    return clamp((clientX - left) / width, 0, 1) * duration;
  }

  const handlers = {
    onPointerDown(event: PointerEvent) {
      // Only the main button starts a drag.
      if (event.button !== 0) return;

      // Capture keeps moves and the release coming to the bar after the pointer has left this thin
      // strip; otherwise a drag could be left without its end.
      event.currentTarget.setPointerCapture(event.pointerId);
      onScrubTimeChange(timeAt(event));
    },
    onPointerMove(event: PointerEvent) {
      setHoverTime(timeAt(event));
      if (isScrubbing) onScrubTimeChange(timeAt(event));
    },
    onPointerUp(event: PointerEvent) {
      // A release without a press on the bar must not seek, so this depends on the drag still
      // being marked; the mark is cleared afterwards.
      if (isScrubbing) onSeek(timeAt(event));
      onScrubTimeChange(null);
    },
    // The browser took the pointer away, so the drag is dropped and the video stays where it was.
    onPointerCancel: () => onScrubTimeChange(null),
    onPointerLeave: () => setHoverTime(null),
    onKeyDown(event: KeyboardEvent) {
      const step = KEY_STEPS[event.key];
      // Other keys pass through untouched, so that shortcuts handled further up still work.
      if (step === undefined) return;

      event.preventDefault();
      // Without this the same arrow press could seek here and also act on a handler above.
      event.stopPropagation();
      // At 3 seconds, ArrowLeft asks for -2 and lands on 0.
      onSeek(clamp(currentTime + step, 0, duration));
    },
  };

  // Smooths the jumps between time updates. It is off during a drag, where easing would make the
  // handle trail behind the pointer.
  const glide = !isScrubbing && 'transition-[width,left,opacity] duration-(--anim-normal) ease-linear';

  return (
    <div
      role="slider"
      tabIndex={0}
      aria-label="Video position"
      aria-disabled={!isEnabled}
      aria-valuemin={0}
      aria-valuemax={Math.round(duration)}
      aria-valuenow={Math.round(shownTime)}
      aria-valuetext={`${formatPlaybackTime(shownTime)} of ${formatPlaybackTime(duration)}`}
      data-tour="livepreview.video-scrubber"
      className={cn(
        'group/scrub -top-[7px] absolute inset-x-3 flex h-3.5 touch-none items-center rounded-full',
        isEnabled && 'cursor-pointer',
      )}
      // With the focus here, the arrow keys would seek instead of changing the slide.
      onMouseDown={(event) => event.preventDefault()}
      {...(isEnabled && handlers)}
    >
      <div className="relative h-[3px] w-full overflow-hidden rounded-full bg-surface-4 transition-[height] group-hover/pill:h-[5px] group-focus-visible/scrub:h-[5px]">
        {!isScrubbing && (
          <div className="absolute h-full bg-strong" style={{ width: shareOf(hoverTime ?? 0) }} />
        )}
        <div className={cn('absolute h-full bg-accent', glide)} style={{ width: shareOf(shownTime) }} />
      </div>

      <div
        className={cn(
          '-translate-x-1/2 absolute size-3 rounded-full bg-accent group-hover/pill:opacity-100',
          isScrubbing ? 'scale-120' : 'opacity-0',
          glide,
        )}
        style={{ left: shareOf(shownTime) }}
      />

      {tipTime !== null && (
        <span
          className="-translate-x-1/2 pointer-events-none absolute bottom-full mb-1 rounded-sm bg-raised px-1.5 py-0.5 text-primary tabular-nums shadow-popover"
          style={{ left: `clamp(12px, ${shareOf(tipTime)}, 100% - 12px)` }}
        >
          {formatPlaybackTime(tipTime)}
        </span>
      )}
    </div>
  );
}
