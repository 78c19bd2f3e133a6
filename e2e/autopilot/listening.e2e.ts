/*
 * Feeds speech to the program through a relay in the local cloud and checks which verses and
 * slides come of it. The usual path is to sign in, follow the news that the page gets, start
 * listening, and then have the relay say something. Tests read three things: the news in its
 * order, the frames that the relay received, and the transcripts in the data folder. Cut
 * connections, a kill and a phone as the microphone test how a session ends or goes on.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { DevCloud } from '@devcloud/DevCloud';
import type { Page } from '@playwright/test';
import type { App } from '../harness/App';
import { expect, test } from '../harness/test';
import { signInQuickly } from '../support/account';
import { slideCard } from '../support/timeline';

const SOON = { timeout: 30_000 };
const SLIDE = {
  key: 'slide:grace',
  slideId: 'grace',
  kind: 'songLyrics',
  position: 0,
  verseRef: null,
  text: 'Amazing grace how sweet the sound',
};

/** What the page is told, as "status listening" or "verse John 3:16". */
function followNews(page: Page) {
  // The array lives in the page and the handle only points to it. The listeners go on adding to
  // it, and each jsonValue() copies what is there by then.
  return page.evaluateHandle(() => {
    const news: string[] = [];
    const { aiAPI } = window;
    aiAPI.onLiveScriptureStatus(({ status }) => news.push(`status ${status}`));
    aiAPI.onVerseGroupDetected(({ displayText }) => news.push(`group ${displayText}`));
    aiAPI.onVerseDetected(({ verse_reference }) => news.push(`verse ${verse_reference.display_text}`));
    aiAPI.onSlideCommand(({ slideKey }) => news.push(`slide ${slideKey}`));
    aiAPI.onSessionShutoff(({ reason }) => news.push(`shut off: ${reason}`));
    window.inputSourceAPI.subscribe((source) => news.push(`source ${source}`));
    return news;
  });
}

async function startListening(app: App, cloud: DevCloud) {
  const page = await signInQuickly(app, cloud);
  // The news is followed before the listening starts, or the first status could be missed.
  const news = await followNews(page);
  await page.evaluate(async (slide) => {
    await window.aiAPI.setAutopilotContext({ slides: [slide], hints: [] });
    await window.aiAPI.startListening();
  }, SLIDE);

  // The whole list is compared in its order, so a verse that came twice or a status too many also
  // fails the test.
  const expectNews = (...expected: string[]) => expect.poll(() => news.jsonValue(), SOON).toEqual(expected);
  await expectNews('status connecting', 'status listening');
  return { page, expectNews, say: cloud.services.listening.say };
}

/**
 * A session leaves a summary to read in .md and its events in .jsonl, one to a line. The files are
 * read as they are at the moment of the call.
 */
function transcripts(app: App, extension: string): string[] {
  const folder = join(app.dataFolder, 'session-transcripts');
  const names = readdirSync(folder).filter((name) => name.endsWith(extension));
  return names.map((name) => readFileSync(join(folder, name), 'utf8'));
}

test('the relay gets sound and codes, and what was heard is written down', async ({ app, cloud }) => {
  const { page, say } = await startListening(app, cloud);
  const [stream] = cloud.services.listening.streams;
  if (!stream) throw new Error('The relay has no stream');
  // The relay keeps adding to this same array, which is why the polls below see later frames
  // through it.
  const { frames } = stream.computer;

  await page.evaluate(() => {
    for (let chunk = 0; chunk < 20; chunk += 1) window.aiAPI.sendAudioChunk(new Uint8Array(2730));
  });
  await expect.poll(() => stream.audioChunks).toBe(20);

  const [start] = frames;
  // The relay gets a slide's key and its number of words, six for "Amazing grace how sweet the
  // sound", but not the words in readable form.
  expect(start).toMatchObject({ type: 'session_start', slides: [{ key: SLIDE.key, wordCount: 6 }] });
  expect(JSON.stringify(start)).not.toMatch(/amazing|sweet/i);

  say('Turn with me to John three sixteen');
  await expect.poll(() => frames.map(({ type }) => type), SOON).toContain('keepalive');
  await page.evaluate(() => window.aiAPI.stopListening('test-over'));
  // The end of the session has to reach the relay before the summary is read, since that names the
  // reason for the end.
  await expect.poll(() => frames.at(-1)?.type).toBe('session_end');

  const [summary] = transcripts(app, '.md');
  expect(summary).toContain('- **End reason:** test-over');
  expect(summary).toMatch(/\| John 3:16 \|.*For God so loved the world/);
  expect(summary).toContain('— Turn with me to John three sixteen');

  const log = app.log.join('\n');
  const { hashKey = '' } = start?.type === 'session_start' ? start : {};
  // The key must be there in its full length, so that the search of the log looks for something
  // real.
  expect(hashKey).toHaveLength(64);
  for (const secret of [hashKey, 'token=', 'Turn with me', 'For God so loved'])
    expect(log).not.toContain(secret);
});

test('a verse that is heard twice comes once, and a passage goes on as it is read', async ({
  app,
  cloud,
}) => {
  const { expectNews, say } = await startListening(app, cloud);
  const before = ['status connecting', 'status listening'];

  // The same verse is said in words and in figures, and must make news once. The slide's words
  // come in another order than on the slide and still lead to it.
  say('John three sixteen');
  say('John 3:16');
  say('how sweet the sound, amazing grace');
  await expectNews(...before, 'verse John 3:16', 'slide slide:grace');

  // The passage is announced as a whole, 1 Peter 5:6-8, with its first verse. Verse 7 follows only
  // when its words are read aloud, without its number being said.
  say('first Peter five, verses six to eight');
  const passage = [
    ...before,
    'verse John 3:16',
    'slide slide:grace',
    'group 1 Peter 5:6-8',
    'verse 1 Peter 5:6',
  ];
  await expectNews(...passage);
  say('casting all your care upon him for he careth for you');
  await expectNews(...passage, 'verse 1 Peter 5:7');
});

test('a lost connection comes back under a new key, and one that was shut off does not', async ({
  app,
  cloud,
}) => {
  const { page, expectNews } = await startListening(app, cloud);
  const { listening } = cloud.services;
  await slideCard(page, /Matthew 11:28/).click();
  // The relay has to know the place in the service before the connection is cut, so that the
  // second connection has something to repeat.
  await expect.poll(() => listening.streams[0]?.computer.frames.at(-1)?.type).toBe('nav');

  // The socket is dropped without a farewell, as when a network fails, so the program should
  // connect again by itself.
  listening.streams[0]?.computer.socket.terminate();
  const after = ['status connecting', 'status listening', 'status reconnecting', 'status listening'];
  await expectNews(...after);
  const [first, second] = listening.streams.map(({ computer }) => computer.frames);
  // The new connection starts with the slides and then the place, Matthew 11:28, though nobody has
  // clicked again.
  expect(second?.slice(0, 2)).toMatchObject([
    { type: 'session_start', slides: [{ key: SLIDE.key }] },
    { type: 'nav', book: 'Matthew', chapter: 11, verse: 28 },
  ]);
  expect(second?.[0]).not.toMatchObject({
    hashKey: first?.[0]?.type === 'session_start' && first[0].hashKey,
  });

  listening.shutOff();
  await expectNews(...after, 'shut off: inactivity');
  // One stream was there at the start and one came after the cut. A third would mean that the
  // program had connected again in spite of the shut-off.
  expect(listening.streams).toHaveLength(2);

  await app.quit();
  // Both connections belong to one session, so there is a single summary.
  expect(transcripts(app, '.md')).toEqual([expect.stringContaining('- **End reason:** cleanup')]);
});

test('a killed program leaves a transcript that can be read', async ({ app, cloud }) => {
  const { expectNews, say } = await startListening(app, cloud);
  say('Psalm 23 verse 1');
  await expectNews('status connecting', 'status listening', 'verse Psalm 23:1');

  // The program gets no chance to close its transcript, so the events must have been written while
  // it ran. Each line has to parse by itself, and no end of the session is among them.
  await app.kill();
  const [events = ''] = transcripts(app, '.jsonl');
  const types = events
    .trimEnd()
    .split('\n')
    .map((line) => JSON.parse(line).type);
  expect(types).toEqual(['session_start', 'transcript', 'transcript', 'verse_broadcast']);
});

test('a phone takes over from this computer, until it hangs up', async ({ app, cloud }) => {
  const { page, expectNews } = await startListening(app, cloud);
  const { phones, streams } = cloud.services.listening;
  const listen = () => page.evaluate(() => window.aiAPI.startListening());

  // The phone is on before the computer switches to it, so that the choice finds a phone to listen
  // to.
  phones.turnOn('hall');
  expect(await page.evaluate(() => window.inputSourceAPI.set('mobile-mic'))).toMatchObject({
    active: 'mobile-mic',
  });
  const before = ['status connecting', 'status listening', 'status idle', 'source mobile-mic'];
  await expectNews(...before);
  await listen();
  // This computer's sound must stay here while the phone is the source. The check below finds just
  // the first stream, still without a chunk.
  await page.evaluate(() => window.aiAPI.sendAudioChunk(new Uint8Array(2730)));

  await expect.poll(() => phones.computers.length).toBe(1);
  // The leaked verse bears the name of another church. The news must hold the psalm alone, so
  // Genesis 1:1 was dropped.
  phones.leak('hall', 'hope-community', 'Genesis 1:1');
  phones.say('hall', 'Psalm 23 verse 1');
  await expectNews(...before, 'verse Psalm 23:1');
  expect(streams).toMatchObject([{ audioChunks: 0 }]);

  // Its presence may be out of date, but it is heard.
  const kept = await page.evaluate(() => window.inputSourceAPI.set('local-mic'));
  expect(kept).toMatchObject({ active: 'mobile-mic' });
  // Stopping the phone is what ends its turn, and the source then goes to off instead of back to
  // this computer's microphone.
  await page.evaluate(() => window.inputSourceAPI.stopRemote());
  await expectNews(...before, 'verse Psalm 23:1', 'source mobile-mic', 'source off');
  // The s flag lets the pattern run across lines, from the reason for the end down to the verse.
  expect(transcripts(app, '.md').at(-1)).toMatch(/phone-mic-off.*Psalm 23:1/s);
});
