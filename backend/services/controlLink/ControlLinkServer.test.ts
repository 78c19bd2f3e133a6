/*
 * Runs a real ControlLinkServer on a loopback port and talks to it through real WebSocket clients.
 * startLink() builds the server over an in-memory store and a toy vault, and plays the page's
 * part: commands are collected in an array, and a test answers them through the bridge. connect()
 * hands back a client that has already read its welcome, and pair() takes one on through the
 * handshake. A server is shut down when the test that started it finishes.
 */
import { on, once } from 'node:events';
import type { ControlLinkRequest } from '@shared/bridge/controlLink';
import type { ShellSecrets } from '@shell/system';
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { type ClientOptions, WebSocket } from 'ws';
import { ControlLinkServer } from './ControlLinkServer';
import { ControlLinkSettings } from './ControlLinkSettings';

const HELLO = { type: 'hello', client: { name: 'Deck', kind: 'other' } };
const READY = {
  v: 1,
  type: 'state',
  ready: true,
  live: null,
  sections: [],
  items: [],
  pendingItemNumber: null,
  screens: [],
  autopilot: 'idle',
};

/**
 * Reversing the bytes makes the sealed text differ from the key while staying easy to undo. No
 * storage backend is reported, which canStoreKeys() accepts even for the linux platform used
 * below.
 */
const VAULT: ShellSecrets = {
  isEncryptionAvailable: async () => true,
  encryptString: async (text) => Buffer.from(text).reverse(),
  decryptString: async (bytes) => bytes.reverse().toString(),
};

const command = (id: number, kind = 'clearAll') => ({ type: 'command', id, action: { kind } });

async function startLink({ vault = VAULT, ports = [0], devices = [] as unknown[] } = {}) {
  const store = new Map<string, unknown>([['controlLink', { enabled: true, devices }]]);
  const requests: ControlLinkRequest[] = [];
  const server = new ControlLinkServer({
    settings: new ControlLinkSettings(store, vault, 'linux'),
    appVersion: '1.0.0',
    sendCommand: (request) => requests.push(request) > 0,
    onStatus: () => {},
    ports,
  });
  onTestFinished(() => server.shutdown());

  await server.start();
  server.bridge.acceptState(READY);
  const { listening } = server.getStatus();
  const port = listening.state === 'listening' ? listening.port : 0;

  async function connect(options?: ClientOptions) {
    const socket = new WebSocket(`ws://127.0.0.1:${port}`, options);
    // Listening starts before the socket opens, so the welcome cannot slip by. The iterator also
    // rejects on the socket's error event, which is how a refused upgrade reaches a test as a 403
    // or 503.
    const messages = on(socket, 'message');
    const next = async () => JSON.parse(String((await messages.next()).value?.[0]));
    const send = (frame: object) => socket.send(JSON.stringify({ v: 1, ...frame }));

    await next();
    return { socket, next, send, closed: once(socket, 'close').then(([code]) => code) };
  }

  async function pair() {
    const client = await connect();
    // hello gets no reply of its own, so the next message is already the answer to the code.
    client.send(HELLO);
    client.send({ type: 'pair', code: server.startPairing().pairingCode });
    return { ...client, answer: await client.next() };
  }

  return { server, store, requests, port, connect, pair };
}

afterEach(() => vi.useRealTimers());

test('web pages, plain requests and a flood of strangers are turned away', async () => {
  const { port, connect } = await startLink();

  await expect(connect({ origin: 'https://example.com' })).rejects.toThrow('403');
  await expect(connect({ headers: { Host: `localhost:${port}` } })).rejects.toThrow('403');
  expect((await fetch(`http://127.0.0.1:${port}`)).status).toBe(426);

  // The refused upgrades above take up no place: four strangers fit, and the fifth meets the limit
  // per address.
  for (let stranger = 0; stranger < 4; stranger++) await connect();
  await expect(connect()).rejects.toThrow('503');
});

// 1009 comes from the WebSocket library's own size limit; the session itself has no close with
// that code.
test.each([
  ['a command', JSON.stringify({ v: 1, ...command(1) }), 1008],
  ['a code without a hello', '{"v":1,"type":"pair","code":"123456"}', 1008],
  ['another version', '{"v":2}', 1008],
  ['broken JSON', '{"v":', 1008],
  ['binary data', Buffer.from('{}'), 1003],
  ['an oversized frame', 'x'.repeat(5000), 1009],
])('%s from a stranger ends the connection and runs nothing', async (_name, message, code) => {
  const { requests, connect } = await startLink();
  const { socket, closed } = await connect();

  socket.send(message);
  expect(await closed).toBe(code);
  expect(requests).toEqual([]);
});

test('a paired client survives its own mistakes, and every command gets an answer', async () => {
  const { server, store, requests, pair } = await startLink();
  const { answer, socket, send, next } = await pair();
  expect(await next()).toEqual(READY);
  expect(JSON.stringify(store.get('controlLink'))).not.toContain(answer.token);

  // Neither of these two is answered, so the next message belongs to the unknown action.
  socket.send('nonsense');
  send(HELLO);
  send(command(0, 'teleport'));
  expect(await next()).toMatchObject({ id: 0, result: { kind: 'unknownAction' } });

  // Sixteen commands stay pending, so the first reply is the refusal of number 17.
  for (let id = 1; id <= 17; id++) send(command(id));
  expect(await next()).toMatchObject({ id: 17, result: { kind: 'notReady' } });

  // requests[0] holds command 1, since the unknown action never reached the page. A result of an
  // unknown kind leaves it pending, and command 2 overtakes it.
  server.bridge.acceptResult({ requestId: requests[0]?.requestId, result: { kind: 'nonsense' } });
  server.bridge.acceptResult({ requestId: requests[1]?.requestId, result: { kind: 'done' } });
  expect(await next()).toMatchObject({ id: 2, result: { kind: 'done' } });

  server.bridge.rendererGone();
  expect(await next()).toMatchObject({ type: 'state', ready: false });
  expect(await next()).toMatchObject({ id: 1, result: { kind: 'notReady' } });
});

test('a silent stranger, a silent page and a client that ignores pings all run out of time', async () => {
  // Only these timers are faked, and before the server exists, so its timers are fake while socket
  // traffic runs on as usual.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'] });
  const { server, connect, pair } = await startLink();
  const [stranger, client] = [await connect(), await pair()];
  const result = server.bridge.runCommand({ kind: 'clearAll' });

  vi.advanceTimersByTime(10_000);
  expect(await result).toEqual({ kind: 'notReady' });
  expect(await stranger.closed).toBe(1008);

  // Pings fall due at 30 and 60 seconds. The clock jumps over both in one synchronous step, so no
  // pong can be read in between and the second tick terminates the socket; 1006 means that no
  // close frame came.
  vi.advanceTimersByTime(50_000);
  expect(await client.closed).toBe(1006);
});

test('allowing the network keeps a client on this computer, and the state', async () => {
  const { server, pair } = await startLink();
  await pair();

  expect(await server.setNetworkAllowed(true)).toMatchObject({
    listening: { network: true },
    devices: [{ connected: true }],
  });
  expect(server.bridge.currentState().ready).toBe(true);
});

test('a full list of devices refuses a right code, and leaves it unspent', async () => {
  // The first entry has no clientId and is dropped on reading; of the other 12, ten are kept,
  // which fills the list.
  const device = { name: 'Deck', kind: 'other', pairedAt: 1, lastConnectedAt: null, sealedKey: '' };
  const devices = [device, ...Array.from({ length: 12 }, (_, id) => ({ ...device, clientId: `${id}` }))];
  const { server, pair } = await startLink({ devices });

  expect((await pair()).answer).toMatchObject({ reason: 'deviceLimit' });
  expect(server.getStatus()).toMatchObject({ pairingCode: expect.any(String), devices: { length: 10 } });
});

test('the link says why it cannot listen, and then offers no code', async () => {
  const { port } = await startLink();
  const crowded = await startLink({ ports: [port] });
  const weak = await startLink({ vault: { ...VAULT, getSelectedStorageBackend: () => 'basic_text' } });

  expect(crowded.server.startPairing()).toMatchObject({
    listening: { reason: 'portsInUse' },
    pairingCode: null,
  });
  expect(weak.server.getStatus().listening).toEqual({ state: 'failed', reason: 'other' });
});
