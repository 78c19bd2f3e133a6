/*
 * Shows a post's picture, a pulsing empty frame while one is being made, or an icon with the
 * reason why there is none. The frame keeps its 4:5 shape in each case, so cards do not jump when
 * a picture arrives.
 */
import { Image, ImageOff } from 'lucide-react';
import { useState } from 'react';
import { cn, Icon } from '@/components/ui';
import { useSundayPostsStore } from '@/stores/sundayPosts/sundayPostsStore';
import type { SundayPost } from '@/utils/sundayPosts/records/sundayPost';

interface PostThumbnailProps {
  post: Pick<SundayPost, 'pictureUrl' | 'pictureThumbUrl' | 'serviceId'>;
  dimmed?: boolean;
  /** Too small for words. */
  compact?: boolean;
}

/** A post's picture, or why there is none. */
export function PostThumbnail({ post, dimmed = false, compact = false }: PostThumbnailProps) {
  const url = post.pictureThumbUrl ?? post.pictureUrl;
  // Holds the address that failed, not a plain yes or no. If a.png fails and the post later gets
  // b.png, the two differ and the new picture is tried at once.
  const [failedUrl, setFailedUrl] = useState<string | null>(null);
  const isMissing = url === null || url === failedUrl;
  const reason = url === null ? 'No picture yet' : "Couldn't show this picture";
  // Counts when there is no address yet and the service has a key in making, whatever value is
  // stored under it.
  const isBeingMade = useSundayPostsStore(
    ({ making }) => url === null && post.serviceId !== null && post.serviceId in making,
  );

  return (
    <div
      className={cn(
        'grid aspect-4/5 w-full grid-rows-1 place-items-center overflow-hidden rounded-sm bg-surface-3 transition-opacity',
        dimmed && 'opacity-45',
        isBeingMade && 'animate-skeleton',
      )}
    >
      {isMissing && !isBeingMade && (
        <span className="flex flex-col items-center gap-1.5 p-2 text-center text-caption text-tertiary">
          <Icon icon={url === null ? Image : ImageOff} size={compact ? 16 : 22} color="tertiary" />
          <span className={compact ? 'sr-only' : undefined}>{reason}</span>
        </span>
      )}
      {!isMissing && (
        <img
          src={url}
          alt=""
          loading="lazy"
          decoding="async"
          draggable={false}
          onError={() => setFailedUrl(url)}
          className="size-full object-contain"
        />
      )}
    </div>
  );
}
