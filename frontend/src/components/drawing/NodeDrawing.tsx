import { isMediaSlideNode } from '@shared/frames/backgroundNode';
import { designVideoLoops } from '@shared/media/videoLoops';
import { nodeTypeOf, type PresetNode } from '@shared/presets/node';
import { normalizedCrop, normalizedFit } from '@shared/presets/style/crop';
import { DOMImageElement } from '@/components/playback/DOMImageElement';
import { SurfaceVideo } from '@/components/playback/SurfaceVideo';
import { recoloredImageSource } from '@/utils/drawing/imageSource';
import { innerRotationOf } from '@/utils/drawing/nodeBoxStyle';
import { type NodeContent, resolveRoleText } from '@/utils/drawing/text/roleText';
import type { VideoSurface } from '@/utils/playback/videoSurface';
import { ShapeElement } from './shapes/ShapeElement';
import { TextureOverlay } from './shapes/TextureOverlay';
import { FittedText } from './text/FittedText';
import { VideoPosterUnderlay, VideoThumbnail } from './VideoPoster';

/** "thumbnail" draws posters, "preview" videos that stand still, and "live" videos that play. */
type VideoMode = 'thumbnail' | 'preview' | 'live';

export interface DrawingOptions {
  /** Fills the text boxes by role. Without it, each shows its own text. */
  content?: NodeContent | null;
  videoMode?: VideoMode;
  videoIsBackground?: boolean;
  videoGroupId?: string | null;
  videoSurface?: VideoSurface;
  audioMuted?: boolean;
  skipVideoRegistration?: boolean;
  /** Marks each node with its id, and readies videos for being captured. */
  emitNodeIds?: boolean;
  /** A preview explains media that fails; an output stays blank. */
  isPreview?: boolean;
  posterUnderlay?: boolean;
  /** By default textures move unless the mode is "thumbnail". */
  animateTextures?: boolean;
  /** Called when a picture or poster has loaded or failed. */
  onResourceLoad?(): void;
}

interface NodeDrawingProps extends DrawingOptions {
  /** With its box in canvas pixels. */
  node: PresetNode;
}

function placementOf(node: PresetNode) {
  return {
    width: node.width,
    height: node.height,
    fit: normalizedFit(node.fit),
    crop: normalizedCrop(node),
    rotation: innerRotationOf(node),
  };
}

function ImageDrawing({ node, videoIsBackground, isPreview, onResourceLoad }: NodeDrawingProps) {
  const src = recoloredImageSource(node);
  if (!src) return null;

  return (
    <DOMImageElement
      src={src}
      {...placementOf(node)}
      isBackground={videoIsBackground}
      isPreview={isPreview}
      onLoadComplete={onResourceLoad}
    />
  );
}

/** A design's video is silent until its own sound is switched on. */
function mayBeHeard(node: PresetNode): boolean {
  return isMediaSlideNode(node) || node.muted === false;
}

function VideoDrawing({ node, videoMode = 'thumbnail', ...options }: NodeDrawingProps) {
  const placement = placementOf(node);
  if (videoMode === 'thumbnail')
    return (
      <VideoThumbnail node={node} rotation={placement.rotation} onResourceLoad={options.onResourceLoad} />
    );

  return (
    <>
      {options.posterUnderlay && <VideoPosterUnderlay node={node} rotation={placement.rotation} />}
      <SurfaceVideo
        {...placement}
        videoSrc={node.videoSrc ?? ''}
        videoSurface={options.videoSurface}
        autoPlay={videoMode === 'live'}
        loop={designVideoLoops(node)}
        muted={options.audioMuted !== false || !mayBeHeard(node)}
        isBackground={options.videoIsBackground}
        continues={!options.videoIsBackground && !isMediaSlideNode(node)}
        skipRegistration={options.skipVideoRegistration}
        groupId={options.videoGroupId}
        captureMode={options.emitNodeIds}
        isPreview={options.isPreview}
      />
    </>
  );
}

/** What one node shows inside its box. */
export function NodeDrawing(props: NodeDrawingProps) {
  const { node, content, videoMode = 'thumbnail', animateTextures = videoMode !== 'thumbnail' } = props;
  const type = nodeTypeOf(node);
  const texture = node.texture && <TextureOverlay texture={node.texture} canAnimate={animateTextures} />;

  if (type === 'shape') return <ShapeElement {...node}>{texture}</ShapeElement>;

  return (
    <>
      {type === 'text' && <FittedText node={node} text={resolveRoleText(node, content)} />}
      {type === 'image' && <ImageDrawing {...props} />}
      {type === 'video' && <VideoDrawing {...props} />}
      {texture}
    </>
  );
}
