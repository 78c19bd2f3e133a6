import type { Emitter } from '../../common/Emitter';
import type { WebContentsEvents } from '../../windows';
import type { Session } from '../browser/DevToolsConnection';

const PINGS_PER_DELAY = 3;

/** Reports a page that leaves a trivial question unanswered for `hangDelayMs`, and its answer when it comes. */
export function watchResponsiveness(
  session: Session,
  events: Emitter<WebContentsEvents>,
  hangDelayMs: number,
): void {
  const intervalMs = hangDelayMs / PINGS_PER_DELAY;
  let ping: { missedBeats: number; isReported: boolean } | null = null;
  let isAlive = true;

  function ask(): void {
    const asked = { missedBeats: 0, isReported: false };
    const settle = () => {
      if (ping !== asked) return;
      ping = null;
      if (asked.isReported) events.emit('responsive');
    };

    ping = asked;
    session.send('Runtime.evaluate', { expression: '0' }).then(settle, settle);
  }

  // Beats are counted, not time: sleep, or a busy main process, must not look like a hung page.
  const timer = setInterval(() => {
    if (!isAlive) return;
    if (!ping) return ask();

    ping.missedBeats += 1;
    if (ping.isReported || ping.missedBeats < PINGS_PER_DELAY) return;
    ping.isReported = true;
    events.emit('unresponsive');
  }, intervalMs);

  events.on('render-process-gone', () => {
    isAlive = false;
    ping = null;
  });
  events.on('did-navigate', () => {
    isAlive = true;
  });
  events.once('destroyed', () => {
    clearInterval(timer);
    ping = null;
  });
}
