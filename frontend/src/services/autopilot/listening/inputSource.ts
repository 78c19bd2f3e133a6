import type { InputSource } from '@shared/autopilot/listening';
import { errorFields } from '@shared/utils/errorName';
import { confirmMicDisclosure } from '@/services/guides/askConsent';
import { useAccountStore } from '@/stores/account/accountStore';
import { useCompanionStore } from '@/stores/account/companionStore';
import { useAutopilotControlStore } from '@/stores/autopilot/autopilotControlStore';
import { useMicrophoneStore } from '@/stores/autopilot/microphoneStore';
import { notify, notifyWarning } from '@/stores/notifications/notify';
import { createRendererLogger } from '@/utils/logger';
import { startListening, stopListening } from './microphoneControl';
import { startWithConsent } from './startWithConsent';

const PHONE_STOP_LIMIT_MS = 10_000;
const PHONE_NOTICE_ID = 'autopilot-phone-mic';

const logger = createRendererLogger('InputSource');
const { getState: get, setState: set } = useAutopilotControlStore;

/** Turns off whichever microphone is listened to. */
export function stopActiveSource(reason?: string): void {
  if (get().inputSource === 'mobile-mic') stopRemoteMic();
  else stopListening(reason);
}

/** Asks the phone to turn its microphone off. It says so itself once it has. */
function stopRemoteMic(): void {
  window.inputSourceAPI.stopRemote().catch(() => {});
}

/** For the operator, who may change over at any moment. */
export function listenWithPhone(): void {
  void switchTo('mobile-mic');
}

/** A phone goes on listening until it has turned its microphone off, so this computer's waits for that. */
export async function listenWithComputer(): Promise<void> {
  if (!(await confirmMicDisclosure())) return;
  // It may have done so while the operator read that.
  if (get().inputSource !== 'mobile-mic') return startWithConsent();

  const stopWaiting = useAutopilotControlStore.subscribe(({ inputSource }) => {
    if (inputSource === 'mobile-mic') return;
    endWait();
    void startWithConsent();
  });
  const limit = setTimeout(() => {
    endWait();
    notifyWarning('The phone is still listening', 'Turn its microphone off there, then try again.');
  }, PHONE_STOP_LIMIT_MS);
  function endWait(): void {
    clearTimeout(limit);
    stopWaiting();
  }
  stopRemoteMic();
}

/** Goes by the main process, which decides on the source, and over to a phone that lends its microphone. */
export function followInputSource(): () => void {
  const subscriptions = [
    window.inputSourceAPI.subscribe(takeSource),
    useCompanionStore.subscribe(({ hasMobileMicPresence, devices }, before) => {
      if (hasMobileMicPresence === before.hasMobileMicPresence) return;
      if (hasMobileMicPresence) return takePhone();

      const isPhoneHere = devices.some(({ deviceType }) => deviceType === 'mobile');
      if (isPhoneHere && get().inputSource === 'mobile-mic') void switchTo('off', true);
    }),
    useAccountStore.subscribe(({ selectedSeat, currentTeam }, before) => {
      if (!before.selectedSeat || selectedSeat?.id === before.selectedSeat.id) return;
      leaveSeat(selectedSeat !== null && currentTeam?.id === before.currentTeam?.id);
    }),
  ];
  if (useCompanionStore.getState().hasMobileMicPresence) takePhone();

  return () => {
    for (const unsubscribe of subscriptions) unsubscribe();
  };
}

/** Whoever is listened to is heard for one seat. At another of the same church, this computer's microphone goes on. */
function leaveSeat(isSameChurch: boolean): void {
  const wasOn = useMicrophoneStore.getState().phase !== 'off';
  if (get().inputSource === 'mobile-mic') void switchTo('off', true);
  stopListening('seat-left');
  if (isSameChurch && wasOn) void startListening();
}

function takeSource(inputSource: InputSource): void {
  set({ inputSource });
  notify.dismiss(PHONE_NOTICE_ID);
  if (inputSource !== 'local-mic') stopListening('input-source-switch');
  get().setListening(inputSource === 'mobile-mic' || useMicrophoneStore.getState().phase === 'on');
}

function takePhone(): void {
  if (useMicrophoneStore.getState().phase === 'off') {
    void switchTo('mobile-mic');
    return;
  }
  notify.info('Phone mic detected', {
    id: PHONE_NOTICE_ID,
    description: 'Your computer mic stays live. Switch sources from the mic menu when you’re ready.',
    critical: true,
    duration: 12_000,
    action: { label: 'Use the phone', onClick: listenWithPhone },
  });
}

async function switchTo(source: InputSource, force?: true): Promise<void> {
  try {
    const answer = await window.inputSourceAPI.set(source, force);
    if ('active' in answer) takeSource(answer.active);
  } catch (error) {
    logger.warn('The microphone could not be switched', errorFields(error));
  }
}
