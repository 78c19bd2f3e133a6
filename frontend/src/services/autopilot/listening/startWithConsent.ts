import { confirmMicDisclosure, offerRecordingConsent } from '@/services/guides/askConsent';
import { useMicrophoneStore } from '@/stores/autopilot/microphoneStore';
import { startListening } from './microphoneControl';

/** Turns this computer's microphone on once the operator knows what that means. */
export async function startWithConsent(): Promise<void> {
  if (!(await confirmMicDisclosure())) return;
  await startListening();
  if (useMicrophoneStore.getState().phase === 'on') offerRecordingConsent();
}
