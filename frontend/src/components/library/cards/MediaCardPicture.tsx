/*
 * Shows a media item's thumbnail with its name, and for video a badge and a moving preview on
 * hover. One style object, worked out from the item's rotation and fit, places both the thumbnail
 * and the preview, so they cover the same area. A broken item keeps its thumbnail, dimmed and
 * grey, but loses the badge and the preview.
 */
import type { MediaItem } from '@shared/media/mediaItem';
import { Film, ImageIcon, Play } from 'lucide-react';
import type { CSSProperties } from 'react';
import { MediaCardThumbnail } from '@/components/thumbnails/MediaCardThumbnail';
import { CornerBadge, cardCaptionClasses, cn, Icon } from '@/components/ui';
import { useCardThumbnail } from '@/hooks/thumbnails/useCardThumbnail';
import { DEFAULT_ASPECT_BEHAVIOR } from '@/stores/media/mediaItems';
import { formatPlaybackTime } from '@/utils/live/playbackTime';
import { mediaUrlOf } from '@/utils/playback/mediaPaths';
import { HoverVideo } from './HoverVideo';

/**
 * Width and height are animated along with the rotation, because a quarter turn swaps them and
 * they would otherwise jump.
 */
const TURN = ['rotate', 'width', 'height'].map((property) => `${property} var(--anim-normal)`).join(', ');

/** The picture as the screens will show it. On its side, it is laid out in the card's box turned likewise. */
function mediaStyleOf({ rotation = 0, aspectBehavior = DEFAULT_ASPECT_BEHAVIOR }: MediaItem): CSSProperties {
  // At 90 or 270 degrees the remainder is 90 and the sides are swapped. In a card of 160 by 90 the
  // box is then 90 wide and 160 high, and once turned it fills 160 by 90 again. These units need a
  // size container around the picture.
  const [width, height] = rotation % 180 === 0 ? ['100cqw', '100cqh'] : ['100cqh', '100cqw'];

  return {
    top: '50%',
    left: '50%',
    width,
    height,
    maxWidth: 'none',
    translate: '-50% -50%',
    rotate: `${rotation}deg`,
    objectFit: aspectBehavior,
  };
}

export function MediaCardPicture({ media, isHovered }: { media: MediaItem; isHovered: boolean }) {
  // `durationMs` is in milliseconds and is divided by 1000 for the formatter, so 65000 is passed
  // as 65. A missing or zero duration shows "Video" instead.
  const { name, type, thumbRelPath, relPath, durationMs, broken } = media;
  const thumbnail = thumbRelPath && mediaUrlOf(thumbRelPath);
  const { thumbnailLoading, thumbnailRetry } = useCardThumbnail({ kind: 'media', thumbnail });
  const caption = cardCaptionClasses('small');
  // The thumbnail adds a transition to this style; the preview takes it as it is.
  const style = mediaStyleOf(media);

  return (
    <>
      <div
        ref={thumbnailLoading.cardRef}
        className={cn('absolute inset-0', broken && 'opacity-35 grayscale')}
      >
        <MediaCardThumbnail
          shouldLoad={thumbnailLoading.shouldLoad}
          thumbnail={thumbnail}
          title={name}
          retry={thumbnailRetry}
          mediaStyle={{ ...style, transition: TURN }}
          placeholderIcon={type === 'video' ? Film : ImageIcon}
        />
      </div>

      {type === 'video' && isHovered && !broken && <HoverVideo source={relPath} style={style} />}
      {type === 'video' && !broken && (
        <CornerBadge position="top-right">
          <Icon icon={Play} size={9} className="fill-current" />
          {durationMs ? formatPlaybackTime(durationMs / 1000) : 'Video'}
        </CornerBadge>
      )}

      <div className={cn(caption.container, 'h-12')}>
        <span className={caption.text}>{name}</span>
      </div>
    </>
  );
}
