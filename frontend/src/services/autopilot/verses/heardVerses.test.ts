import type { VersePayload } from '@shared/autopilot/listening';
import type { LiveSlide } from '@shared/frames/liveSlide';
import { timelineOf } from '@shared/timeline/testing/timelineOf';
import { redactLogLines } from '@shared/utils/logRedaction';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { tickOffAiredSlide } from '@/services/autopilot/tickOffAiredSlide';
import { bibleTextService } from '@/services/bible/bibleTextService';
import { presentSlide } from '@/services/live/pipeline/presentSlide';
import { resetAccount, useAccountStore } from '@/stores/account/accountStore';
import { readTeam } from '@/stores/account/teamDocuments';
import { useAutopilotControlStore } from '@/stores/autopilot/autopilotControlStore';
import { useHeardVersesStore } from '@/stores/autopilot/heardVersesStore';
import { useMicrophoneStore } from '@/stores/autopilot/microphoneStore';
import { useServiceLedgerStore } from '@/stores/autopilot/serviceLedgerStore';
import { useNotificationStore } from '@/stores/notifications/notificationStore';
import { useVideoControlStore } from '@/stores/playback/videoControlStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { additionIdOf } from '@/utils/autopilot/verses/verseHistory';
import { getRecentRendererLogs } from '@/utils/logger';
import { makeGapKey, slideIdOfKey } from '@/utils/timeline/navigation/keys';
import { followHeardVerses } from './followHeardVerses';
import { presentHistoryVerse } from './historyActions';
import { answerPrompt } from './versePrompts';

vi.mock('@/services/live/pipeline/presentSlide', () => ({ presentSlide: vi.fn() }));

const live = () => useUnifiedStore.getState().live;
const onScreen = () => live().current?.ref;
const rows = () => useHeardVersesStore.getState().history.map(additionIdOf);

type Push = (payload: unknown) => void;
let push: Record<string, Push>;
let ledger: Record<'upsert' | 'removeAddition', ReturnType<typeof vi.fn>>;
let textDelayMs = 0;

beforeEach(() => {
  vi.useFakeTimers({ now: Date.UTC(2026, 2, 1, 10) });
  textDelayMs = 0;
  useHeardVersesStore.setState(useHeardVersesStore.getInitialState());
  useAutopilotControlStore.setState({ isListening: true });
  useMicrophoneStore.setState({ isReconnecting: false });
  useUnifiedStore.setState(({ live }) => ({ live: { ...live, current: null, picked: null } }));

  vi.mocked(presentSlide).mockImplementation(async (slide) => {
    live().setCurrent(slide);
    return { status: 'presented' };
  });
  vi.spyOn(bibleTextService, 'fetchVerse').mockImplementation(async (reference) => {
    const delay = textDelayMs;
    if (delay) await new Promise((resolve) => setTimeout(resolve, delay));
    const record = {
      book: '',
      chapter: 1,
      verseStart: 1,
      reference: String(reference),
      text: `${reference}.`,
    };
    return { ok: true, verse: { ...record, translation: { code: 'KJV', source: 'local' } } };
  });

  push = {};
  const succeed = () => vi.fn(async () => ({ ok: true, success: true }));
  ledger = { upsert: succeed(), removeAddition: succeed() };
  vi.stubGlobal('serviceLedgerAPI', ledger);
  vi.stubGlobal(
    'aiAPI',
    new Proxy(
      { resolveVerseConfirm: succeed() },
      {
        get: (calls, name: string) =>
          Reflect.get(calls, name) ??
          ((listener: Push) => {
            push[name] = listener;
            return () => delete push[name];
          }),
      },
    ),
  );
  const stop = followHeardVerses();
  // A new order also forgets what the last test heard.
  useUnifiedStore.getState().timeline.replaceTimeline(
    timelineOf('psalm notices', {
      slides: { psalm: { kind: 'verse', ref: 'Psalm 23:1', content: 'My shepherd' } },
    }),
  );
  onTestFinished(() => {
    stop();
    expect(push).toEqual({});
    vi.useRealTimers();
  });
});

/** The cloud hears "John 3:16". */
async function hear(reference: string, more: Partial<VersePayload> & { confidence?: number } = {}) {
  const [, book = '', chapter, verse] = /^(.+) (\d+):(\d+)$/.exec(reference) ?? [];
  const { confidence = 0.9, ...fields } = more;
  push.onVerseDetected?.({
    id: reference,
    verse_reference: { book, chapter: Number(chapter), verseStart: Number(verse), display_text: reference },
    context_filter: { verdict: 'show', confidence },
    detection_timestamp: Math.floor(Date.now() / 1000),
    pipeline_metadata: { model_used: 'unified-pipeline' },
    ...fields,
  });
  await vi.advanceTimersByTimeAsync(0);
}

const ask = async (reference: string) => {
  const [, book, chapter, verse] = /^(.+) (\d+):(\d+)$/.exec(reference) ?? [];
  const heard = { book, chapter: Number(chapter), verseStart: Number(verse), displayText: reference };
  push.onVerseConfirm?.({ promptId: `ask ${reference}`, ...heard, confidence: 0.5, timeoutMs: 20_000 });
  await vi.advanceTimersByTimeAsync(0);
};

test('a verse heard badly is only listed, and shown once it is heard well', async () => {
  const { selection } = useUnifiedStore.getState();
  selection.selectOnly('notices');
  await hear('John 3:16', { confidence: 0.4 });
  expect([onScreen(), rows()]).toEqual([undefined, ['John 3:16']]);

  await hear('John 3:16', { id: 'again' });
  expect([onScreen(), rows()]).toEqual(['John 3:16', ['John 3:16']]);
  expect(selection.isSelected('notices')).toBe(true);

  vi.mocked(presentSlide).mockClear();
  selection.selectOnly('psalm');
  await hear('John 3:16');
  expect(presentSlide).not.toHaveBeenCalled();

  live().setCurrent({ kind: 'slide', presetId: '' });
  await hear('John 3:16');
  expect(onScreen()).toBe('John 3:16');
});

test('a verse whose words come late gives way to a later one, to the operator and to the end of listening', async () => {
  textDelayMs = 500;
  await hear('John 3:16');
  textDelayMs = 100;
  await hear('Romans 8:1');
  await vi.advanceTimersByTimeAsync(500);
  expect(onScreen()).toBe('Romans 8:1');

  await hear('Luke 2:1');
  live().setCurrent({ kind: 'slide', presetId: '' });
  await vi.advanceTimersByTimeAsync(500);
  expect([onScreen(), rows()]).toEqual([undefined, ['Luke 2:1', 'John 3:16', 'Romans 8:1']]);

  await hear('Acts 2:38');
  useAutopilotControlStore.setState({ isListening: false });
  await vi.advanceTimersByTimeAsync(500);
  expect(onScreen()).toBeUndefined();
});

const pick = (slide: LiveSlide) => {
  live().setPicked(slide);
  live().setCurrent(slide);
};

test('a heard verse never takes away what the operator has just picked, and is shown later', async () => {
  pick({ kind: 'slide', presetId: '' });
  await hear('John 3:16');
  expect([onScreen(), rows()]).toEqual([undefined, ['John 3:16']]);
  await vi.advanceTimersByTimeAsync(5001);
  await hear('John 3:16');
  expect(onScreen()).toBe('John 3:16');

  // A click on a heard verse counts, though its words come late.
  await hear('Romans 8:1');
  textDelayMs = 500;
  void presentHistoryVerse('John 3:16');
  await hear('Luke 2:1');
  await vi.advanceTimersByTimeAsync(500);
  expect(onScreen()).toBe('John 3:16');
});

test('no verse that is spoken in a clip takes that off the screens before its end', async () => {
  const clip = { relPath: 'media-library/clip/master.mp4', loopVideo: false };
  const video = Object.assign(document.createElement('video'), { play: async () => {} });
  const play = (paused: boolean) =>
    Object.defineProperties(video, {
      paused: { value: paused, configurable: true },
      duration: { value: 60, configurable: true },
    });
  const { registerVideo, unregisterVideo, setHeld } = useVideoControlStore.getState();
  registerVideo(play(false), clip.relPath);
  onTestFinished(() => unregisterVideo(video));

  live().setCurrent({ kind: 'media', mediaType: 'video', presetId: '', ...clip });
  await hear('John 3:16');
  expect([onScreen(), rows()]).toEqual([undefined, ['John 3:16']]);
  play(true);
  // On cleared screens, it waits to begin.
  setHeld(true);
  await hear('John 3:16');
  expect(onScreen()).toBeUndefined();
  setHeld(false);
  await hear('John 3:16');
  expect(onScreen()).toBe('John 3:16');
});

const readOut = async (slideKey: string) => {
  push.onSlideCommand?.({ action: 'go_to', slideKey, confidence: 1 });
  await vi.advanceTimersByTimeAsync(0);
};

test.each([
  ['named', () => hear('Psalm 23:1')],
  ['read out', () => readOut('slide:psalm')],
])(
  '"next" goes on from a verse of the service that is %s, but not from one that it had before',
  async (_how, happen) => {
    const { timeline, navigation } = useUnifiedStore.getState();
    const psalm = { kind: 'verse', ref: 'Psalm 23:1', content: 'My shepherd' } as const;
    timeline.replaceTimeline(timelineOf('welcome psalm notices', { slides: { psalm } }));

    for (const [position, expected] of [
      ['slide:welcome', 'slide:psalm'],
      ['slide:notices', 'slide:notices'],
    ] as const) {
      navigation.setCurrentKey(position);
      live().setCurrent({ kind: 'slide', presetId: '' });
      await vi.advanceTimersByTimeAsync(5001);
      await happen();
      expect(live().current).toMatchObject({ id: 'psalm' });
      expect(useUnifiedStore.getState().navigation.currentKey).toBe(expected);
    }
  },
);

test.each([
  ['child:reading:b', 'child:reading:a'],
  ['child:reading:c', 'child:reading:c'],
  // The reading was left for later, and begins only now.
  ['slide:notices', 'child:reading:a'],
])('from %s, the first slide of a reading that is heard leads to %s', async (reached, expected) => {
  const { timeline, navigation } = useUnifiedStore.getState();
  timeline.replaceTimeline(
    timelineOf('reading(a,b,c) notices', { groups: { reading: { kind: 'SCRIPTURE' } } }),
  );
  navigation.setCurrentKey(reached);
  useServiceLedgerStore.setState({ isLoaded: true, rows: new Map() });
  const shown = useUnifiedStore.getState().timeline.slides.get(slideIdOfKey(reached) ?? '');
  if (shown) tickOffAiredSlide(shown);

  await readOut('child:reading:a');
  expect(live().current).toMatchObject({ id: 'a' });
  expect(useUnifiedStore.getState().navigation.currentKey).toBe(expected);
});

test.each([
  ['named', () => hear('Psalm 23:1')],
  ['read out', () => readOut('child:reading:r1')],
])(
  'a passage that the service holds twice is shown where the service is when it is %s',
  async (_how, happen) => {
    const { timeline, navigation } = useUnifiedStore.getState();
    const psalm = { kind: 'verse', ref: 'Psalm 23:1', content: 'My shepherd' } as const;
    const service = timelineOf('welcome reading(r1,r2) hymn notices sermon(title,s1,s2)', {
      slides: { r1: psalm, s1: psalm },
    });
    // The reading was added last.
    timeline.replaceTimeline({ ...service, slides: new Map([...service.slides].reverse()) });

    for (const [position, shown, expected] of [
      ['slide:welcome', 'r1', 'child:reading:r1'],
      ['child:sermon:title', 's1', 'child:sermon:s1'],
      ['child:sermon:s2', 's1', 'child:sermon:s1'],
    ] as const) {
      navigation.setCurrentKey(position);
      live().setCurrent({ id: slideIdOfKey(position) ?? '', kind: 'slide', presetId: '' });
      await vi.advanceTimersByTimeAsync(5001);
      await happen();
      expect(live().current).toMatchObject({ id: shown });
      expect(useUnifiedStore.getState().navigation.currentKey).toBe(expected);
    }
  },
);

test.each([
  ['with a slide', 'slide:welcome'],
  ['before any slide', null],
  ['in a service that has replaced another', makeGapKey(null, 'slide:welcome')],
])(
  '"next" begins the songs after a welcome %s that has named the text of the sermon',
  async (_when, position) => {
    const { timeline, navigation } = useUnifiedStore.getState();
    const psalm = { kind: 'verse', ref: 'Psalm 23:1', content: 'My shepherd' } as const;
    timeline.replaceTimeline(
      timelineOf('welcome notices Song(a,b) sermon(s1,s2)', {
        slides: { s1: psalm },
        groups: { Song: { kind: 'SONG' } },
      }),
    );
    navigation.setCurrentKey(position);
    await hear('Psalm 23:1');
    expect(live().current).toMatchObject({ id: 's1' });
    expect(useUnifiedStore.getState().navigation.currentKey).toBe(position);

    // The songs were left out.
    await readOut('child:sermon:s2');
    expect(useUnifiedStore.getState().navigation.currentKey).toBe('child:sermon:s2');
  },
);

test('"previous" returns to the slide of the sermon, however many verses that came back to', async () => {
  useUnifiedStore.getState().timeline.replaceTimeline(timelineOf('reading(a,b,c) point'));
  useUnifiedStore.getState().navigation.setCurrentKey('slide:point');
  live().setCurrent({ id: 'point', kind: 'slide', presetId: '' });
  await readOut('child:reading:a');
  await readOut('child:reading:b');

  expect(live().current).toMatchObject({ id: 'b' });
  expect(useUnifiedStore.getState().navigation.targetOfStep('previous')?.key).toBe('slide:point');
});

test.each([
  ['John 3:14-17', 'John 3:16', false],
  ['John 3:14, 16', 'John 3:16', false],
  ['John 3:14-17', 'John 3:18', true],
  ['1 John 3', 'John 3:16', true],
])('on a live slide of %s, hearing %s shows a new one: %s', async (ref, heard, isNew) => {
  live().setCurrent({ kind: 'verse', ref, presetId: 'another design' });
  await hear(heard);
  expect([onScreen(), rows()]).toEqual([isNew ? heard : ref, [heard]]);
});

test('a verse that the service holds is shown by its own slide, once that has its words', async () => {
  await hear('Psalm 23:1');
  expect(live().current).toMatchObject({ id: 'psalm' });

  const wordless = { kind: 'verse', ref: 'John 3:16', textOmitted: true, content: undefined } as const;
  useUnifiedStore
    .getState()
    .timeline.replaceTimeline(timelineOf('arrived', { slides: { arrived: wordless } }));
  push.onSlideCommand?.({ action: 'go_to', slideKey: 'slide:arrived', confidence: 1 });
  await hear('John 3:16');
  expect(live().current).toMatchObject({ ref: 'John 3:16', content: 'John 3:16.' });
  expect(live().current?.id).not.toBe('arrived');
});

test('a verse whose online translation is out of reach leaves the screens alone, and the operator knows why', async () => {
  vi.mocked(bibleTextService.fetchVerse).mockResolvedValue({ ok: false, error: { kind: 'network-error' } });
  vi.spyOn(bibleTextService, 'getTranslation').mockReturnValue(undefined);
  await hear('John 3:16');
  expect(onScreen()).toBeUndefined();
  expect(useNotificationStore.getState().toasts[0]?.message).toBe('John 3:16 is not available right now');
});

test('a corrected verse leaves the list, but not one that was heard before', async () => {
  await hear('John 3:16', { confidence: 0.4 });
  vi.advanceTimersByTime(10_000);

  await hear('John 3:16', { confidence: 0.4, provisional: true, revision_id: 1 });
  await hear('John 3:60', { confidence: 0.4, provisional: true, revision_id: 2 });
  await hear('John 13:16', { confidence: 0.4, revision_id: 3 });
  expect(rows()).toEqual(['John 13:16', 'John 3:16']);
  expect(ledger.removeAddition).toHaveBeenCalledExactlyOnceWith({ id: 'John 3:60' });
});

test('a verse to confirm shows nothing, and takes along no verse that was heard', async () => {
  await hear('John 3:16', { confidence: 0.4 });
  await ask('John 3:16');
  expect([onScreen(), rows()]).toEqual([undefined, ['John 3:16']]);

  await ask('Romans 8:1');
  expect(rows()).toEqual(['ask Romans 8:1', 'John 3:16']);
  answerPrompt('deny');
  expect(rows()).toEqual(['John 3:16']);
  expect(window.aiAPI.resolveVerseConfirm).toHaveBeenCalledExactlyOnceWith('ask Romans 8:1', 'deny');

  await ask('Luke 2:1');
  push.onVerseConfirmResolved?.({ promptId: 'ask Luke 2:1', decision: 'confirm' });
  await hear('Luke 2:1');
  expect([onScreen(), rows()]).toEqual(['Luke 2:1', ['ask Luke 2:1', 'John 3:16']]);
});

test('a confirmed verse is shown however badly it was heard, unless the operator has picked a slide since', async () => {
  const notices = { kind: 'slide', presetId: '' } as const;
  pick(notices);
  await ask('Luke 2:1');
  await vi.advanceTimersByTimeAsync(100);
  answerPrompt('confirm');
  await hear('Luke 2:1', { confidence: 0.5 });
  expect(onScreen()).toBe('Luke 2:1');

  // The answer of a phone, which needs not be about the latest question.
  await ask('Luke 2:2');
  await ask('Luke 2:3');
  push.onVerseConfirmResolved?.({ promptId: 'ask Luke 2:2', decision: 'confirm' });
  await hear('Luke 2:2', { confidence: 0.5 });
  expect(onScreen()).toBe('Luke 2:2');

  answerPrompt('confirm');
  await vi.advanceTimersByTimeAsync(100);
  pick(notices);
  await hear('Luke 2:3', { confidence: 0.5 });
  expect(live().current).toBe(notices);

  // The relay never hears of the answer.
  await ask('Luke 2:4');
  answerPrompt('confirm');
  await vi.advanceTimersByTimeAsync(3000);
  expect(onScreen()).toBe('Luke 2:4');
});

test('what one church has heard is gone for the next that signs in', async () => {
  const signIn = (id: string) => useAccountStore.setState({ currentTeam: readTeam(id, {}) });
  signIn('grace');
  await hear('John 3:16', { confidence: 0.4 });
  resetAccount('guest');
  signIn('grace');
  expect(rows()).toEqual(['John 3:16']);

  signIn('hope');
  expect(rows()).toEqual([]);
});

test('a question that the cloud can no longer take an answer to goes away', async () => {
  await ask('Luke 2:1');
  await vi.advanceTimersByTimeAsync(20_000);
  expect(rows()).toEqual(['ask Luke 2:1']);
  await vi.advanceTimersByTimeAsync(5000);
  expect(rows()).toEqual([]);

  // The operator's yes is carried out here when the connection that asked is lost.
  await ask('Luke 2:2');
  useMicrophoneStore.setState({ isReconnecting: true });
  answerPrompt('confirm');
  await vi.advanceTimersByTimeAsync(0);
  expect([onScreen(), rows()]).toEqual(['Luke 2:2', ['ask Luke 2:2']]);
  expect(window.aiAPI.resolveVerseConfirm).not.toHaveBeenCalled();

  useHeardVersesStore.setState({ history: [] });
  await ask('Luke 2:3');
  useAutopilotControlStore.setState({ isListening: false });
  expect([rows(), useHeardVersesStore.getState().prompt]).toEqual([[], null]);
});

test('the first words of a verse bring it while its passage is read, and not when a sermon tells the story again', async () => {
  const announce = () => {
    const place = { book: 'Luke', chapter: 15, verseStart: 11, verseEnd: 14, displayText: 'Luke 15:11-14' };
    push.onVerseGroupDetected?.({ groupId: 'G', ...place, members: [], detectedAt: Date.now() });
  };
  const pipeline_metadata = {
    model_used: 'group-fingerprint',
    processing_time_ms: 0,
    audio_segment_duration_ms: 0,
  } as const;
  const readOn = (reference: string) => hear(reference, { pipeline_metadata });
  const notices = { kind: 'slide', presetId: '' } as const;

  pick(notices);
  announce();
  await hear('Luke 15:11');
  expect(live().current).toBe(notices);
  await vi.advanceTimersByTimeAsync(5001);
  for (const verse of ['Luke 15:12', 'Luke 15:13']) {
    await readOn(verse);
    expect(onScreen()).toBe(verse);
  }

  pick({ ...notices });
  await vi.advanceTimersByTimeAsync(5001);
  await readOn('Luke 15:14');
  expect(onScreen()).toBeUndefined();
  await hear('Romans 8:1');
  await readOn('Luke 15:14');
  expect(onScreen()).toBe('Luke 15:14');
});

test('a range is listed whole and moves on with the reading; the operator can go back in it', async () => {
  const members = [1, 2, 3].map((verseNumber) => ({
    id: `m${verseNumber}`,
    verseNumber,
    displayText: `John 1:${verseNumber}`,
    verseText: 'word',
    confidence: 0.9,
  }));
  vi.spyOn(bibleTextService, 'fetchPassageVerses').mockResolvedValue({
    ok: false,
    error: { kind: 'network-error' },
  });
  await hear('John 1:2', { confidence: 0.4 });
  push.onVerseGroupDetected?.({
    ...{ groupId: 'G', book: 'John', chapter: 1, verseStart: 1, verseEnd: 3, displayText: 'John 1:1-3' },
    members,
    detectedAt: Date.now(),
  });
  await vi.advanceTimersByTimeAsync(0);
  expect(rows()).toEqual(['G']);

  vi.advanceTimersByTime(10_000);
  await hear('John 1:3', { id: 'm3' });
  expect(useHeardVersesStore.getState().current?.id).toBe('m3');
  await presentHistoryVerse('m1');
  expect(onScreen()).toBe('John 1:1');
});

test('a problem report keeps what was heard and shown', async () => {
  await hear('Psalm 23:1');
  await hear('Romans 8:1');
  push.onSlideCommand?.({ action: 'go_to', slideKey: 'slide:notices', confidence: 0.9 });
  await ask('Luke 2:1');
  answerPrompt('deny');
  push.onBookPending?.({ pendingId: 'p', book: 'Acts', timeoutMs: 1000 });

  const lines = redactLogLines(getRecentRendererLogs()).filter((line) => line.includes('LIVE [HeardVerses]'));
  expect(lines.slice(-8).map((line) => line.replace(/^.*?\] | \{.*$/g, ''))).toEqual([
    '📥 IPC verse-detected payload received',
    '✅ Auto-presenting timeline slide',
    '📥 IPC verse-detected payload received',
    '✅ Auto-presenting verse',
    'Auto-presenting slide match',
    '⚑ verse_confirm prompt received',
    '⚑ verse_confirm resolved',
    '⚑ book_pending opened',
  ]);
});
