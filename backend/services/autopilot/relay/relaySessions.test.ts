/*
 * Runs the real client and a ListeningSession against a test cloud, over a line that can be cut
 * and mended. setUp() wires the two together and gathers statuses, transcripts, shutoffs and
 * follower commands in one list, told, so a test can check their order as well as their content.
 * The other side is read through framesOf(), which gives the frames a stream of the cloud has
 * received. Since both fill up asynchronously, the tests poll them before they go on.
 */
import { CHURCHES } from '@devcloud/churches';
import { startTestCloud } from '@devcloud/testing/startTestCloud';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { encodeFollowerContext } from '../codes/encodeContext';
import { ListeningSession } from '../ListeningSession';
import { UnifiedPipelineClient } from './UnifiedPipelineClient';

const SLIDE = {
  key: 'slide:1',
  slideId: '1',
  kind: 'x',
  position: 0,
  verseRef: null,
  text: 'Holy is the Lord',
};

// Reconnects at once.
beforeEach(() => void vi.spyOn(Math, 'random').mockReturnValue(0));

async function setUp() {
  const { cloud, line, signIn } = await startTestCloud();
  vi.stubEnv('COMPANION_API_URL', line.address);

  const told: string[] = [];
  const client = new UnifiedPipelineClient({
    getScope: () => ({ teamId: CHURCHES.grace.teamId, seatId: 'hall' }),
    getToken: async () => signIn(),
    liveItem: { kind: 'song' },
    sink: {
      // session is declared further down. That works because the sink is first called once a
      // session has been started.
      status: ({ status, message }) => session.noteRelayStatus(status, message),
      session_shutoff: ({ reason }) => void told.push(`shut off: ${reason}`),
      transcript: ({ text }) => void told.push(text),
      // A command for a slide is noted with its key, one without a slide key with its item index,
      // as in "present_slide 0" and "present_item 1".
      follower_command: ({ kind, itemIdx, slideKey }) => void told.push(`${kind} ${slideKey ?? itemIdx}`),
    },
  });
  const session = new ListeningSession({
    client,
    transcript: { start: () => (reason) => void told.push(`transcript: ${reason}`) },
    verses: { reset: () => {} },
    activity: { enqueue: () => {}, startAutoFlush() {}, stopAutoFlush() {} },
    tellPages: (_channel, payload) => void told.push(readStatus(payload)),
  });
  // Closes the socket and clears the link's timers even when a test fails halfway.
  onTestFinished(() => client.endSession());

  const { streams } = cloud.services.listening;
  // An empty list stands in until the stream exists, so polling can begin before the cloud has
  // accepted it.
  const framesOf = (index: number) => streams[index]?.computer.frames ?? [];
  return { cloud, line, client, session, told, streams, framesOf };
}

/**
 * Cuts a payload down to the word of its status, so {"status":"idle"} becomes idle. A payload
 * without one stays whole and would show up in told.
 */
function readStatus(payload: unknown): string {
  return JSON.stringify(payload).replace(/^.*"status":"(\w+)".*$/, '$1');
}

it('answers what the relay asks for, and sends nothing unasked', async () => {
  const { client, session, framesOf } = await setUp();
  // No relay has asked for anything yet, so the answer is false.
  expect(client.sendFollowerStop()).toBe(false);

  await session.start();
  await expect.poll(() => framesOf(0).map(({ type }) => type)).toEqual(['session_start', 'live_item']);
  // The live item has not changed since it was sent, so this adds no frame, and the third one is
  // the follower's stop.
  client.syncLiveItem();
  expect(client.sendFollowerStop()).toBe(true);
  await expect.poll(() => framesOf(0).length).toBe(3);
});

it('has a song followed by its codes alone', async () => {
  const { cloud, client, session, told, framesOf } = await setUp();
  await session.start();
  await expect.poll(() => framesOf(0).length).toBe(2);
  const lines = ['Amazing grace! How sweet the sound', "That saved a wretch like me, I'm found"];
  const trigrams = [
    'amazing grace how',
    'grace how sweet',
    'how sweet the',
    'saved a wretch',
    "me i'm found",
  ];
  // The song at index 0 shares no trigram with the words said below, so only a match can lead to
  // item 1.
  const songs = {
    items: [
      {
        idx: 0,
        kind: 'song',
        songId: 'other',
        expectedS: 90,
        trigrams: ['how great thou', 'great thou art'],
      },
      { idx: 1, kind: 'song', songId: 'grace', expectedS: 90, trigrams },
    ],
    decks: [
      { songId: 'grace', slides: lines.map((text, index) => ({ slideKey: `${index}`, blockId: 0, text })) },
    ],
  };

  // Read after the start, as each opening makes a new key. It is null when hashing is off, which
  // the check below turns into a clear failure.
  const key = client.getHashKey();
  const coded = key && encodeFollowerContext(songs, key);
  if (!coded) throw new Error('The songs have no codes');
  client.sendFollowerContext({ ...coded, snapshot: { states: [] }, seat: null, contextEpoch: 1 });
  await expect.poll(() => framesOf(0).length).toBe(3);

  // Drops what the start has told. Transcripts still land in the list, hence the filter on
  // "present".
  told.length = 0;
  cloud.services.listening.say('amazing grace how sweet the sound');
  cloud.services.listening.say("saved a wretch like me I'm found");
  await expect
    .poll(() => told.filter((line) => line.startsWith('present')))
    .toEqual(['present_item 1', 'present_slide 0', 'present_slide 1']);
});

it('tells the relay what changed while there was no connection', async () => {
  const { client, session, line, told, framesOf } = await setUp();
  const starting = session.start();
  // The start is not awaited yet, so the socket is not open and the slides can only go up inside
  // session_start.
  client.updateContext([SLIDE], []);
  await starting;
  await expect.poll(() => framesOf(0)[0]).toMatchObject({ slides: [{ key: 'slide:1' }] });

  line.cut();
  await expect.poll(() => told.at(-1)).toBe('reconnecting');
  // Sent while the line is cut, this reaches the relay as part of the first frame of the second
  // stream.
  client.updateContext([{ ...SLIDE, key: 'slide:2' }], []);
  line.mend();
  await expect.poll(() => framesOf(1)[0]).toMatchObject({ slides: [{ key: 'slide:2' }] });
  expect(told.at(-1)).toBe('listening');
});

it('gives up after twelve attempts, and can be started again', async () => {
  const { cloud, session, line, told, streams } = await setUp();
  await session.start();
  line.cut();

  await expect.poll(() => told.at(-1)).toBe('error');
  // The drop itself finds attempt 0 and plans the first retry. Attempts 0 to 11 each tell
  // "reconnecting"; the thirteenth loss finds 12 and gives up. With a random value of 0 there is
  // no wait between them.
  expect(told.filter((status) => status === 'reconnecting')).toHaveLength(12);
  line.mend();
  await session.start();
  expect(told.at(-1)).toBe('listening');
  // Refused attempts open no stream, so there are just the first one and that of the new start.
  expect(streams).toHaveLength(2);
  expect(cloud.errors).toEqual([]);
});

it('does not try a first connection twice', async () => {
  const { cloud, session, told } = await setUp();
  // The fault has no limit on its uses, so a second try would fail too and show up as a second
  // request.
  cloud.faults.add('GET /api/companion/mic-stream', { instead: { status: 503 } });

  await session.start();
  expect(told).toEqual(['connecting', 'error']);
  expect(cloud.requests).toHaveLength(1);
});

it('ends a start quietly that is stopped on its way', async () => {
  const { cloud, client, session, told, streams } = await setUp();
  // The request gets no answer, which keeps the first start pending until it is stopped.
  cloud.faults.add('GET /api/companion/mic-stream', { instead: 'silence', times: 1 });

  const stopped = session.start();
  session.stop();
  await stopped;
  const handedOver = session.start();
  // Here the client is ended directly and not through the session, and the start has to settle all
  // the same, as idle and not as an error.
  client.endSession();
  await handedOver;
  expect(told).toEqual(['connecting', 'idle', 'connecting', 'idle']);
  expect(streams).toHaveLength(0);
});

it('goes on after frames that make no sense', async () => {
  const { cloud, session, streams, told, framesOf } = await setUp();
  await session.start();
  // The client can be connected before the cloud's list holds the stream, and the optional call
  // below would then send nothing.
  await expect.poll(() => framesOf(0).length).toBeGreaterThan(0);
  const socket = streams[0]?.computer.socket;
  // In turn: broken JSON, JSON that is no record, a name that objects inherit, a known type with a
  // wrong field, and an unknown type. The inherited name is why routeServerMessage() looks for own
  // properties only.
  for (const frame of [
    '{',
    'null',
    '{"type":"toString"}',
    '{"type":"verse","book":7}',
    '{"type":"from_the_future"}',
  ]) {
    socket?.send(frame);
  }
  // Sent last on the same socket, so once it arrives the frames before it have been dealt with.
  cloud.services.listening.say('Amen');

  await expect.poll(() => told.at(-1)).toBe('Amen');
  expect(told).toEqual(['connecting', 'listening', 'Amen']);
});

it('names the reason of a stop only where it is a plain one', async () => {
  const { session, told } = await setUp();
  // A reason that is free text, or missing, comes out as user-stopped.
  for (const reason of ['mic-open-failed', 'Someone said: no', undefined]) {
    await session.start();
    session.stop(reason);
  }
  expect(told.filter((line) => line.startsWith('transcript'))).toEqual([
    'transcript: mic-open-failed',
    'transcript: user-stopped',
    'transcript: user-stopped',
  ]);
});
