/*
 * Runs the split against a fake service that puts two lines on a slide, first through
 * runSmartSplit alone and then through splitOpenSong with the real editor and notification stores.
 * The first half checks layouts, labels and the promise that no line is lost; the second checks
 * what reaches the open document, and that late or failed answers leave it alone.
 */
import type { SlidePosition } from '@cloud/songSplitter';
import { ensurePronunciations } from '@shared/song/phonetics/pronunciation';
import { BLESSED_ASSURANCE } from '@shared/song/testing/hymns';
import { beforeEach, expect, it, vi } from 'vitest';
import { useNotificationStore } from '@/stores/notifications/notificationStore';
import {
  replaceCardText,
  seedLyricEditor,
  undoLyricEdit,
  useLyricEditorStore,
} from '@/stores/songs/lyricEditorStore';
import { runSmartSplit } from './runSmartSplit';
import type { SplitCall } from './smartSplitPass';
import { splitOpenSong } from './splitOpenSong';

// Awaited at the top of the module, so it has finished before the first test runs.
await ensurePronunciations();

/** A service that puts two lines on a slide. */
const inPairs: SplitCall = async ({ stanzas }) =>
  stanzas.flatMap(({ lines }, stanza): SlidePosition[] =>
    lines.length === 0
      ? [{ stanza, lineStart: 0, lineEnd: 0, blank: true }]
      : lines.flatMap((_, lineStart) =>
          lineStart % 2 === 0 ? [{ stanza, lineStart, lineEnd: Math.min(lineStart + 2, lines.length) }] : [],
        ),
  );

const textOf = (...stanzas: string[][]) => stanzas.map((lines) => lines.join('\n')).join('\n\n');

const { verses, refrain } = BLESSED_ASSURANCE;
/**
 * The refrain follows every verse, so the same lines come back several times in the text.
 */
const HYMN = textOf(...verses.flatMap((verse) => [verse, refrain]));

it('names the sections of an untagged hymn, and tells the service none of its words', async () => {
  const call = vi.fn(inPairs);
  const slides = await runSmartSplit(HYMN, call);

  expect(slides.flatMap(({ lines }) => lines)).toEqual(HYMN.split('\n').filter(Boolean));
  // A Set keeps the order of first appearance, so the returning chorus is listed once, after verse
  // 1.
  expect([
    ...new Set(slides.map(({ section, sectionNumber }) => `${section} ${sectionNumber ?? ''}`.trim())),
  ]).toEqual(['verse 1', 'chorus', 'verse 2', 'verse 3']);
  // The settling path would ask again after the stanzas were cut into pairs, so one call shows
  // that the single pass was taken.
  expect(call).toHaveBeenCalledOnce();
  const sent = JSON.stringify(call.mock.calls).toLowerCase();
  // Short words are left out because they can sit inside a field name: "so" would be found in
  // endsSoft.
  expect(
    HYMN.toLowerCase()
      .match(/\p{L}{5,}/gu)
      ?.filter((word) => sent.includes(word)),
  ).toEqual([]);
});

// The fake never puts more than two lines on a slide, so the size 3 can only come from joining
// slides after its answer. In the second case both blocks have two lines, which protects the break
// between them.
it.each([
  ['joins single lines of one section', 'One line\n\nTwo lines\n\nThree lines', [3]],
  ['keeps the breaks between slides that a church made', 'a b\nc d\n\ne f\ng h', [2, 2]],
  ['keeps an empty slide', 'a b\nc d\n\n\n\ne f\ng h', [2, 0, 2]],
])('%s', async (_, text, sizes) => {
  expect((await runSmartSplit(text, inPairs)).map(({ lines }) => lines.length)).toEqual(sizes);
});

it('keeps a label of the operator’s own', async () => {
  const [slide] = await runSmartSplit(`[Altar call]\n${textOf(refrain)}`, inPairs);
  expect(slide).toMatchObject({ customLabel: 'Altar call' });
});

it('uses the first layout when a later one loses a line, and refuses when that does too', async () => {
  // Dropping the first position also drops the lines it covered.
  const losing: SplitCall = async (features) => (await inPairs(features)).slice(1);
  const text = 'One line\n\nTwo lines\n\nThree lines';
  let calls = 0;
  // Only the first call answers in full. Every later layout lacks a slide, so all three lines can
  // come only from the first.
  const slides = await runSmartSplit(text, (features) => (calls++ === 0 ? inPairs : losing)(features));

  expect(slides.flatMap(({ lines }) => lines)).toHaveLength(3);
  // Here the first layout is short too, which leaves nothing to fall back on.
  await expect(runSmartSplit(text, losing)).rejects.toMatchObject({ code: 'lines_not_kept' });
});

/**
 * Kept as a function, so each editor() reads the current state and not a snapshot.
 */
const editor = useLyricEditorStore.getState;

// The stores are shared by all tests in the module, so toasts and lyrics of one test would
// otherwise show up in the next.
beforeEach(() => {
  useNotificationStore.setState(useNotificationStore.getInitialState());
  seedLyricEditor(null);
  replaceCardText(editor().document.starter.uid, HYMN);
});

function answerWith(answer: typeof window.aiAPI.splitFromFeatures) {
  vi.stubGlobal('aiAPI', { splitFromFeatures: answer });
}

it('takes a split as one step that can be undone', async () => {
  answerWith(async ({ features }) => ({ slides: await inPairs(features) }));
  const before = editor().document.text;
  await splitOpenSong();

  expect(editor().document).toMatchObject({
    smartSplitApplied: true,
    text: expect.stringContaining('[Chorus]'),
  });
  undoLyricEdit();
  expect(editor().document).toMatchObject({ smartSplitApplied: false, text: before });
});

it('drops a split of lyrics that were changed meanwhile, or of a song that was closed', async () => {
  // Holds the service's answer back until the test resolves it, so that the edit lands while the
  // split is still running.
  const answer = Promise.withResolvers<void>();
  answerWith(async ({ features }) => {
    await answer.promise;
    return { slides: await inPairs(features) };
  });

  // Not awaited here, since the promise cannot settle before answer.resolve() below.
  const splitting = splitOpenSong();
  replaceCardText(editor().document.cards[0]?.uid ?? '', 'Typed meanwhile');
  const typed = editor().document;
  answer.resolve();
  await splitting;
  // Compares identity, not content: a late split must not even replace the document with an equal
  // copy.
  expect(editor().document).toBe(typed);
  expect(editor().split).toBeNull();
});

it('leaves the lyrics as they are when the service fails, and says why, also during a show', async () => {
  useNotificationStore.getState().setPresentationLive(true);
  // The failure arrives as a code on a normal answer, not as a rejection.
  answerWith(async () => ({ slides: [], code: 'unavailable' }));
  const before = editor().document;
  await splitOpenSong();

  expect(editor().document).toBe(before);
  // The toast has to be in the store although the presentation was set live above.
  expect(useNotificationStore.getState().toasts).toMatchObject([
    { message: "Smart Split isn't available right now" },
  ]);
});

it('asks for lyrics when the song has only section names', async () => {
  // A section with one empty line holds no lyrics, so the operator gets a message and no split.
  seedLyricEditor({ id: 's', title: 'New', slides: [{ id: '0', section: 'verse', lines: [''] }] });
  await splitOpenSong();

  expect(useNotificationStore.getState().toasts).toMatchObject([{ message: 'Nothing to split yet' }]);
});
