/*
 * Reads and changes the microphone setup on behalf of a guided fix, as actions to be run through
 * the conversation's `act`. The choice of an input goes into the settings, and the measurement
 * takes the selected microphone from there, so choosing comes before listening. Both hold back
 * while AutoPilot listens. State is read from the stores at the moment of each call.
 */
import { type AudioDevice, DEFAULT_AUDIO_DEVICE_ID, listMicrophones } from '@/services/audio/audioDevices';
import { measurePeakLevel, microphoneErrorKind } from '@/services/audio/microphone';
import { useAutopilotControlStore } from '@/stores/autopilot/autopilotControlStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import type { FixAction } from './guidedFix';

export interface SoundInput {
  deviceId: string;
  name: string;
}

const isListening = () => useAutopilotControlStore.getState().isListening;
const settings = () => useUnifiedStore.getState().settings;

export const checkPermission: FixAction<[], PermissionState> = {
  id: 'sound.check-permission',
  async run() {
    // A browser may reject the query for this permission name. That counts as 'prompt', so the
    // operator is warned of a question that may come.
    const status = await navigator.permissions.query({ name: 'microphone' }).catch(() => null);
    return status?.state ?? 'prompt';
  },
};

/**
 * Browsers withhold device ids until the microphone is allowed, and an input without one cannot be
 * selected. The default is chosen with null instead of from the list.
 */
const isNamed = ({ deviceId }: AudioDevice) => deviceId !== '' && deviceId !== DEFAULT_AUDIO_DEVICE_ID;

export const listInputs: FixAction<[], SoundInput[]> = {
  id: 'sound.list-inputs',
  run: async () =>
    (await listMicrophones()).filter(isNamed).map(({ deviceId, label }) => ({ deviceId, name: label })),
};

/** Null stands for the system's default. Answers false while AutoPilot listens, whose sound it would change. */
export const chooseInput: FixAction<[deviceId: string | null], boolean> = {
  id: 'sound.choose-input',
  async run(deviceId) {
    if (isListening()) return false;
    settings().setSelectedMicId(deviceId);
    return true;
  },
};

type Heard = { peakLevel: number } | 'listening' | 'blocked' | 'missing' | 'busy';

/** The loudest that comes in within a few seconds, or why nothing can. */
export const listen: FixAction<[], Heard> = {
  id: 'sound.listen',
  async run() {
    if (isListening()) return 'listening';
    try {
      return await measurePeakLevel(settings().audio.selectedMicId);
    } catch (error) {
      // Known microphone troubles become ordinary answers that the fix can explain; anything else
      // is still thrown.
      const kind = microphoneErrorKind(error);
      if (kind) return kind;
      throw error;
    }
  },
};

export const openSoundSettings: FixAction = {
  id: 'sound.open-settings',
  run: async () => useUnifiedStore.getState().modals.openSettings('audio'),
};
