import type { CatalogEntry } from '@shared/presets/library/presetMetadata';
import { useImageFadeIn } from '@/hooks/thumbnails/useImageFadeIn';
import { usePresetCardThumbnail } from '@/hooks/thumbnails/usePresetCardThumbnail';

const FILL = 'absolute inset-0 size-full object-cover';

interface PresetPictureProps {
  entry: CatalogEntry;
  /** Plays the preset's clip, if it has one. */
  isPlaying?: boolean;
}

/** The kept picture of a stored preset. It fills its parent. */
export function PresetPicture({ entry, isPlaying = false }: PresetPictureProps) {
  const { pictureSource, clipSource, handlePictureError } = usePresetCardThumbnail(entry);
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
        <div className="grid size-full animate-pulse place-items-center p-3 text-center text-caption text-secondary">
          {entry.name}
        </div>
      )}

      {isPlaying && clipSource && <video src={clipSource} className={FILL} autoPlay loop muted playsInline />}
    </div>
  );
}
