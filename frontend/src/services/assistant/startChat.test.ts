/*
 * Runs a whole chat through `startChat` on a stubbed cloud, network and app bridge, then looks at
 * the store, the posted texts and localStorage. The mocked database keeps each listener in
 * `watched` under its path, and `hear` calls the one of the session as if the cloud had sent a
 * change. Unsubscribing deletes the entry, so the size of the map also tells whether a chat still
 * listens.
 */
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import type { CloudDocument } from '@/services/cloud/CloudDb';
import { addMessage, useChatStore } from '@/stores/assistant/chatStore';
import { useOnlineStatusStore } from '@/stores/workspace/onlineStatusStore';
import { startChat } from './startChat';

type Watch = { onPayload(payload: unknown): void };
/**
 * Hoisted because `vi.mock` moves to the top of the module, ahead of ordinary constants.
 */
const watched = vi.hoisted(() => new Map<string, Watch>());

vi.mock('@/services/cloud/cloudClient', () => ({
  getCloudAuth: async () => ({ currentUser: () => ({ getIdToken: async () => 'token' }) }),
  getCloudDb: async () => {
    const watch = (path: string, listener: Watch) => {
      watched.set(path, listener);
      return () => watched.delete(path);
    };
    return {
      watchDocument: watch,
      watchCollection: ({ path }: { path: string }, listener: Watch) => watch(path, listener),
    };
  },
}));

const QUEUE = 'wrenna-chat-queue-ruth';
const SESSION = 'chat_sessions/ruth';
const said = () => useChatStore.getState().messages.map(({ text }) => text);
const sent: string[] = [];

function start(userId = 'ruth') {
  const stop = startChat(userId);
  // Runs even when an expectation fails, and for a second time where the test has already called
  // `stop` itself.
  onTestFinished(stop);
  return stop;
}

function hear(status: string, fromCache = false) {
  watched.get(SESSION)?.onPayload({ id: 'ruth', data: { status }, fromCache } satisfies CloudDocument);
}

beforeEach(() => {
  sent.length = 0;
  localStorage.clear();
  // With both flags true, `sendSavedMessages` starts a run at once instead of waiting for a
  // change.
  useOnlineStatusStore.setState({ isOnline: true, checked: true });
  vi.stubGlobal('appAPI', {
    cloudSettings: { websiteUrl: 'https://orvane.example' },
    support: { getDiagnostics: async () => ({}) },
  });
  vi.stubGlobal('fetch', async (address: string, { body }: RequestInit) => {
    if (address.endsWith('/message')) sent.push(JSON.parse(String(body)).message);
    return address.endsWith('/session') ? Response.json({ session: { userId: 'ruth' } }) : new Response('');
  });
});

it('leaves nothing of a chat to whoever signs in next', async () => {
  const stop = start();
  await vi.waitFor(() => expect(watched.size).toBe(2));
  addMessage({ sender: 'user', text: 'Between us' });

  stop();
  start('sam');
  // Read before the chat of `sam` has had time to subscribe, so 0 means that both watches of
  // `ruth` are gone.
  expect([said(), watched.size]).toEqual([[], 0]);
});

it('begins anew when the chat is ended on another computer, but not for an earlier end', async () => {
  start();
  await vi.waitFor(() => expect(watched.size).toBe(2));
  // A cached status does not count as having seen the chat active, so the end after it brings no
  // notice. The uncached `active` further down makes the next end count.
  hear('active', true);
  hear('ended');
  expect(said()).toEqual([]);

  hear('active');
  hear('ended');
  expect(said()).toEqual(['Your previous chat ended on another device.']);
  await vi.waitFor(() => expect(useChatStore.getState().lifecycle.kind).toBe('idle'));
});

it('sends what was saved, in order, and forgets what is a day old', async () => {
  // An hour is 3,600,000 ms, so 25 hours lies just past the day, and 2 and 1 well within it.
  const hoursAgo = (hours: number) => new Date(Date.now() - hours * 3_600_000).toISOString();
  const saved = [
    { text: 'Old', timestamp: hoursAgo(25) },
    { text: 'One', timestamp: hoursAgo(2) },
    { text: 'Two', timestamp: hoursAgo(1) },
  ];
  localStorage.setItem(QUEUE, JSON.stringify(saved));
  start();

  await vi.waitFor(() => expect(sent).toEqual(['One', 'Two']));
  // The sent messages follow in the same transcript, so only the first two texts are compared.
  expect(said().slice(0, 2)).toEqual([
    'Some messages you wrote while offline were too old to send. Ask again if you still need help.',
    "You're back online. Sending saved messages...",
  ]);
  // The key itself has to go; an empty list left in storage would fail here.
  expect(localStorage.getItem(QUEUE)).toBeNull();
});
