import { surfaceOfKey } from '@/utils/playback/videoSurface';
import { mediaKeyOf } from './renditions';

export interface RegisteredVideo {
  element: HTMLVideoElement;
  /** The element's cache key. */
  id: string;
  isBackground: boolean;
  isReady: boolean;
}

const LOOP_COPY_ID = /:loop\d+$/;

export const isSameMedia = (idA: string, idB: string) => mediaKeyOf(idA) === mediaKeyOf(idB);

/** `output` is a role or the id of one screen. */
export function isOnOutput(id: string, output: string): boolean {
  const { outputType, screenId } = surfaceOfKey(id);
  return outputType === output || screenId === output;
}

/** The video of an output that the transport should follow: one in the preview, and no loop copy. */
export function leadVideoOf(videos: RegisteredVideo[], output: string): RegisteredVideo | undefined {
  const candidates = videos.filter(({ id }) => isOnOutput(id, output));
  const originals = candidates.filter(({ id }) => !LOOP_COPY_ID.test(id));

  return originals.find(({ id }) => surfaceOfKey(id).kind === 'preview') ?? originals[0] ?? candidates.at(-1);
}

/** Who takes over the transport when the active video goes: another copy of it, if there is one. */
export function successorOf(removedId: string, remaining: RegisteredVideo[]): RegisteredVideo | undefined {
  const copies = remaining.filter(({ id }) => isSameMedia(id, removedId));
  const { outputType } = surfaceOfKey(removedId);

  return (
    copies.findLast(({ id }) => outputType !== undefined && isOnOutput(id, outputType)) ??
    copies.findLast(({ isBackground }) => !isBackground) ??
    copies.at(-1) ??
    remaining.at(-1)
  );
}

/** The videos of the page itself, without the library's hover previews and those still preloading. */
export function pageVideos(): HTMLVideoElement[] {
  return [
    ...document.querySelectorAll<HTMLVideoElement>('video:not([data-hover-preview], [data-preloading])'),
  ];
}
