/**
 * Points a media element at an output device whose id is kept in local storage, and answers
 * failures as values, so callers need no try block of their own.
 */
export const AUDIO_OUTPUT_STORAGE_KEY = 'kesrin-audio-output-device';

export type AudioRouting = { success: true } | { success: false; reason: 'unsupported' | 'rejected' };

async function routeTo(element: HTMLMediaElement, deviceId: string): Promise<AudioRouting> {
  // Not every browser has `setSinkId`.
  if (!element.setSinkId) return { success: false, reason: 'unsupported' };

  try {
    await element.setSinkId(deviceId);
    return { success: true };
  } catch {
    // The promise rejects when, for instance, the device is gone or not permitted.
    return { success: false, reason: 'rejected' };
  }
}

/** Sends an element's sound to the speaker chosen in the settings, if one was chosen. */
export async function applySavedAudioOutput(element: HTMLMediaElement): Promise<AudioRouting> {
  const deviceId = localStorage.getItem(AUDIO_OUTPUT_STORAGE_KEY);
  // Without a saved id the element is left as it is, which counts as success.
  return deviceId ? routeTo(element, deviceId) : { success: true };
}

export function resetAudioOutput(element: HTMLMediaElement): Promise<AudioRouting> {
  return routeTo(element, '');
}
