import { useState } from 'react';
import { mediaAddressForSurface } from '@/stores/playback/renditions';
import type { VideoSurface } from '@/utils/playback/videoSurface';
import { DOMVideoElement, type DOMVideoElementProps } from './DOMVideoElement';

interface SurfaceVideoProps extends Omit<DOMVideoElementProps, 'relPath'> {
  videoSrc: string;
  videoSurface?: VideoSurface;
}

function ResolvedVideo({ videoSrc, videoSurface, ...props }: SurfaceVideoProps) {
  const [relPath] = useState(() => mediaAddressForSurface(videoSrc, videoSurface));
  return <DOMVideoElement relPath={relPath} {...props} />;
}

/** Plays the rendition that suits a surface. It is chosen once, since a change would restart the video. */
export function SurfaceVideo(props: SurfaceVideoProps) {
  return <ResolvedVideo key={props.videoSrc} {...props} />;
}
