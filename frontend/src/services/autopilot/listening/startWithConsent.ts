import { isSignedIn } from '@/services/account/whenSeated';
import { confirmMicDisclosure, offerRecordingConsent } from '@/services/guides/askConsent';
import { useMicrophoneStore } from '@/stores/autopilot/microphoneStore';
import { notifyWarning } from '@/stores/notifications/notify';
import { startListening } from './microphoneControl';

/** Turns this computer's microphone on once the operator knows what that means. */
export async function startWithConsent(): Promise<void> {
  if (!isSignedIn()) {
    notifyWarning('Sign in to use AutoPilot', 'It listens for a church that has an account.');
    return;
  }
  if (!(await confirmMicDisclosure())) return;
  await startListening();
  if (useMicrophoneStore.getState().phase === 'on') offerRecordingConsent();
}
