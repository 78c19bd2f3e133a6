/*
 * Shows the picture of a media card, or what stands in for it: a loading text, a placeholder icon,
 * or a cover over the image while it is retried or has failed. The retry object from
 * useThumbnailRetry drives the image: it gives the address and style, and gets the load and error
 * events back. RetryCover reads the same object to tell the user how that goes.
 */
import { toLoadableUrl } from '@shared/shell/loadableUrl';
import { CircleAlert } from 'lucide-react';
import type { CSSProperties } from 'react';
import { Icon, type IconSource, Spinner } from '@/components/ui';
import type { ThumbnailRetry } from '@/hooks/thumbnails/useThumbnailRetry';

/**
 * Absolute, so the card around it must be positioned and give the size.
 */
const COVER = 'absolute inset-0 flex flex-col items-center justify-center gap-1.5 text-caption';

interface MediaCardThumbnailProps {
  shouldLoad: boolean;
  thumbnail?: string | null;
  title?: string;
  retry: ThumbnailRetry;
  /** The item's fit and turn. */
  mediaStyle?: CSSProperties;
  placeholderIcon: IconSource;
}

/** Dark in either theme, like the picture that it stands in for: the card's white caption lies over it. */
function RetryCover({ isRetrying, isRegenerating, errorState, retryCount, maxRetries }: ThumbnailRetry) {
  // Tested before the retry flags, so a final failure shows even if one of them is still set.
  if (errorState === 'PERMANENT_ERROR') {
    return (
      <div
        data-theme="dark"
        className={`${COVER} bg-screen bg-linear-to-b from-error/20 to-error/10 text-error`}
      >
        <Icon icon={CircleAlert} size={20} />
        Failed to load
      </div>
    );
  }

  if (!isRetrying && !isRegenerating) return null;

  // Regenerating wins when both flags are set. Otherwise the count is shown: a retryCount of 2
  // with maxRetries 3 reads "Retrying (2/3)".
  return (
    <div data-theme="dark" className={`${COVER} bg-surface-3 text-secondary`}>
      <Spinner />
      {isRegenerating ? 'Regenerating...' : `Retrying (${retryCount}/${maxRetries})`}
    </div>
  );
}

/** The picture area of a media card. It fills its positioned parent. */
export function MediaCardThumbnail({
  shouldLoad,
  thumbnail,
  title,
  retry,
  mediaStyle,
  placeholderIcon,
}: MediaCardThumbnailProps) {
  // No image element exists until shouldLoad is true, so the card requests no picture before then.
  if (!shouldLoad) {
    return (
      <div className={`${COVER} text-white/70`}>
        <span className="animate-pulse">Loading...</span>
      </div>
    );
  }

  // Null, undefined and an empty string all count as having no picture and give the placeholder
  // icon.
  if (!thumbnail) {
    return (
      <div className={`${COVER} bg-white/8 text-white/45`}>
        <Icon icon={placeholderIcon} size="xl" />
      </div>
    );
  }

  // Spreading both styles would keep only one transition, so they are joined. "opacity 150ms" and
  // "transform 200ms" become "opacity 150ms, transform 200ms"; a missing one is dropped without
  // leaving a stray comma.
  const transition = [retry.imageStyle.transition, mediaStyle?.transition].filter(Boolean).join(', ');

  // The image stays mounted beneath the cover, so its load and error events still reach the retry
  // handlers. Where both styles set the same property, mediaStyle wins, except for the joined
  // transition.
  return (
    <>
      <img
        ref={retry.handleImageRef}
        src={toLoadableUrl(retry.currentUrl ?? thumbnail)}
        alt={title || 'Thumbnail'}
        decoding="async"
        draggable={false}
        className="absolute inset-0 size-full object-cover"
        style={{ ...retry.imageStyle, ...mediaStyle, transition }}
        onLoad={retry.handleImageLoad}
        onError={retry.handleImageError}
      />
      <RetryCover {...retry} />
    </>
  );
}
