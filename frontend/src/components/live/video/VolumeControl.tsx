import { Volume1, Volume2, VolumeX } from 'lucide-react';
import { cn, Slider } from '@/components/ui';
import { PillButton } from './PillButton';

interface VolumeControlProps {
  volume: number;
  isMuted: boolean;
  compact: boolean;
  onVolumeChange(volume: number): void;
  onToggleMute(): void;
}

function glyphFor(level: number) {
  if (level === 0) return VolumeX;
  return level < 0.5 ? Volume1 : Volume2;
}

/** The slider unfolds under the pointer or the keyboard, and folds away a moment after they leave. */
export function VolumeControl({
  volume,
  isMuted,
  compact,
  onVolumeChange,
  onToggleMute,
}: VolumeControlProps) {
  const level = isMuted ? 0 : volume;

  return (
    <div
      className={cn(
        'group/volume flex min-w-0 items-center',
        compact ? '[--open:--spacing(16)]' : '[--open:--spacing(22)]',
      )}
    >
      <div className="flex w-0 items-center overflow-hidden transition-[width] delay-(--anim-slow) group-hover/volume:w-(--open) group-hover/volume:delay-0 has-focus-visible:w-(--open) has-active:w-(--open) has-focus-visible:delay-0">
        <Slider
          ariaLabel="Volume"
          className="mx-1 min-w-0"
          min={0}
          max={1}
          step={0.01}
          value={level}
          onChange={onVolumeChange}
          // With the focus left here, the keys and a clicker would change the volume instead of the slide.
          onPointerUp={({ currentTarget }) => currentTarget.blur()}
        />
      </div>
      <PillButton
        label={isMuted ? 'Unmute' : 'Mute'}
        icon={glyphFor(level)}
        size={compact ? 'sm' : 'md'}
        aria-pressed={isMuted}
        data-tour="livepreview.video-volume"
        onClick={onToggleMute}
      />
    </div>
  );
}
