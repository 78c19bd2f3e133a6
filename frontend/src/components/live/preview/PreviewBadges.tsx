/*
 * Small notices laid over a preview picture: one for poor playback, one for a presentation still
 * in progress, and one for a role without a frame. Each returns null when it has nothing to
 * report, so callers can render it without checking first. The playback verdict is passed in,
 * while the other two read the unified store themselves.
 */
import type { OutputRole } from '@shared/frames/outputRole';
import { cn } from '@/components/ui';
import type { PlaybackVerdict } from '@/services/outputs/background/playbackQuality';
import { useUnifiedStore } from '@/stores/unifiedStore';

const BADGE =
  'pointer-events-none absolute flex items-center gap-1.5 whitespace-nowrap rounded-full bg-screen/70 px-2 py-0.5 font-medium text-caption text-on-color';

/**
 * Partial on purpose: a verdict without an entry here, such as idle, shows no badge.
 */
const HEALTH_WARNINGS: Partial<Record<PlaybackVerdict, { label: string; dot: string }>> = {
  minor: { label: 'Video is dropping a few frames', dot: 'bg-warning' },
  choppy: { label: 'Video is choppy', dot: 'bg-error' },
};

/** Says nothing while videos play well. */
export function PlaybackHealthBadge({ verdict, edge }: { verdict: PlaybackVerdict; edge: 'top' | 'bottom' }) {
  const warning = HEALTH_WARNINGS[verdict];
  if (!warning) return null;

  return (
    <span
      data-theme="dark"
      className={cn(
        BADGE,
        '-translate-x-1/2 left-1/2 animate-fade-in',
        edge === 'top' ? 'top-2' : 'bottom-2',
      )}
    >
      <span className={cn('size-1.5 rounded-full', warning.dot)} />
      {warning.label}
    </span>
  );
}

/** Fades in late, so that an ordinary slide change does not make it blink. */
export function SyncingBadge() {
  // The badge mounts as soon as presenting starts, but its fade waits for the animation delay; if
  // presenting ends before that, the badge unmounts without having faded in.
  const isPresenting = useUnifiedStore((state) => state.live.isPresenting);
  if (!isPresenting) return null;

  return (
    <span className={cn(BADGE, 'top-2 right-2 animate-fade-in [animation-delay:var(--anim-fast)]')}>
      <span className="size-1.5 animate-skeleton rounded-full bg-on-color" />
      Syncing...
    </span>
  );
}

export function NothingShownHint({ role }: { role: OutputRole }) {
  // Selecting a boolean rather than the frame keeps the hint from rendering again each time one
  // frame replaces another.
  const hasPicture = useUnifiedStore((state) => state.outputs.frames[role] !== null);
  if (hasPicture) return null;

  return (
    <div
      data-theme="dark"
      className="absolute inset-0 flex flex-col items-center justify-center gap-1 bg-screen/80 p-3 text-center"
    >
      <p className="font-medium text-control text-secondary">Nothing on screen yet</p>
      <p className="text-caption text-tertiary">Click a slide, or press Space to begin.</p>
    </div>
  );
}
