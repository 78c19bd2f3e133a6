/*
 * Lays out the controls of the live video and hands each action to the transport hook, which also
 * supplies the state they show. The one thing kept here is the scrub time, shared by the bar and
 * the time text so that both follow a drag before any seek happens. The width of the stage decides
 * the button sizes, the height and whether the total time is shown. While the transport is
 * loading, a spinner takes the place of the controls.
 */
import { clamp } from '@shared/utils/clamp';
import { Pause, Play, Repeat, RotateCcw, RotateCw } from 'lucide-react';
import { useState } from 'react';
import { cn, Spinner } from '@/components/ui';
import { useVideoTransport } from '@/hooks/live/useVideoTransport';
import { formatPlaybackTime } from '@/utils/live/playbackTime';
import { videoControlsSize } from '@/utils/live/previewLayout';
import { PillButton } from './PillButton';
import { ScrubBar } from './ScrubBar';
import { VolumeControl } from './VolumeControl';

/**
 * The button labels spell out 15 seconds themselves, so a new value here needs new labels too.
 */
const SKIP_SECONDS = 15;

const PILL =
  'group/pill relative flex w-full max-w-120 items-center gap-1 rounded-lg border border-default bg-raised px-2 pt-0.5 text-caption text-secondary opacity-85 shadow-control transition-opacity hover:opacity-100 has-focus-visible:opacity-100';

/** The transport of the live video. It acts on every copy, so that the screens stay in step. */
export function VideoControllerPill({ stageWidth }: { stageWidth: number }) {
  const transport = useVideoTransport();
  // Null except during a drag; the time text then falls back to the current time.
  const [scrubTime, setScrubTime] = useState<number | null>(null);
  const { paused, currentTime, duration, isLooping } = transport;
  // The same height is applied to the loading pill and to the full one, so the layout does not
  // jump when loading ends.
  const { isWide, height, showsTotal } = videoControlsSize(stageWidth);
  // For the side buttons. Play is one size larger in either layout: lg beside md when wide, md
  // beside sm when narrow.
  const buttonSize = isWide ? 'md' : 'sm';

  // Comes after all the hooks, since leaving earlier would change their order between renders.
  if (transport.isLoading) {
    return (
      <div className={cn(PILL, 'justify-center gap-2')} style={{ height }}>
        <Spinner size="sm" />
        Loading video...
      </div>
    );
  }

  // Held within the video: going back 15 from 10 seconds lands on 0, and going forward from 90 of
  // 100 lands on 100. It counts from the playing position, not from a drag in progress.
  const skip = (seconds: number) => transport.seek(clamp(currentTime + seconds, 0, duration));

  return (
    <div role="group" aria-label="Video controls" className={PILL} style={{ height }}>
      <ScrubBar
        currentTime={currentTime}
        duration={duration}
        scrubTime={scrubTime}
        onScrubTimeChange={setScrubTime}
        onSeek={transport.seek}
      />

      <PillButton
        label="Rewind 15 seconds"
        icon={RotateCcw}
        size={buttonSize}
        data-tour="livepreview.video-rewind"
        onClick={() => skip(-SKIP_SECONDS)}
      />
      <PillButton
        highlight
        label={paused ? 'Play' : 'Pause'}
        icon={paused ? Play : Pause}
        size={isWide ? 'lg' : 'md'}
        aria-pressed={!paused}
        data-tour="livepreview.video-play"
        onClick={transport.togglePlayPause}
      />
      <PillButton
        label="Forward 15 seconds"
        icon={RotateCw}
        size={buttonSize}
        data-tour="livepreview.video-forward"
        onClick={() => skip(SKIP_SECONDS)}
      />

      <span className="mr-auto whitespace-nowrap px-1 tabular-nums">
        <span className="text-primary">{formatPlaybackTime(scrubTime ?? currentTime)}</span>
        {showsTotal && ` / ${formatPlaybackTime(duration)}`}
      </span>

      <VolumeControl
        volume={transport.volume}
        isMuted={transport.muted}
        compact={!isWide}
        onVolumeChange={transport.setVolume}
        onToggleMute={transport.toggleMute}
      />
      <span className="h-4 border-default border-l" />
      <PillButton
        label={isLooping ? 'Disable loop' : 'Enable loop'}
        icon={Repeat}
        size={buttonSize}
        className={cn(isLooping && 'bg-accent-soft *:text-accent-text')}
        onClick={transport.toggleLoop}
      />
    </div>
  );
}
