import type { InputSource } from '@shared/autopilot/listening';
import { errorFields } from '@shared/utils/errorName';
import { withTimeout } from '@shared/utils/withTimeout';
import { confirmMicDisclosure } from '@/services/guides/askConsent';
import { useAccountStore } from '@/stores/account/accountStore';
import { useCompanionStore } from '@/stores/account/companionStore';
import { useAutopilotControlStore } from '@/stores/autopilot/autopilotControlStore';
import { useMicrophoneStore } from '@/stores/autopilot/microphoneStore';
import { notify } from '@/stores/notifications/notify';
import { createRendererLogger } from '@/utils/logger';
import { startListening, stopListening } from './microphoneControl';
import { startWithConsent } from './startWithConsent';

const PHONE_STOP_LIMIT_MS = 10_000;
const PHONE_NOTICE_ID = 'autopilot-phone-mic';
const PHONE_LOST_ID = 'autopilot-phone-lost';

const logger = createRendererLogger('InputSource');
const { getState: get, setState: set } = useAutopilotControlStore;

/** A phone is lost when it can't be reached, though nobody has chosen anything else. */
let phone: 'unwanted' | 'wanted' | 'lost' = 'unwanted';

/** Turns off whichever microphone is listened to. */
export function stopActiveSource(reason?: string): void {
  if (get().inputSource === 'mobile-mic') void endPhone();
  else stopListening(reason);
}

/** A phone turns its microphone off itself. One that has gone, or does not answer, is let go all the same. */
async function endPhone(): Promise<void> {
  phone = 'unwanted';
  const leaving = Promise.withResolvers<true>();
  const stopWatching = useAutopilotControlStore.subscribe(
    ({ inputSource }) => inputSource !== 'mobile-mic' && leaving.resolve(true),
  );
  window.inputSourceAPI.stopRemote().catch(() => {});

  const limitMs = useCompanionStore.getState().hasMobileMicPresence ? PHONE_STOP_LIMIT_MS : 0;
  const hasLeft = await withTimeout(leaving.promise, limitMs, { fallback: false });
  stopWatching();
  if (!hasLeft) await switchTo('off', true);
}

/** For the operator, who may change over at any moment. */
export function listenWithPhone(): void {
  void switchTo('mobile-mic');
}

export async function listenWithComputer(): Promise<void> {
  if (!(await confirmMicDisclosure())) return;
  // The phone may have left while the operator read that.
  if (get().inputSource === 'mobile-mic') await endPhone();
  await startWithConsent();
}

/** Goes by the main process, which decides on the source, and over to a phone that lends its microphone. */
export function followInputSource(): () => void {
  const subscriptions = [
    window.inputSourceAPI.subscribe(takeSource),
    window.inputSourceAPI.onPhoneLost(losePhone),
    useCompanionStore.subscribe(({ hasMobileMicPresence, devices }, before) => {
      // News of the seat come only while this computer is connected.
      const isBack = phone === 'lost' && devices !== before.devices;
      if (isBack && hasMobileMicPresence && useMicrophoneStore.getState().phase === 'off') return takePhone();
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

/** Each change is told twice: to every window, and in answer to whoever asked for it. */
function takeSource(inputSource: InputSource): void {
  const isNews = inputSource !== get().inputSource;
  set({ inputSource });
  notify.dismiss(PHONE_NOTICE_ID);
  if (inputSource !== 'off') notify.dismiss(PHONE_LOST_ID);
  if (inputSource === 'local-mic') phone = 'unwanted';

  // After the first "off", this computer's microphone may have been started.
  if (inputSource === 'mobile-mic' || (inputSource === 'off' && isNews)) stopListening('input-source-switch');
  get().setListening(inputSource === 'mobile-mic' || useMicrophoneStore.getState().phase === 'on');
}

function losePhone(): void {
  if (phone !== 'wanted') return;
  phone = 'lost';
  notify.warning("AutoPilot can't reach the phone", {
    id: PHONE_LOST_ID,
    description: 'It listens again once the connection is back.',
    critical: true,
    mustBeSeen: true,
  });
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
  phone = source === 'mobile-mic' ? 'wanted' : 'unwanted';
  try {
    const answer = await window.inputSourceAPI.set(source, force);
    if ('active' in answer) takeSource(answer.active);
  } catch (error) {
    logger.warn('The microphone could not be switched', errorFields(error));
  }
}
