import type { CatalogEntry } from '@shared/presets/library/presetMetadata';
import { ImageIcon, ImageOff } from 'lucide-react';
import { cn, Icon } from '@/components/ui';
import { useImageFadeIn } from '@/hooks/thumbnails/useImageFadeIn';
import { usePresetCardThumbnail } from '@/hooks/thumbnails/usePresetCardThumbnail';

const FILL = 'absolute inset-0 size-full object-cover';

interface PresetPictureProps {
  entry: CatalogEntry;
  /** Plays the preset's clip, if it has one. */
  isPlaying?: boolean;
}

/** It pulses only while a picture may still be on its way. */
function Placeholder({ name, hasFailed }: { name: string; hasFailed: boolean }) {
  return (
    <div
      className={cn(
        'flex size-full flex-col items-center justify-center gap-1.5 p-3 text-center text-caption text-secondary',
        !hasFailed && 'motion-safe:animate-pulse',
      )}
    >
      <Icon icon={hasFailed ? ImageOff : ImageIcon} size={20} />
      {hasFailed ? 'No preview' : name}
    </div>
  );
}

/** The kept picture of a stored preset. It fills its parent. */
export function PresetPicture({ entry, isPlaying = false }: PresetPictureProps) {
  const { pictureSource, hasFailed, clipSource, handlePictureError } = usePresetCardThumbnail(entry);
  // Only the first picture fades in; a retake replaces it in place.
  const fade = useImageFadeIn(pictureSource && entry.id);

  return (
    <div className="relative size-full overflow-hidden bg-surface-3">
      {pictureSource ? (
        <img
          ref={fade.handleImageRef}
          src={pictureSource}
          alt={entry.name}
          draggable={false}
          className={FILL}
          style={fade.imageStyle}
          onLoad={fade.handleImageLoad}
          onError={handlePictureError}
        />
      ) : (
        <Placeholder name={entry.name} hasFailed={hasFailed} />
      )}

      {isPlaying && clipSource && <video src={clipSource} className={FILL} autoPlay loop muted playsInline />}
    </div>
  );
}
