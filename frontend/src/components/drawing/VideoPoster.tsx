import type { PresetNode } from '@shared/presets/node';
import { normalizedCrop, normalizedFit } from '@shared/presets/style/crop';
import { toLoadableUrl } from '@shared/shell/loadableUrl';
import { useEffect, useEffectEvent, useState } from 'react';
import { PlacedImage } from '@/components/playback/PlacedImage';
import { isTransparentVideo, videoPosterUrlOf } from '@/stores/playback/renditions';
import { useUnifiedStore } from '@/stores/unifiedStore';

interface PosterProps {
  /** A video node with its box in canvas pixels. */
  node: PresetNode;
  rotation?: number;
  onResourceLoad?(): void;
}

/** The poster's picture, which follows the library as thumbnails arrive. Null without one that loads. */
function usePoster({ node, rotation }: PosterProps) {
  const url = useUnifiedStore(() => videoPosterUrlOf(node));
  const [failedUrl, setFailedUrl] = useState<string>();
  if (!url || url === failedUrl) return null;

  return {
    src: toLoadableUrl(url),
    box: { x: 0, y: 0, width: node.width, height: node.height },
    fit: normalizedFit(node.fit),
    crop: normalizedCrop(node),
    rotation,
    onError: () => setFailedUrl(url),
  };
}

function BlankVideoThumbnail({ onResourceLoad }: Pick<PosterProps, 'onResourceLoad'>) {
  const reportLoaded = useEffectEvent(() => onResourceLoad?.());
  useEffect(() => {
    reportLoaded();
  }, []);

  return <div data-thumbnail-video="blank" style={{ position: 'absolute', inset: 0, background: '#000' }} />;
}

/** A still that stands in for a video. */
export function VideoThumbnail(props: PosterProps) {
  const poster = usePoster(props);

  if (!poster) return <BlankVideoThumbnail onResourceLoad={props.onResourceLoad} />;
  return (
    <PlacedImage
      {...poster}
      alt="Video thumbnail"
      data-thumbnail-video="true"
      onLoad={props.onResourceLoad}
    />
  );
}

/** Shows beneath a video until its first frame does. */
export function VideoPosterUnderlay(props: Omit<PosterProps, 'onResourceLoad'>) {
  const poster = usePoster(props);

  return poster && !isTransparentVideo(props.node.videoSrc) ? (
    <PlacedImage {...poster} data-poster-underlay="true" />
  ) : null;
}
