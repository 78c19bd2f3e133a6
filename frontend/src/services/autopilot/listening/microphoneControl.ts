/*
 * Turns this computer's microphone on and off and keeps the stores in step with it. A start goes
 * through `starting` to `on`: it waits for a seat, claims the input source, sends the context,
 * opens the session and then the microphone. A stop may come during any of these waits, so the
 * start checks after them whether it has been overtaken. Failures are kept in the store for the
 * panel and also notified.
 */
import { errorFields, errorMessage } from '@shared/utils/errorName';
import { isSeated, whenSeated } from '@/services/account/whenSeated';
import { microphoneErrorText } from '@/services/audio/microphone';
import { useAccountStore } from '@/stores/account/accountStore';
import { useAutopilotControlStore } from '@/stores/autopilot/autopilotControlStore';
import { useMicrophoneStore } from '@/stores/autopilot/microphoneStore';
import { notify, notifyError } from '@/stores/notifications/notify';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { createRendererLogger } from '@/utils/logger';
import { captureSpeech } from './captureSpeech';
import { sendAutopilotContext } from './sendAutopilotContext';

const SIGN_IN_UNFINISHED =
  "This computer's sign-in didn't finish. Check the internet connection and try again.";

const logger = createRendererLogger('Microphone');
const { getState: get, setState: set } = useMicrophoneStore;

/** Rises with every start and stop, so that an overtaken start opens no microphone. */
let run = 0;
/**
 * Does nothing while no microphone is open, so a stop during `starting` can call it too.
 */
let stopCapture = () => {};

export async function startListening(): Promise<void> {
  if (get().phase !== 'off') return;
  run += 1;
  // If this start is run 5 and a stop makes it 6, the start sees 5 against 6 and gives up at its
  // next check.
  const ownRun = run;
  const isOvertaken = () => ownRun !== run;
  set({ phase: 'starting', isReconnecting: false, failure: null });

  try {
    // The relay listens for a seat, and in the first seconds after the start there may be none yet.
    const hasSeat = await whenSeated();
    if (isOvertaken()) return;
    if (!hasSeat) throw new Error(SIGN_IN_UNFINISHED);

    const source = await window.inputSourceAPI.set('local-mic');
    // The main process may keep the phone as the source. Going on would then have two microphones
    // listening.
    if ('active' in source && source.active === 'mobile-mic')
      throw new Error('A phone is still listening. Turn its microphone off first.');
    await sendAutopilotContext();
    if (isOvertaken()) return;
    await window.aiAPI.startListening();
    if (isOvertaken()) return;

    const { selectedMicId } = useUnifiedStore.getState().settings.audio;
    const capture = await captureSpeech(selectedMicId, {
      heard: (samples) => window.aiAPI.sendAudioChunk(samples),
      lost: loseMicrophone,
    });
    // The stop that overtook this start found no capture to end, so the start has to release the
    // microphone it has just opened.
    if (isOvertaken()) return capture.stop();

    stopCapture = capture.stop;
    set({ phase: 'on', analyser: capture.analyser });
    useAutopilotControlStore.getState().setListening(true);
    if (capture.usedDefaultInstead) tellDefaultUsed();
  } catch (error) {
    logger.error('The microphone could not be started', errorFields(error));
    // A newer start may be under way, and the stop below would end it. The error is logged but not
    // shown.
    if (isOvertaken()) return;

    // Also ends a session that was opened before the microphone failed. The failure is set
    // afterwards and stays until the next start clears it.
    stopListening('mic-open-failed');
    const microphoneReason = microphoneErrorText(error);
    const title = microphoneReason ? "The microphone didn't start" : "AutoPilot didn't start";
    // Without a microphone text the error's own message is shown, such as the one for an
    // unfinished sign-in.
    const reason = microphoneReason ?? errorMessage(error);
    set({ failure: { title, reason } });
    notifyError(title, reason);
  }
}

/** Works offline and at any moment. */
export function stopListening(reason?: string): void {
  // Makes repeated stops harmless: the second one tells the main process nothing.
  if (get().phase === 'off') return;
  run += 1;
  stopCapture();
  stopCapture = () => {};
  // The stores say off before the main process answers, so a slow or failed call can't leave the
  // microphone looking live.
  set({ phase: 'off', isReconnecting: false, analyser: null });
  useAutopilotControlStore.getState().setListening(false);

  window.aiAPI
    .stopListening(reason)
    .catch((error: unknown) => logger.error('Listening could not be stopped', errorFields(error)));
}

/** Takes back that the sign-in didn't finish, once it has. */
export function followSignIn(): () => void {
  return useAccountStore.subscribe(() => {
    // Compares the text itself, so a seat that arrives does not wipe out a failure of the
    // microphone.
    if (get().failure?.reason === SIGN_IN_UNFINISHED && isSeated()) set({ failure: null });
  });
}

function loseMicrophone(): void {
  stopListening('mic-lost');
  const title = 'The microphone was disconnected';
  const reason = 'Plug it in and start listening again.';
  // It stays beside the microphone's button, since nobody may look just then.
  set({ failure: { title, reason } });
  notifyError(title, { description: reason, mustBeSeen: true });
}

function tellDefaultUsed(): void {
  const { openSettings } = useUnifiedStore.getState().modals;

  notify.warning("Using the computer's default microphone", {
    id: 'autopilot-mic-default-fallback',
    description: "Your saved microphone isn't plugged in.",
    duration: 12_000,
    critical: true,
    action: { label: 'Open audio settings', onClick: () => openSettings('audio') },
  });
}
