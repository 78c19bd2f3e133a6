/*
 * Stacks a still picture on top of an optional looping clip. Playing fades the still out to
 * uncover the clip; stopping brings it back and rewinds the clip. The clip is not preloaded, so a
 * page full of cards need not fetch them all.
 */
import { useEffect, useRef } from 'react';
import { cn } from '@/components/ui';

interface StoreCardPreviewProps {
  pictureUrl: string;
  clipUrl?: string;
  alt: string;
  isActive: boolean;
  onPictureError(): void;
}

/**
 * Asked anew whenever a clip could play, so a changed motion setting counts from the next render
 * on.
 */
const mayMove = () => !matchMedia('(prefers-reduced-motion: reduce)').matches;

/** A design's still, over its clip where it has one. The clip plays while the card is looked at. */
export function StoreCardPreview({
  pictureUrl,
  clipUrl,
  alt,
  isActive,
  onPictureError,
}: StoreCardPreviewProps) {
  const videoRef = useRef<HTMLVideoElement>(null);
  const isPlaying = Boolean(clipUrl) && isActive && mayMove();

  useEffect(() => {
    const video = videoRef.current;
    if (!video) return;

    if (isPlaying) {
      // The promise is rejected when the card is left before playback starts, so the rejection is
      // swallowed.
      video.play().catch(() => {});
    } else {
      video.pause();
      video.currentTime = 0;
    }
  }, [isPlaying]);

  return (
    <>
      {clipUrl && (
        <video
          ref={videoRef}
          src={clipUrl}
          className="absolute inset-0 size-full object-cover"
          preload="none"
          aria-hidden
          tabIndex={-1}
          muted
          loop
          playsInline
        />
      )}
      <img
        src={pictureUrl}
        alt={alt}
        loading="lazy"
        draggable={false}
        onError={onPictureError}
        className={cn(
          'absolute inset-0 size-full object-cover transition-opacity duration-(--anim-fast)',
          isPlaying && 'opacity-0',
        )}
      />
    </>
  );
}
