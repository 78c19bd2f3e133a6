/*
 * Lists microphones and speakers, fills in missing names and looks up a saved device in such a
 * list. `listMicrophones` opens the microphone only when a name is missing, because browsers
 * withhold labels until access is given. Both lists pass through `nameUnnamed`, while
 * `resolveSavedInput` works on a list its caller already has.
 */
import { errorName } from '@shared/utils/errorName';
import { createRendererLogger } from '@/utils/logger';

export const DEFAULT_AUDIO_DEVICE_ID = 'default';

export interface AudioDevice {
  deviceId: string;
  label: string;
}

type SavedInput = { kind: 'default' } | { kind: 'saved' | 'saved-missing'; deviceId: string };

const logger = createRendererLogger('audioDevices');

/**
 * Nothing saved counts as the default too. After a false answer the type guard leaves callers with
 * a plain string.
 */
export function isDefaultDeviceId(id: string | null | undefined): id is 'default' | '' | null | undefined {
  return !id || id === DEFAULT_AUDIO_DEVICE_ID;
}

/** The system calls its default device "Default - <the device's name>". */
export function cleanDeviceLabel(label: string | undefined): string | undefined {
  // "Default - USB Mic" becomes "USB Mic". A label that is missing, empty or nothing but the
  // prefix becomes undefined.
  return label?.replace(/^Default\s*-\s*/, '') || undefined;
}

/** Null while the system hides the devices' ids, since the saved one can then be neither found nor missed. */
export function resolveSavedInput(
  savedId: string | null,
  devices: readonly AudioDevice[],
): SavedInput | null {
  if (isDefaultDeviceId(savedId)) return { kind: 'default' };
  if (devices.some(({ deviceId }) => deviceId === '')) return null;

  const isListed = devices.some(({ deviceId }) => deviceId === savedId);
  return { kind: isListed ? 'saved' : 'saved-missing', deviceId: savedId };
}

async function listDevices(kind: MediaDeviceKind): Promise<AudioDevice[]> {
  return (await navigator.mediaDevices.enumerateDevices()).filter((device) => device.kind === kind);
}

/**
 * The count includes devices that have a name, so an unnamed one after a named one is "Microphone
 * 2". The default entry takes no number and keeps its label, even an empty one.
 */
function nameUnnamed(devices: AudioDevice[], noun: string): AudioDevice[] {
  let count = 0;

  return devices.map(({ deviceId, label }) => {
    if (deviceId === DEFAULT_AUDIO_DEVICE_ID) return { deviceId, label };
    count += 1;
    return { deviceId, label: label || `${noun} ${count}` };
  });
}

export function stopStream(stream: MediaStream): void {
  for (const track of stream.getTracks()) track.stop();
}

export async function requestMicrophoneAccess(): Promise<void> {
  // Opened only to bring up the permission prompt, and stopped at once so that the microphone does
  // not stay in use.
  stopStream(await navigator.mediaDevices.getUserMedia({ audio: true }));
}

/** Asks for access first when the system hides the microphones' names. */
export async function listMicrophones(): Promise<AudioDevice[]> {
  const inputs = await listDevices('audioinput');
  // `every` is also true of an empty list, so a computer without microphones is not asked for
  // access.
  if (inputs.every(({ label }) => label)) return nameUnnamed(inputs, 'Microphone');

  try {
    await requestMicrophoneAccess();
    logger.change('names-hidden', false, 'debug', 'Microphone names unlocked');
  } catch (error) {
    logger.change(
      'names-hidden',
      true,
      'warn',
      'Microphone access not allowed, names hidden',
      errorName(error),
    );
  }
  // Labels read before access was given stay empty, so the devices are listed anew. After a
  // refusal this yields the numbered names.
  return nameUnnamed(await listDevices('audioinput'), 'Microphone');
}

export async function listSpeakers(): Promise<AudioDevice[]> {
  return nameUnnamed(await listDevices('audiooutput'), 'Speaker');
}
