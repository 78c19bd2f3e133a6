/*
 * Joins the parts that run while the workspace is up: session status, input source, sign-in and
 * shutoffs, each with its own unsubscribe. A status from the session can turn the microphone off,
 * and a changed timeline order sends fresh context after a short pause. Teardown also stops the
 * microphone.
 */
import type { ListeningStatus } from '@shared/autopilot/listening';
import { useMicrophoneStore } from '@/stores/autopilot/microphoneStore';
import { notifyError } from '@/stores/notifications/notify';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { followInputSource } from './inputSource';
import { followSignIn, stopListening } from './microphoneControl';
import { describePipelineError } from './pipelineErrors';
import { sendAutopilotContext } from './sendAutopilotContext';
import { watchShutoffs } from './watchShutoffs';

const CONTEXT_DELAY_MS = 300;
const REPEATED_ERROR_MS = 3000;

/** Keeps the microphone in step with the session that hears it, for as long as the workspace is up. */
export function followListening(): (() => void) | undefined {
  if (!window.appAPI.cloudSettings?.relayUrl) return;
  let contextTimer: ReturnType<typeof setTimeout> | undefined;

  const subscriptions = [
    window.aiAPI.onLiveScriptureStatus(createStatusFollower()),
    followInputSource(),
    followSignIn(),
    watchShutoffs(),
    useUnifiedStore.subscribe(
      (state) => state.timeline.timelineOrder,
      () => {
        clearTimeout(contextTimer);
        // A drag that changes the order several times within 300 ms sends the context once, after
        // the last change.
        contextTimer = setTimeout(sendAutopilotContext, CONTEXT_DELAY_MS);
      },
    ),
  ];

  return () => {
    clearTimeout(contextTimer);
    for (const unsubscribe of subscriptions) unsubscribe();
    stopListening('component-unmount');
  };
}

function createStatusFollower() {
  // Minus infinity lets the first error through, even one with an empty message.
  let told = { message: '', at: Number.NEGATIVE_INFINITY };

  return (news: ListeningStatus) => {
    useMicrophoneStore.setState({ isReconnecting: news.status === 'reconnecting' });
    // An idle status during `starting` is passed over, since the session may not have begun yet.
    if (news.status === 'idle' && useMicrophoneStore.getState().phase === 'on') stopListening('session-over');
    if (news.status !== 'error') return;

    // Nobody hears the microphone any more, so it must not look as if somebody did.
    stopListening('session-failed');
    const { message = '' } = news;
    if (message === told.message && Date.now() - told.at < REPEATED_ERROR_MS) return;

    // The time moves on just when an error is shown. The same error at 0, 2000 and 4000 ms is told
    // at 0 and 4000.
    told = { message, at: Date.now() };
    const { title, description } = describePipelineError(message);
    notifyError(title, {
      description,
      mustBeSeen: true,
      code: 'LIVE_SCRIPTURE_PIPELINE_ERROR',
      source: 'followListening',
    });
  };
}
