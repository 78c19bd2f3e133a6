/*
 * Moves all given media elements to a speaker and remembers the choice in localStorage. The stored
 * id steers the routing: `applySavedAudioOutput` is given only the element, so the id has to be
 * saved before each call. When an element refuses, `routeOrRollBack` restores the old id and then
 * brings back those that had moved.
 */
import {
  AUDIO_OUTPUT_STORAGE_KEY,
  applySavedAudioOutput,
  resetAudioOutput,
} from '@/services/playback/audioOutput';
import { trustSpeaker } from '@/services/playback/soundRouting';
import { createRendererLogger } from '@/utils/logger';

const ROUTING_ERRORS = {
  unsupported:
    "This computer can't send video sound to another speaker. Change the speaker in your computer's sound settings instead.",
  rejected: "Couldn't switch to that speaker. Check that it is plugged in, then try again.",
};
const ROLLBACK_ERROR =
  'Something went wrong switching speakers. Choose your speaker again to make sure sound goes to the right place.';

const logger = createRendererLogger('AudioSettings');

export function savedSpeakerId(): string | null {
  return localStorage.getItem(AUDIO_OUTPUT_STORAGE_KEY);
}

/** Moves every element to the speaker or, when one will not go, none. Answers what to tell the operator then. */
export async function switchSpeaker(
  deviceId: string,
  elements: readonly HTMLMediaElement[],
): Promise<string | null> {
  // Read before the new id overwrites it, since both ways back need it.
  const previousId = savedSpeakerId();

  try {
    saveSpeakerId(deviceId);
    return await routeOrRollBack(elements, previousId);
  } catch (error) {
    logger.error('Failed to update audio output device', error);
    // Reached when something throws instead of reporting a failed result, such as localStorage
    // when it is full.
    saveSpeakerId(previousId);
    return ROUTING_ERRORS.rejected;
  }
}

function saveSpeakerId(deviceId: string | null): void {
  // localStorage would keep null as the text "null", so no choice is stored as no key.
  if (deviceId) localStorage.setItem(AUDIO_OUTPUT_STORAGE_KEY, deviceId);
  else localStorage.removeItem(AUDIO_OUTPUT_STORAGE_KEY);
}

async function routeOrRollBack(elements: readonly HTMLMediaElement[], previousId: string | null) {
  // Each element reports its own result, in the order of `elements`, which later shows who has to
  // go back.
  const results = await Promise.all(elements.map((element) => applySavedAudioOutput(element)));
  const failure = results.find((result) => !result.success);
  if (!failure) {
    trustSpeaker();
    return null;
  }

  logger.warn('Audio output routing failed', failure.reason);
  saveSpeakerId(previousId);

  const switched = elements.filter((_, index) => results[index]?.success);
  // If the second of two videos refused, only the first is handled here. Without an earlier choice
  // there is no id to apply, so it is reset.
  const rollback = await Promise.all(
    switched.map((element) => (previousId ? applySavedAudioOutput : resetAudioOutput)(element)),
  );
  if (rollback.every((result) => result.success)) return ROUTING_ERRORS[failure.reason];

  logger.error('Audio output rollback failed after a partial routing failure');
  return ROLLBACK_ERROR;
}
