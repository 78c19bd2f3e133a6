/*
 * Ties one song follower session to the AI bridge, the microphone and the timeline. Subscriptions
 * hand the session its commands, states, plans and the operator's own picks, and the session calls
 * back through `present` to change the slide. It starts and stops as `isListening` flips. Nothing
 * is set up without a relay address; otherwise the returned function ends all subscriptions and
 * the session.
 */
import type { SeatHashKey } from '@cloud/seats';
import { ensureSeatHashKey } from '@/services/account/seat/seatApi';
import { endFollowing } from '@/services/autopilot/endFollowing';
import { presentTimelineSlide } from '@/services/live/autoPresent';
import { useAccountStore } from '@/stores/account/accountStore';
import { useAutopilotControlStore } from '@/stores/autopilot/autopilotControlStore';
import { useMicrophoneStore } from '@/stores/autopilot/microphoneStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { buildFollowerPlan } from '@/utils/autopilot/follower/followerPlan';
import { SongFollowerSession } from './SongFollowerSession';

/** An edit of the service comes as several changes. */
const EDIT_DELAY_MS = 300;

/** Moves the lyrics on as they are sung, while AutoPilot listens. */
export function followSongs(): (() => void) | undefined {
  if (!window.appAPI.cloudSettings?.relayUrl) return;
  let editTimer: ReturnType<typeof setTimeout> | undefined;

  const session = new SongFollowerSession({
    present: (key) => void presentTimelineSlide(key, { confidence: 1, source: 'lyric-follower' }),
    getSeatHashKey,
  });
  // Reads the timeline when called, so a start or a delayed edit plans from the order as it is
  // then.
  const planNow = () => buildFollowerPlan(useUnifiedStore.getState().timeline);
  const { setFollowerManualHold } = useAutopilotControlStore.getState();

  // Clears the waiting edit too, or its timer would hand a plan to a session that has already
  // stopped.
  function stop(): void {
    clearTimeout(editTimer);
    session.stop();
    setFollowerManualHold(false);
  }

  const subscriptions = [
    window.aiAPI.onFollowerContextNeeded(() => session.onContextNeeded()),
    window.aiAPI.onFollowerCommand((command) => session.onCommand(command)),
    window.aiAPI.onFollowerState((state) => {
      session.onState(state);
      setFollowerManualHold(session.manualHold);
    }),
    useAutopilotControlStore.subscribe(({ isListening }, before) => {
      // This store also changes for other reasons, such as a new input source, and those must not
      // start the session anew.
      if (isListening === before.isListening) return;
      if (isListening) return session.start(planNow());
      stop();
      endFollowing();
    }),
    useMicrophoneStore.subscribe(({ isReconnecting }, before) => {
      // Lets through just the step from connected to reconnecting, so one outage ends the
      // following once.
      if (!isReconnecting || before.isReconnecting) return;
      endFollowing();
      session.noteStates();
    }),
    useUnifiedStore.subscribe(
      (state) => state.timeline,
      () => {
        if (!useAutopilotControlStore.getState().isListening) return;
        clearTimeout(editTimer);
        // Each edit starts the wait again: edits at 0, 100 and 200 ms give one plan, at 500 ms.
        editTimer = setTimeout(() => session.setPlan(planNow()), EDIT_DELAY_MS);
      },
    ),
    useUnifiedStore.subscribe(
      (state) => state.live.picked,
      (picked) => picked && session.recordManualNavigation(picked.slide),
    ),
  ];

  return () => {
    for (const unsubscribe of subscriptions) unsubscribe();
    stop();
  };
}

async function getSeatHashKey(): Promise<SeatHashKey | null> {
  const { selectedSeat } = useAccountStore.getState();
  const isPhone = useAutopilotControlStore.getState().inputSource === 'mobile-mic';
  // Without a phone as the source, or without a seat, the session gets null and no key is asked
  // for.
  return isPhone && selectedSeat ? ensureSeatHashKey(selectedSeat.id) : null;
}
