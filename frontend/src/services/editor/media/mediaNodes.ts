/*
 * Turns a picked library item into a node for the canvas, either a video that fills it or a
 * picture fitted into its middle. Both builders wait for something outside, a poster or the
 * picture's size, and still return a node when that fails, after logging a warning. Callers
 * therefore get their node later and must allow for changes made in the meantime.
 */
import type { MediaItem } from '@shared/media/mediaItem';
import type { CanvasSize } from '@shared/presets/canvas';
import { mintNodeId, type PresetNode } from '@shared/presets/node';
import { extractVideoPoster } from '@/services/video/posters/extractVideoPoster';
import { centredBox } from '@/utils/editor/document/newNodes';
import { createRendererLogger } from '@/utils/logger';
import { mediaUrlOf } from '@/utils/playback/mediaPaths';
import { probeNaturalSize } from './naturalSize';

export type PickedMedia = Pick<MediaItem, 'type' | 'relPath' | 'thumbRelPath' | 'videoWidth' | 'videoHeight'>;

/**
 * Node boxes are shares of the canvas and not pixels, so 1 is its full width or height.
 */
const WHOLE_CANVAS = { x: 0, y: 0, width: 1, height: 1 };
const LARGEST_SHARE = 0.8;

const log = createRendererLogger('PresetEditorMedia');

/** The library's thumbnail, else a frame of the video itself. A video can do without. */
export async function posterOf(
  { relPath, thumbRelPath }: PickedMedia,
  failure: string,
): Promise<string | undefined> {
  // Used as a catch handler it yields undefined, so a failed thumbnail lookup moves on to the
  // video frame and a failed frame leaves no poster.
  const giveUp = (error: unknown) => log.warn(failure, error);
  const thumbnail = thumbRelPath && (await window.mediaAPI.getThumbUrl(thumbRelPath).catch(giveUp));
  if (typeof thumbnail === 'string' && thumbnail) return thumbnail;

  return (await extractVideoPoster(mediaUrlOf(relPath)).catch(giveUp)) ?? undefined;
}

export async function buildBackgroundVideoNode(item: PickedMedia): Promise<PresetNode> {
  // Only a warning: posterOf below still tries to take a frame from the video.
  if (!item.thumbRelPath)
    log.warn('Video has no thumbnail path on the media item; adding without a poster', item.relPath);

  return {
    id: mintNodeId(),
    type: 'video',
    ...WHOLE_CANVAS,
    videoSrc: item.relPath,
    poster: await posterOf(item, 'Failed to resolve video poster; adding without one'),
    autoLoop: true,
    muted: true,
    fit: 'cover',
  };
}

/** In the middle of the canvas, shrunk to fit most of it; over all of it when the picture cannot be measured. */
export async function makePictureNode(item: PickedMedia, canvas: CanvasSize): Promise<PresetNode> {
  const picture = { id: mintNodeId(), type: 'image' as const, src: mediaUrlOf(item.relPath) };
  const natural = await probeNaturalSize(item.relPath, 'photo');
  if (!natural) {
    log.warn('Failed to load image dimensions, using default canvas size');
    return { ...picture, ...WHOLE_CANVAS, fit: 'cover' };
  }

  // Capped at 1 so that small pictures are not enlarged. A 4000 × 3000 picture on a 1920 × 1080
  // canvas gets 0.8 × 0.36 = 0.288, which makes it 1152 × 864, or 0.6 by 0.8 of the canvas.
  const scale = Math.min(
    1,
    LARGEST_SHARE * Math.min(canvas.width / natural.width, canvas.height / natural.height),
  );
  const size = { width: natural.width * scale, height: natural.height * scale };
  return { ...picture, ...centredBox(size, canvas), fit: 'cover' };
}
