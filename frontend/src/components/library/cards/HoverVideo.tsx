/*
 * Loads a video shortly after mounting and lets go of it on unmounting. The status moves from
 * `starting` to `slow` if nothing has happened in time, and the element's own events set `playing`
 * or `failed`. The video is transparent in every state but `playing`, so whatever lies beneath
 * stays visible until it runs.
 */
import { type CSSProperties, useEffect, useRef, useState } from 'react';
import { cn, Spinner } from '@/components/ui';
import { mediaAddressForSurface } from '@/stores/playback/renditions';
import { createRendererLogger } from '@/utils/logger';
import { loadableMediaUrl } from '@/utils/playback/mediaPaths';

/** A pointer that only sweeps across the grid starts nothing. */
const PLAY_DELAY_MS = 200;
/**
 * Counted from the same moment as the play delay, so a video that starts within 200 ms of getting
 * its source shows no spinner.
 */
const SPINNER_DELAY_MS = 400;

const log = createRendererLogger('BrowserCard');

/** Plays a video muted for as long as it is mounted, in an element of its own: the cache's may be on air. */
export function HoverVideo({ source, style }: { source: string; style: CSSProperties }) {
  const videoRef = useRef<HTMLVideoElement>(null);
  const [status, setStatus] = useState<'starting' | 'slow' | 'playing' | 'failed'>('starting');

  useEffect(() => {
    // Kept in a variable because React has already emptied the ref when the cleanup runs on
    // unmount.
    const video = videoRef.current;
    if (!video) return;

    const play = setTimeout(() => {
      video.src = loadableMediaUrl(mediaAddressForSurface(source));
    }, PLAY_DELAY_MS);
    // The updater looks at the current status, so a late timer cannot put a playing or failed
    // video back to `slow`.
    const spin = setTimeout(() => setStatus((now) => (now === 'starting' ? 'slow' : now)), SPINNER_DELAY_MS);

    return () => {
      clearTimeout(play);
      clearTimeout(spin);
      // Removing the attribute does not unload the video by itself; the `load()` after it makes
      // the element drop the old resource. The timers are cleared first so that no source is set
      // afterwards.
      video.removeAttribute('src');
      video.load();
    };
  }, [source]);

  return (
    <>
      <video
        ref={videoRef}
        data-hover-preview
        autoPlay
        loop
        muted
        playsInline
        style={style}
        className={cn('absolute transition-opacity', status !== 'playing' && 'opacity-0')}
        onPlaying={() => setStatus('playing')}
        onError={({ currentTarget }) => {
          log.warn('Video playback failed', { code: currentTarget.error?.code });
          setStatus('failed');
        }}
      />
      {status === 'slow' && <Spinner center size="sm" color="white" />}
    </>
  );
}
