/*
 * Tells whether a picture moves, by decoding its track information rather than trusting its type.
 * Types that can't move, and addresses that may not be fetched, are answered without a request.
 */
import { extOf } from '@shared/media/extensions';
import { toLoadableUrl } from '@shared/shell/loadableUrl';
import { isFetchable } from '@/utils/connections';

const TYPES_THAT_CAN_MOVE = ['gif', 'webp', 'png', 'apng', 'avif'];

/**
 * Holds promises rather than results, so callers that ask at the same time share one download. A
 * failure is kept as false and isn't tried again.
 */
const answers = new Map<string, Promise<boolean>>();

async function hasSeveralFrames(url: string, type: string): Promise<boolean> {
  const response = await fetch(toLoadableUrl(url));
  const decoder = new ImageDecoder({ data: await response.arrayBuffer(), type });

  try {
    await decoder.tracks.ready;
    const track = decoder.tracks.selectedTrack;
    return track !== null && (track.animated || track.frameCount > 1);
  } finally {
    decoder.close();
  }
}

/** Asked once for each address. A picture that cannot be examined counts as still. */
export function isAnimatedImage(url: string): Promise<boolean> {
  // A data address names its type itself: `data:image/gif;base64` gives `gif`. Others go by their
  // extension.
  const type = /^data:image\/(\w+)/i.exec(url)?.[1]?.toLowerCase() ?? extOf(url);
  if (!TYPES_THAT_CAN_MOVE.includes(type) || !isFetchable(toLoadableUrl(url))) return Promise.resolve(false);

  const answer = answers.get(url) ?? hasSeveralFrames(url, `image/${type}`).catch(() => false);
  answers.set(url, answer);
  return answer;
}
