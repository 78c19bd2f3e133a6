// The workspace's page draws every output window, so when it dies the projectors go dark with it, while a
// fault of the main process leaves them showing their last frame. Every rule here follows from that.

export const HANG_GRACE_MS = 30_000;
export const RELAUNCH_FLAG = '--after-fatal-error';

const MAX_RELOADS = 3;
const RELOAD_WINDOW_MS = 60_000;
const MAX_HANG_RESTARTS = 1;
const HANG_RESTART_WINDOW_MS = 30 * 60_000;
const RELAUNCH_LOOP_GUARD_MS = 120_000;

interface ReloadFacts {
  isQuitting: boolean;
  /** When the page was reloaded automatically, after a death or a hang. */
  recentReloads: readonly number[];
  now: number;
}

interface HangFacts extends ReloadFacts {
  reloadInFlight: boolean;
  recentHangRestarts: readonly number[];
}

interface FatalErrorFacts {
  relaunchInProgress: boolean;
  isPresenting: boolean;
  launchedAfterFatalError: boolean;
  uptimeMs: number;
  hasMainWindow: boolean;
}

export function pruneReloads(times: readonly number[], now: number, windowMs = RELOAD_WINDOW_MS): number[] {
  return times.filter((time) => now - time < windowMs);
}

/** An ordinary window close reports "clean-exit" too; every other reason, known or not, is a death. */
export function isRecoverableCrash(reason: string): boolean {
  return reason !== 'clean-exit';
}

export function decideRendererGone(facts: ReloadFacts & { reason: string }): 'ignore' | 'reload' | 'give-up' {
  if (!isRecoverableCrash(facts.reason) || facts.isQuitting) return 'ignore';
  return shouldAutoReload(facts) ? 'reload' : 'give-up';
}

/** Every doubtful case waits: a hung page still shows its last frame, and a forced reload blanks it. */
export function decideHangRecovery(facts: HangFacts): 'wait' | 'force-reload' {
  if (facts.isQuitting || facts.reloadInFlight) return 'wait';

  const restarts = pruneReloads(facts.recentHangRestarts, facts.now, HANG_RESTART_WINDOW_MS);
  return restarts.length < MAX_HANG_RESTARTS && shouldAutoReload(facts) ? 'force-reload' : 'wait';
}

export function decideFatalErrorAction(facts: FatalErrorFacts) {
  if (facts.relaunchInProgress) return 'already-relaunching';
  if (facts.isPresenting) return 'stay-presenting';

  if (facts.launchedAfterFatalError && facts.uptimeMs < RELAUNCH_LOOP_GUARD_MS) {
    return facts.hasMainWindow ? 'stay-relaunch-loop' : 'exit-relaunch-loop';
  }
  return 'relaunch';
}

function shouldAutoReload({ recentReloads, now }: ReloadFacts): boolean {
  return pruneReloads(recentReloads, now).length < MAX_RELOADS;
}
