import type { ServerFrames } from '@cloud/autopilot/serverFrames';
import { isScriptureKind } from '@shared/timeline/slideKinds';
import { useAutopilotControlStore } from '@/stores/autopilot/autopilotControlStore';
import { notify } from '@/stores/notifications/notify';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { createRendererLogger } from '@/utils/logger';
import { emitTelemetry } from '@/utils/telemetry/emitTelemetry';
import { stopActiveSource } from './inputSource';

const LISTENING_LIMIT_MS = 2 * 60 * 60_000;
const PROMPT_ID = 'autopilot-still-in-use';

const logger = createRendererLogger('ListeningShutoffs');

/** Turns off a microphone that was forgotten: after two hours, or when nobody answers the relay's question. */
export function watchShutoffs(): () => void {
  const stopLimit = limitListening();
  const { aiAPI } = window;
  let stopWatchingVerses = () => {};
  let isReported = false;

  function reportShutoff(trigger: 'turn-off' | 'countdown' | 'cloud'): void {
    stopWatchingVerses();
    if (!isReported) emit('autopilot.inactivity_shutoff', { trigger });
    isReported = true;
  }

  function askIfInUse({ promptId, graceMs }: ServerFrames['confirm_alive']): void {
    const keepGoing = () => {
      stopWatchingVerses();
      emit('autopilot.alive_ack');
      window.inputSourceAPI.sessionAliveAck(promptId).catch(() => {});
    };
    const turnOff = (trigger: 'turn-off' | 'countdown', reason: string) => {
      reportShutoff(trigger);
      stopActiveSource(reason);
      notify.dismiss(PROMPT_ID);
    };

    logger.info('The relay asks whether AutoPilot is in use', { graceMs });
    isReported = false;
    stopWatchingVerses();
    stopWatchingVerses = useUnifiedStore.subscribe(
      (state) => state.live.current,
      (slide) => {
        if (!slide || !isScriptureKind(slide.kind)) return;
        keepGoing();
        notify.dismiss(PROMPT_ID);
      },
    );
    emit('autopilot.alive_prompt_shown');
    notify.warning('Still using Autopilot?', {
      id: PROMPT_ID,
      description: 'Autopilot turns itself off to save power. Keep it running?',
      sticky: true,
      critical: true,
      actions: [
        { label: 'Keep going', onClick: keepGoing },
        { label: 'Turn off', onClick: () => turnOff('turn-off', 'inactivity-turn-off') },
      ],
      countdown: {
        endsAt: Date.now() + graceMs,
        onExpire: () => turnOff('countdown', 'inactivity-timeout'),
      },
    });
  }

  const endPrompt = () => {
    stopWatchingVerses();
    notify.dismiss(PROMPT_ID);
  };
  const subscriptions = [
    // A question goes with the session that it was about. Its countdown must not turn off the next one.
    useAutopilotControlStore.subscribe(
      ({ isListening }, before) => before.isListening && !isListening && endPrompt(),
    ),
    aiAPI.onConfirmAlive(askIfInUse),
    aiAPI.onSessionShutoff(({ reason }) => {
      logger.info('The relay ended the session', { reason });
      reportShutoff('cloud');
      stopActiveSource('inactivity-shutoff');
      endPrompt();
      notify.warning('Autopilot turned off', {
        id: 'autopilot-inactivity-notice',
        description: 'No verses for a while, so it paused to save power. Click the mic to start again.',
        critical: true,
        mustBeSeen: true,
      });
    }),
  ];

  return () => {
    stopLimit();
    endPrompt();
    for (const unsubscribe of subscriptions) unsubscribe();
  };
}

function limitListening(): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;

  const unsubscribe = useAutopilotControlStore.subscribe(({ isListening }, before) => {
    if (isListening === before.isListening) return;
    clearTimeout(timer);
    if (!isListening) return;

    timer = setTimeout(() => {
      stopActiveSource('auto-shutoff-2h');
      notify.warning('AutoPilot paused after 2 hours', {
        description: 'Click the mic to start again.',
        critical: true,
        mustBeSeen: true,
      });
    }, LISTENING_LIMIT_MS);
  });

  return () => {
    clearTimeout(timer);
    unsubscribe();
  };
}

function emit(kind: string, props: object = {}): void {
  const source = useAutopilotControlStore.getState().inputSource === 'mobile-mic' ? 'remote' : 'local';
  emitTelemetry({ kind, v: 1, props: { source, ...props } });
}
