import { canBeSeen, isVideoElement } from '@/utils/playback/mediaElements';

interface Joining {
  /** The copy that the screen shows already. */
  lead: HTMLVideoElement;
  firstFrame: Promise<void>;
  /** What is seen in its place until then, if that takes long. */
  still?: HTMLCanvasElement;
}

/** The copies that have joined another and painted nothing yet. */
const joining = new WeakMap<HTMLVideoElement, Joining>();

/** Has a video go on from where another copy of it is by the time that this one plays. */
export function joinRunningCopy(video: HTMLVideoElement, lead: HTMLVideoElement): void {
  const wasPaused = lead.paused;
  noteJoining(video, lead);
  video.currentTime = lead.currentTime;
  video.addEventListener(
    'playing',
    () => {
      // The lead may have left meanwhile, which stops and rewinds it.
      if (lead.isConnected) video.currentTime = lead.currentTime;
      if (lead.isConnected ? lead.paused : wasPaused) video.pause();
    },
    { once: true },
  );
}

function noteJoining(video: HTMLVideoElement, lead: HTMLVideoElement): void {
  if (!video.requestVideoFrameCallback) return;

  const firstFrame = new Promise<void>((resolve) => video.requestVideoFrameCallback(() => resolve()));
  joining.set(video, { lead, firstFrame });
  void firstFrame.then(() => {
    if (joining.get(video)?.firstFrame === firstFrame) joining.delete(video);
  });
}

/** The videos in a layer that would leave the screen dark, where it shows another copy of them already. */
function unpaintedCopies(layer: Element | null): [HTMLVideoElement, Joining][] {
  return [...(layer?.querySelectorAll('video') ?? [])].filter(canBeSeen).flatMap((video) => {
    const copy = joining.get(video);
    return copy ? [[video, copy]] : [];
  });
}

export function firstFramesOfCopies(layer: Element | null): Promise<void>[] {
  return unpaintedCopies(layer).map(([, { firstFrame }]) => firstFrame);
}

/** Has each copy that has painted nothing yet show what the one before it does, until its first frame. */
export function coverUnpaintedCopies(layer: Element | null): void {
  for (const [video, copy] of unpaintedCopies(layer)) {
    if (copy.still) continue;

    // On a slow computer, the one before may be late itself, and have nothing to show either.
    const picture = joining.get(copy.lead)?.still ?? copy.lead;
    const [width, height] = isVideoElement(picture)
      ? [picture.videoWidth, picture.videoHeight]
      : [picture.width, picture.height];
    if (width === 0) continue;

    const still = video.ownerDocument.createElement('canvas');
    Object.assign(still, { width, height });
    still.style.cssText = video.style.cssText;
    still.getContext('2d')?.drawImage(picture, 0, 0);
    video.after(still);
    copy.still = still;
    void copy.firstFrame.then(() => still.remove());
  }
}
