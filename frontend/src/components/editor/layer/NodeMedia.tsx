import { nodeTypeOf, type PresetNode } from '@shared/presets/node';
import { toLoadableUrl } from '@shared/shell/loadableUrl';
import { type ReactNode, useEffect, useRef } from 'react';
import { recoloredImageSource } from '@/renderer/media/imageSource';
import { innerRotationOf } from '@/renderer/nodeBoxStyle';
import { mediaUrlOf } from '@/services/playback/mediaPaths';
import { mediaFitStyle, turnedLayoutBox } from '@/utils/playback/mediaLayout';

const loadable = (source: string | undefined) => (source ? toLoadableUrl(mediaUrlOf(source)) : undefined);

function LayerVideo({ node, isPaused }: { node: PresetNode; isPaused: boolean }) {
  const videoRef = useRef<HTMLVideoElement>(null);
  const src = loadable(node.videoSrc ?? node.src);

  useEffect(() => {
    // A video that cannot play shows its poster.
    if (isPaused || !src) videoRef.current?.pause();
    else videoRef.current?.play().catch(() => {});
  }, [isPaused, src]);

  return (
    <video
      ref={videoRef}
      data-node-media
      src={src}
      poster={loadable(node.poster)}
      loop={node.autoLoop !== false}
      muted
      playsInline
      preload="auto"
      style={mediaFitStyle(node)}
    />
  );
}

function LayerPicture({ node }: { node: PresetNode }) {
  const src = loadable(recoloredImageSource(node));
  if (!src) return <div className="size-full bg-[#333]" />;

  return <img data-node-media alt="" src={src} draggable={false} style={mediaFitStyle(node)} />;
}

interface NodeMediaProps {
  /** With its box in canvas pixels. */
  node: PresetNode;
  isPaused: boolean;
  /** Laid over the media, and turned with it. */
  children?: ReactNode;
}

/** The picture or video of a node, placed as the outputs place it. */
export function NodeMedia({ node, isPaused, children }: NodeMediaProps) {
  const rotation = innerRotationOf(node);
  const box = turnedLayoutBox(rotation, { ...node, x: 0, y: 0 });

  return (
    <div className="absolute" style={{ ...box, rotate: `${rotation}deg` }}>
      {nodeTypeOf(node) === 'video' ? (
        <LayerVideo node={node} isPaused={isPaused} />
      ) : (
        <LayerPicture node={node} />
      )}
      {children}
    </div>
  );
}
