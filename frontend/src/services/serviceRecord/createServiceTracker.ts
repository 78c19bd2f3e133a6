import type { ServiceEndReason } from '@shared/serviceRecord/serviceRecord';
import { createRendererLogger } from '@/utils/logger';

/** Longer than most sermons, which can pass without a new slide. */
export const SERVICE_QUIET_END_MS = 45 * 60_000;
/** Until then speech is a sermon. After it, a microphone was left on among people who talk. */
const SPEECH_CARRIES_MS = 2 * 60 * 60_000;
/** Anything shorter was a rehearsal or a test. */
export const SERVICE_MIN_ACTIVE_MS = 20 * 60_000;

interface OpenService {
  startedAt: number;
  lastActivityAt: number;
  /** When a slide was last shown, or the microphone switched. */
  lastOperatedAt: number;
  /** Whether the microphone is on. */
  listening: boolean;
  /** The church that holds it, or null as long as nobody has signed in. */
  teamId: string | null;
}

export interface FinishedService {
  startedAt: number;
  endedAt: number;
  endReason: ServiceEndReason;
  countsAsService: boolean;
}

interface ServiceClock {
  now(): number;
  /** Gives the function that disarms the timer. */
  setTimer(callback: () => void, delayMs: number): () => void;
}

type ServiceEvent =
  | { kind: 'tick' | 'app-quit' | 'speech-heard'; at: number }
  | { kind: 'slide-presented'; at: number; teamId: string | null }
  | { kind: 'listening-changed'; at: number; teamId: string | null; listening: boolean };

const wallClock: ServiceClock = {
  now: Date.now,
  setTimer(callback, delayMs) {
    const timer = setTimeout(callback, delayMs);
    return () => clearTimeout(timer);
  },
};

const logger = createRendererLogger('ServiceTracker');

const quietDeadlineOf = (service: OpenService) => service.lastActivityAt + SERVICE_QUIET_END_MS;

/**
 * Decides when a service begins and ends, from the slides that air and what the microphone hears. It keeps nothing on
 * disk.
 */
export function createServiceTracker(clock: ServiceClock = wallClock) {
  const endedListeners = new Set<(service: FinishedService) => void>();
  const startedListeners = new Set<() => void>();
  let open: OpenService | null = null;
  let isListening = false;
  let lastSlideId: string | undefined;
  let disarm = () => {};

  function handle(event: ServiceEvent): void {
    const startedBefore = open?.startedAt;
    const isOver = open && (event.at >= quietDeadlineOf(open) || isOfOtherChurch(event, open));
    const expired = open && isOver ? finish(open, 'quiet', event.at) : null;
    if (expired) open = null;

    const quit = open && event.kind === 'app-quit' ? finish(open, 'app-quit', event.at) : null;
    open = quit ? null : openAfter(event);

    disarm();
    disarm = open
      ? clock.setTimer(
          () => handle({ kind: 'tick', at: clock.now() }),
          Math.max(0, quietDeadlineOf(open) - clock.now()),
        )
      : () => {};

    const finished = expired ?? quit;
    if (finished) tell(endedListeners, (listener) => listener(finished), 'A service-ended listener threw');
    if (open && open.startedAt !== startedBefore) {
      tell(startedListeners, (listener) => listener(), 'A service-started listener threw');
    }
  }

  function openAfter(event: ServiceEvent): OpenService | null {
    const { at } = event;
    if (event.kind === 'speech-heard') {
      const isSermon = open && at - open.lastOperatedAt <= SPEECH_CARRIES_MS;
      return open && isSermon ? { ...open, lastActivityAt: at } : open;
    }
    if (event.kind === 'listening-changed') {
      const isRepeated = open?.listening === event.listening;
      isListening = event.listening;
      if (isRepeated || (!open && !isListening)) return open;
    } else if (event.kind !== 'slide-presented') return open;

    return {
      startedAt: open?.startedAt ?? at,
      lastActivityAt: at,
      lastOperatedAt: at,
      listening: isListening,
      teamId: open?.teamId ?? event.teamId,
    };
  }

  const getOpenService = () => (open && clock.now() < quietDeadlineOf(open) ? open : null);

  return {
    getOpenService,

    /** The live slide again, or one that came by itself, is no sign that the service goes on. */
    slidePresented(slideId: string, teamId: string | null, isByItself = false): void {
      const isRepeated = slideId === lastSlideId && getOpenService() !== null;
      lastSlideId = slideId;
      if (isByItself || isRepeated) return;

      handle({ kind: 'slide-presented', at: clock.now(), teamId });
    },

    listeningChanged: (listening: boolean, teamId: string | null) =>
      handle({ kind: 'listening-changed', at: clock.now(), teamId, listening }),
    /** Keeps a service going, and never begins one. */
    speechHeard: () => handle({ kind: 'speech-heard', at: clock.now() }),
    appQuit: () => handle({ kind: 'app-quit', at: clock.now() }),
    subscribeServiceEnded: (listener: (service: FinishedService) => void) =>
      subscribe(endedListeners, listener),
    subscribeServiceStarted: (listener: () => void) => subscribe(startedListeners, listener),
  };
}

export type ServiceTracker = ReturnType<typeof createServiceTracker>;

/**
 * Two churches that share a computer hold two services, however soon the second one begins. Without an account, a service
 * goes on as whoever's it is.
 */
function isOfOtherChurch(event: ServiceEvent, { teamId }: OpenService): boolean {
  const isHolding =
    event.kind === 'slide-presented' || (event.kind === 'listening-changed' && event.listening);
  return isHolding && event.teamId !== null && teamId !== null && event.teamId !== teamId;
}

/** The silence at the end is not part of the service. Quitting also switches the microphone off, which is activity. */
function finish(service: OpenService, endReason: ServiceEndReason, at: number): FinishedService {
  const { startedAt, lastActivityAt, listening } = service;
  const endedAt = endReason === 'app-quit' && listening ? at : lastActivityAt;
  return { startedAt, endedAt, endReason, countsAsService: endedAt - startedAt >= SERVICE_MIN_ACTIVE_MS };
}

function subscribe<Listener>(listeners: Set<Listener>, listener: Listener): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

function tell<Listener>(listeners: Set<Listener>, call: (listener: Listener) => void, failure: string): void {
  for (const listener of [...listeners]) {
    try {
      call(listener);
    } catch (error) {
      logger.error(failure, error);
    }
  }
}
