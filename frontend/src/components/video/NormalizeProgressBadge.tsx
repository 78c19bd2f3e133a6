/*
 * Turns a media item's conversion state into a corner badge: a warning when it failed, progress
 * while it is pending, and nothing otherwise.
 */
import { CornerBadge } from '@/components/ui';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { useNormalizeProgressStore } from '@/stores/video/normalizeProgressStore';

/** Above the card's caption. */
const PLACEMENT = {
  position: 'bottom-left',
  z: 'low',
  className: 'bottom-5 tabular-nums',
  'data-tour': 'mediabrowser.media-preparing',
} as const;
const FAILURE_HINT = 'Plays as-is. It may be slow on older computers.';

/** Says on a media card that its video is still being converted, or could not be. */
export function NormalizeProgressBadge({ mediaId }: { mediaId: string }) {
  const state = useUnifiedStore(({ media }) => media.getMediaById(mediaId)?.normalizeState);
  // The progress store holds one job. Cards for other media select null, so their value does not
  // change as the percentage moves, and a pending one reads "Preparing" without a number.
  const percent = useNormalizeProgressStore((job) => (job.mediaId === mediaId ? job.percent : null));

  if (state === 'failed') {
    return (
      <CornerBadge {...PLACEMENT} tone="warning" interactive title={FAILURE_HINT} ariaLabel={FAILURE_HINT}>
        Couldn't optimize
      </CornerBadge>
    );
  }

  // Also covers an item that is not found, whose state is undefined.
  if (state !== 'pending') return null;

  return <CornerBadge {...PLACEMENT}>{percent === null ? 'Preparing' : `Preparing ${percent}%`}</CornerBadge>;
}
