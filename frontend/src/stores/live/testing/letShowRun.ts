import { setShow } from '../showStore';

/** Begins a show, as the first slide on an open screen does, or ends it, as the minutes after the last one do. */
export function letShowRun(isRunning: boolean): void {
  setShow(isRunning ? { shownAt: Date.now(), screensClosedAt: null } : null);
}
