import { MIC_STREAM_PATH } from '@cloud/autopilot/protocol';
import type { DevCloud } from '@devcloud/DevCloud';
import type { Fault } from '@devcloud/frame/Faults';

const METHODS = ['GET', 'HEAD', 'POST', 'PUT', 'PATCH', 'DELETE'] as const;
const CHANGE_MS = 200;
const JUNK = '{"type":"verse_detected","items":[{"id":7}],"seatRevision":"soon"';

const WEATHER: readonly Fault[] = [
  { instead: { status: 500, json: { error: 'A gale' } } },
  { instead: { status: 401, json: {} } },
  { instead: { status: 429, json: {} } },
  { instead: { json: { items: null, revision: -1 } } },
  { instead: { bytes: '<html>The network of the café asks you to sign in</html>' } },
  { instead: 'silence' },
  { instead: 'hang-up' },
  { instead: 'hang-up', tookEffect: true },
  { delayMs: 5000 },
];

const anyOf = <Item>(items: readonly Item[]): Item | undefined =>
  items[Math.floor(Math.random() * items.length)];

/**
 * Has every route under these paths fail, stall or answer junk, and the relay's open connections break. Answers what
 * ends it.
 */
export function startStorm(cloud: DevCloud, paths: readonly `/${string}`[] = ['/{rest+}']): () => void {
  const timer = setInterval(() => {
    cloud.faults.clear();
    for (const path of paths) {
      for (const method of METHODS) cloud.faults.add(`${method} ${path}`, anyOf(WEATHER) ?? {});
    }
    // Half of the time the relay can be reached, or nothing would ever listen.
    if (Math.random() < 0.5) cloud.faults.add(`GET ${MIC_STREAM_PATH}`, {});

    const relay = cloud.services.listening.streams.at(-1)?.computer;
    if (!relay?.isOpen) return;
    relay.socket.send(JUNK);
    if (Math.random() < 0.02) relay.socket.terminate();
  }, CHANGE_MS);

  return () => {
    clearInterval(timer);
    cloud.faults.clear();
  };
}
