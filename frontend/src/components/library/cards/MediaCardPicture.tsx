import type { MediaItem } from '@shared/media/mediaItem';
import { toLoadableUrl } from '@shared/shell/loadableUrl';
import { Film, ImageIcon, Play } from 'lucide-react';
import { type CSSProperties, useState } from 'react';
import { CornerBadge, cardCaptionClasses, cn, Icon } from '@/components/ui';
import { mediaUrlOf } from '@/services/playback/mediaPaths';
import { DEFAULT_ASPECT_BEHAVIOR } from '@/stores/media/mediaItems';
import { formatPlaybackTime } from '@/utils/live/playbackTime';
import { HoverVideo } from './HoverVideo';

/** The picture as the screens will show it. On its side, it is laid out in the card's box turned likewise. */
function mediaStyleOf({ rotation = 0, aspectBehavior = DEFAULT_ASPECT_BEHAVIOR }: MediaItem): CSSProperties {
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
  const { name, type, thumbRelPath, relPath, durationMs, broken } = media;
  const [failedPath, setFailedPath] = useState<string>();
  const caption = cardCaptionClasses('small');
  const style = mediaStyleOf(media);

  return (
    <>
      {thumbRelPath && thumbRelPath !== failedPath ? (
        <img
          alt=""
          src={toLoadableUrl(mediaUrlOf(thumbRelPath))}
          decoding="async"
          draggable={false}
          style={style}
          onError={() => setFailedPath(thumbRelPath)}
          className={cn(
            'absolute transition-[rotate,width,height] duration-(--anim-normal)',
            broken && 'opacity-35 grayscale',
          )}
        />
      ) : (
        <span className="absolute inset-0 grid place-items-center bg-white/8 text-white/45">
          <Icon icon={type === 'video' ? Film : ImageIcon} size="xl" />
        </span>
      )}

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
