/*
 * Sends messages through the real chat store with only sign-in, the network and the clock
 * replaced. A test sets what the service answers, sends a message while the fake timers run, and
 * compares the transcript and the chat's state. The answers are real streams cut into small
 * pieces, so reading, parsing and typing are tested together. Later tests cover refusals, a chat
 * that is not open yet and being offline.
 */
import type { ReplyEvent } from '@cloud/assistant';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { loadSession, startOver, useChatStore } from '@/stores/assistant/chatStore';
import { useOnlineStatusStore } from '@/stores/workspace/onlineStatusStore';
import { closeConversation } from './conversation';
import { passHumanCheck, sendChatMessage } from './sendChatMessage';

vi.mock('@/services/cloud/cloudClient', () => ({
  getCloudAuth: async () => ({ currentUser: () => ({ getIdToken: async () => 'token' }) }),
}));

const started: ReplyEvent = { type: 'message_started', bot_message_id: 'r1' };
const token = (content: string): ReplyEvent => ({ type: 'token', content });
const chat = useChatStore.getState;
const said = () => chat().messages.map(({ sender, text }) => `${sender}: ${text}`);

/** In pieces of a few bytes each, as a slow network brings it. */
function stream(...events: (ReplyEvent | string)[]): Response {
  // Events get the prefix that the reader looks for, while strings go in as they are, to stand for
  // lines that are no event.
  const lines = events.map((event) => (typeof event === 'string' ? event : `data: ${JSON.stringify(event)}`));
  // The closing newline is needed: readReplyEvents parses a line only once a newline has ended it,
  // so the last event would be lost without it.
  const bytes = new TextEncoder().encode(`${lines.join('\n')}\n`);
  const body = new ReadableStream({
    start(controller) {
      // Seven bytes are fewer than any event line has, so events always span several reads. A cut
      // may also fall inside a two-byte letter such as "ü".
      for (let at = 0; at < bytes.length; at += 7) controller.enqueue(bytes.slice(at, at + 7));
      controller.close();
    },
  });
  return new Response(body);
}

function answer(response: () => Response | Promise<Response>) {
  // Only the address for messages gets the prepared answer; any other request succeeds with an
  // empty object.
  const fetch = vi.fn(async (address: string, _init: RequestInit) =>
    address.endsWith('/message') ? response() : Response.json({}),
  );
  vi.stubGlobal('fetch', fetch);
  return fetch;
}

async function ask(text: string): Promise<void> {
  const sent = sendChatMessage('ruth', text);
  // The timers have to run before the promise is awaited. Under the fake clock nothing else moves
  // them, so awaiting first would hang on the typing delays.
  await vi.runAllTimersAsync();
  await sent;
}

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('appAPI', { cloudSettings: { websiteUrl: 'https://orvane.example' } });
  useOnlineStatusStore.setState({ isOnline: true });
  // Closing aborts what an earlier test left running, and startOver with loadSession gives an
  // empty chat that is open.
  closeConversation();
  startOver();
  loadSession({ userId: 'ruth' });
});

afterEach(() => {
  vi.useRealTimers();
  // The offline queue lives in localStorage and would otherwise reach the next test.
  localStorage.clear();
});

it('reads a reply across network reads, and passes over what is no event', async () => {
  // A comment line, broken JSON and an empty line stand among the events. None of them may end the
  // reply or show in it.
  answer(() =>
    stream(': hello', 'data: {broken', started, token('Grüß '), '', token('Gott'), { type: 'message_end' }),
  );
  await ask('  Hello  ');

  // The spaces around "Hello" are gone from the message, and the tokens "Grüß " and "Gott" have
  // become one text.
  expect(said()).toEqual(['user: Hello', 'bot: Grüß Gott']);
  expect(chat().messages[0]?.deliveryStatus).toBe('delivered');
});

// Each row lists the events that arrive and the lines expected after the operator's own. The first
// has no message_end, so finish has to complete the reply from its tokens.
it.each<[string, ReplyEvent[], string[]]>([
  ['a reply that breaks off', [started, token('Half')], ['bot: Half']],
  [
    'the words of an action',
    [
      started,
      token('No'),
      { type: 'action', action: 'x', say: 'Yes' },
      { type: 'message_end', full_text: 'No' },
    ],
    ['bot: Yes'],
  ],
  [
    'a reply that is taken back',
    [started, token('Wrong'), { type: 'message_end' }, { type: 'retract', replacement_text: 'Right' }],
    ['bot: Right'],
  ],
  ['a whole message', [{ type: 'message', text: 'Hi', sender: 'system' }], ['system: Hi']],
  ['an error', [started, token('Half'), { type: 'error' }], ['system: An error occurred']],
  ['no word where there is only something to do', [{ type: 'action', action: 'x' }], []],
])('shows %s', async (_name, events, expected) => {
  answer(() => stream(...events));
  await ask('Hello');

  // The first line is the operator's "Hello", which is the same in each row.
  expect(said().slice(1)).toEqual(expected);
  // Whatever the reply was, the chat must be free again, or the operator could not write the next
  // message.
  expect(chat().lifecycle.kind).toBe('idle');
});

it('offers only links that are safe to open', async () => {
  const link = (url: string): ReplyEvent => ({ type: 'action', action: 'link', title: 'Go', url });
  answer(() =>
    stream(started, link('file:///etc/passwd'), link('http://a.example'), link('https://a.example')),
  );
  await ask('Hello');

  // Of the three schemes only https passes. The chip carries r1 because the links came while that
  // reply was streaming.
  expect(chat().linkChips.map(({ url, messageId }) => [url, messageId])).toEqual([
    ['https://a.example', 'r1'],
  ]);
});

it('tells why there is no answer', async () => {
  answer(() => Response.json({ detail: 'Too many messages' }, { status: 429 }));
  await ask('One');
  answer(() => Promise.reject(new TypeError('Failed to fetch')));
  await ask('Two');
  // This answer has status 200, as from a network with a login page, but holds no event. It must
  // not pass for a reply.
  answer(() => new Response('<html>Welcome to our guest network</html>'));
  await ask('Three');
  // This stream opens and never brings anything. Running the timers takes the reader past its
  // limit of 60 seconds of silence, which shows as a lost connection.
  answer(() => new Response(new ReadableStream()));
  await ask('Four');
  answer(() => new Promise(() => {}));
  // It cannot be awaited before the chat is closed, because the request never answers. Closing the
  // conversation ends it, and no system line follows "Five".
  void sendChatMessage('ruth', 'Five');
  await vi.advanceTimersByTimeAsync(1000);
  closeConversation();

  expect(said()).toEqual([
    'user: One',
    'system: Too many messages',
    'user: Two',
    "system: Wrenna can't reach the internet right now. Check your connection and try again.",
    'user: Three',
    'system: Wrenna ran into a problem with that message. Try again.',
    'user: Four',
    "system: Wrenna can't reach the internet right now. Check your connection and try again.",
    'user: Five',
  ]);
});

it('sends what was refused once a person is there, with their token', async () => {
  answer(() => stream({ type: 'error', code: 'TURNSTILE_REQUIRED' }));
  await ask('Hello');
  // The second message is written while the check is still open, so two messages are waiting when
  // it is passed.
  await ask('Again');
  expect(chat().needsHumanCheck).toBe(true);

  const fetch = answer(() => stream({ type: 'rate_info' }));
  const passed = passHumanCheck('ruth', 'person');
  await vi.runAllTimersAsync();
  await passed;
  const sent = fetch.mock.calls.filter(([address]) => address.endsWith('/message'));
  const tokens = sent.map(([, { headers }]) => new Headers(headers).get('X-Turnstile-Token'));
  // Both held messages are sent in their order, but the token goes with the first only; the second
  // has no such header.
  expect(tokens).toEqual(['person', null]);
  expect(said()).toEqual(['user: Hello', 'user: Again']);
  // Nothing of the check may remain: the flag, the token and the held messages are all cleared.
  expect(chat()).toMatchObject({ needsHumanCheck: false, humanCheckToken: null, heldMessages: [] });
});

it('sends a message that is written while the chat is being opened once it is open', async () => {
  // Starting over without loading a session leaves the chat unopened.
  startOver();
  answer(() => stream(started, token('Hi')));
  const sent = sendChatMessage('ruth', 'Early');
  await vi.advanceTimersByTimeAsync(100);
  // Not even the operator's own line shows yet; it appears with the reply once the session is
  // loaded.
  expect(said()).toEqual([]);

  loadSession({ userId: 'ruth' });
  await vi.runAllTimersAsync();
  await sent;
  expect(said()).toEqual(['user: Early', 'bot: Hi']);
});

it('says that a message is saved only when it is', async () => {
  useOnlineStatusStore.setState({ isOnline: false });
  await ask('One');
  // Storage fails for one write only, which makes saveForLater answer false for "Two". The first
  // message was stored before that.
  vi.spyOn(localStorage, 'setItem').mockImplementationOnce(() => {
    throw new Error('full');
  });
  await ask('Two');

  expect(said()[1]).toBe("system: You're offline. Your message has been saved.");
  // The entries alternate between message and notice, so index 3 is the notice for "Two".
  expect(said()[3]).toContain("couldn't be saved");
  // The failed write must leave the earlier queue as it was, with "One" still in it.
  expect(localStorage.getItem('wrenna-chat-queue-ruth')).toContain('One');
});
