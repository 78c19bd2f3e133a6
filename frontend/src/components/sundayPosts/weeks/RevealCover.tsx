/*
 * Covers a new card with its background photo until isLanding turns true, then waits for the
 * finished picture and fades itself out. Both the wait and the fade have a limit, so a slow or
 * broken picture can delay onLanded but not hold it back for good. The cover only turns
 * transparent here; taking it away is left to the parent, which hears of it through onLanded.
 */
import { withTimeout } from '@shared/utils/withTimeout';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { cn, Skeleton } from '@/components/ui';
import { backgroundFor } from '@/services/sundayPosts/backgrounds/postBackgrounds';
import type { SundayPost } from '@/utils/sundayPosts/records/sundayPost';

const PICTURE_LIMIT_MS = 6000;
/**
 * Covers the whole way out: the fades take 700 + 200 = 900 ms, which leaves 1100 ms for the
 * photo's own fade-in to end.
 */
const LANDING_LIMIT_MS = 2000;
const PICTURE_OUT_MS = 700;
const REST_OUT_MS = 200;

/** Settles when the picture can be shown at once, or never will be. */
async function pictureReady(url: string | null): Promise<void> {
  if (!url) return;
  const image = new Image();
  image.src = url;
  // Waits for loading and decoding, so the picture doesn't pop in once uncovered. One that can't
  // be decoded counts as ready, since the landing has to go on without it.
  await withTimeout(
    image.decode().catch(() => {}),
    PICTURE_LIMIT_MS,
    { fallback: undefined },
  );
}

async function fadeOut(element: HTMLElement | null, duration: number): Promise<void> {
  // The forwards fill keeps the element transparent after the fade; without it the cover would
  // flash back until it is removed.
  await element?.animate({ opacity: 0 }, { duration, easing: 'ease-in-out', fill: 'forwards' }).finished;
}

interface RevealCoverProps {
  post: SundayPost;
  isLanding: boolean;
  onLanded(): void;
}

/** Lies over the card of a new post: the photo it will have, which then gives way to the finished picture. */
export function RevealCover({ post, isLanding, onLanded }: RevealCoverProps) {
  const { design, pictureUrl, pictureThumbUrl } = post;
  const background = design?.backgroundId ? backgroundFor(design.backgroundId, design.size) : undefined;
  // Set by the photo's load event, so the skeleton stays when there is no background.
  const [isLoaded, setLoaded] = useState(false);
  const photoRef = useRef<HTMLImageElement>(null);
  const pictureRef = useRef<HTMLDivElement>(null);
  const restRef = useRef<HTMLDivElement>(null);

  async function land() {
    // The full picture is waited for only when there is no thumbnail.
    await pictureReady(pictureThumbUrl ?? pictureUrl);
    const leave = async () => {
      // Lets the photo finish fading in before it fades out. Without a photo there is nothing to
      // wait for.
      await Promise.all(photoRef.current?.getAnimations().map(({ finished }) => finished) ?? []);
      await fadeOut(pictureRef.current, PICTURE_OUT_MS);
      await fadeOut(restRef.current, REST_OUT_MS);
    };
    // An animation is cancelled with its element.
    await withTimeout(
      leave().catch(() => {}),
      LANDING_LIMIT_MS,
      { fallback: undefined },
    );
  }
  // Takes isGone as a function so that it is read after the wait, not when the landing starts. The
  // effect event also calls the latest onLanded without making the effect run again.
  const whenLanding = useEffectEvent(async (isGone: () => boolean) => {
    await land();
    if (!isGone()) onLanded();
  });

  useEffect(() => {
    if (!isLanding) return;
    let isGone = false;
    void whenLanding(() => isGone);
    return () => {
      // Set when the cover is unmounted or isLanding changes, so a landing that ends late reports
      // nothing.
      isGone = true;
    };
  }, [isLanding]);

  return (
    <div aria-hidden className="absolute inset-0 flex flex-col overflow-hidden rounded-[inherit]">
      <div ref={pictureRef} className="bg-surface-1 p-2 pb-0">
        <div className="relative aspect-4/5 overflow-hidden rounded-sm bg-surface-3">
          {!isLoaded && <Skeleton className="absolute inset-0" />}
          {background && (
            <img
              ref={photoRef}
              src={background.src}
              alt=""
              draggable={false}
              onLoad={() => setLoaded(true)}
              className={cn('size-full object-cover', isLoaded ? 'animate-fade-in' : 'opacity-0')}
            />
          )}
        </div>
      </div>
      <div ref={restRef} className="flex flex-1 flex-col gap-2 bg-surface-1 p-3.5">
        <Skeleton className="h-3 w-3/4" />
        <Skeleton className="h-3 w-1/2" />
      </div>
    </div>
  );
}
