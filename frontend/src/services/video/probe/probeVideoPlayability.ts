import { extOf, VIDEO_EXTENSIONS } from '@shared/media/extensions';
import { mediaUrlOf } from '@/utils/playback/mediaPaths';
import { waitForEvent } from '@/utils/playback/waitForEvent';
import { withHiddenVideo } from '../hiddenVideo';

const FIRST_FRAME_TIMEOUT_MS = 10_000;

function playerRefuses(relPath: string): Promise<boolean> {
  return withHiddenVideo(mediaUrlOf(relPath), 'auto', async (video) => {
    const outcome = await waitForEvent(video, ['loadeddata', 'error'], FIRST_FRAME_TIMEOUT_MS);

    // The player takes a file whose picture it cannot decode, as long as it can play the sound.
    return outcome === 'error' || (outcome === 'loadeddata' && video.videoWidth === 0);
  });
}

async function isIncomplete(relPath: string): Promise<boolean> {
  const { isCutShort, withVideoTrack } = await import('./inspectVideo');

  return withVideoTrack(relPath, (track) => isCutShort(track, relPath)).catch(() => false);
}

/** Whether a library file is a video that would fail on an output. A refusal deletes it, so doubt is no refusal. */
export async function probeVideoPlayability(relPath: string): Promise<{ refused: boolean }> {
  if (!VIDEO_EXTENSIONS.includes(extOf(relPath))) return { refused: false };

  return { refused: (await playerRefuses(relPath)) || (await isIncomplete(relPath)) };
}
