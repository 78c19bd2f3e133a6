/*
 * Places a node's picture or video inside the node's box, turned by the node's inner rotation, and
 * lays any children over it. Videos go to the layer video together with the hold and the host's
 * playback settings, and other nodes are drawn as a picture.
 */
import { nodeTypeOf, type PresetNode } from '@shared/presets/node';
import type { ReactNode } from 'react';
import { recoloredImageSource } from '@/utils/drawing/imageSource';
import { innerRotationOf } from '@/utils/drawing/nodeBoxStyle';
import { mediaFitStyle, turnedLayoutBox } from '@/utils/playback/mediaLayout';
import { loadableMediaUrl } from '@/utils/playback/mediaPaths';
import { LayerVideo, type VideoHold, type VideoPlayback } from './LayerVideo';

function LayerPicture({ node }: { node: PresetNode }) {
  const source = recoloredImageSource(node);
  const src = source ? loadableMediaUrl(source) : undefined;
  // A picture without a source still fills its box, with a plain grey.
  if (!src) return <div className="size-full bg-[#333]" />;

  // Switches off the browser's own image dragging, which would otherwise start when the node is
  // dragged.
  return <img data-node-media alt="" src={src} draggable={false} style={mediaFitStyle(node)} />;
}

interface NodeMediaProps {
  /** With its box in canvas pixels. */
  node: PresetNode;
  heldFor?: VideoHold;
  playback?: VideoPlayback;
  /** Laid over the media, and turned with it. */
  children?: ReactNode;
}

/** The picture or video of a node, placed as the outputs place it. */
export function NodeMedia({ node, heldFor, playback, children }: NodeMediaProps) {
  const rotation = innerRotationOf(node);
  // The position is set to zero because the parent element already stands at the node's x and y.
  // Keeping them would shift the media twice.
  const box = turnedLayoutBox(rotation, { ...node, x: 0, y: 0 });

  return (
    <div className="absolute" style={{ ...box, rotate: `${rotation}deg` }}>
      {nodeTypeOf(node) === 'video' ? (
        <LayerVideo node={node} heldFor={heldFor} {...playback} />
      ) : (
        <LayerPicture node={node} />
      )}
      {children}
    </div>
  );
}
