import { visibleLines } from '@shared/song/lyricSlides';
import { ensurePronunciations } from '@shared/song/phonetics/pronunciation';
import { formatSectionLabel } from '@shared/song/sectionLabels';
import type { LyricSlide } from '@shared/song/song';
import { chunkBlockIntoSlides } from '@shared/song/text/blocksToSlides';
import { afterEach, describe, expect, it, vi } from 'vitest';
import { SongLibraryClient } from '@/stores/library/SongLibraryClient';
import { useNotificationStore } from '@/stores/notifications/notificationStore';
import { notify } from '@/stores/notifications/notify';
import * as editor from '@/stores/songs/lyricEditorStore';
import { openService, timeline } from '@/stores/timeline/testing/service';
import * as cards from '@/utils/songs/cardOperations';
import { findDuplicateSongMatch, indexSongsByTitle } from '@/utils/songs/duplicateSong';
import { touchedLines } from '@/utils/songs/touchedLines';
import { findVariantNotes } from '@/utils/songs/variantNotes';
import { hasUnsavedChanges, saveOpenVersion, slidesToSave } from './lyricSaving';
import { settleBeforeClosing, switchVersion } from './versionCommands';

const SONG = '[Verse 1]\nAmazing grace\nHow sweet\n\n[Chorus]\nMy chains are gone\n\n[Bridge]\nForever mine';

const state = editor.useLyricEditorStore.getState;
const uidAt = (index: number) => state().document.cards[index]?.uid ?? '';
const sketch = () =>
  state().document.cards.map(({ block, isHidden }) => `${isHidden ? '-' : ''}${block.section}`);
const hide = (index: number) =>
  editor.changeDocument((lyrics) => cards.markCards(lyrics, { isHidden: true }, uidAt(index)));

async function openSong(text = SONG) {
  const slides = chunkBlockIntoSlides(text);
  const song = {
    ...SongLibraryClient.createSong(slides, crypto.randomUUID()),
    versions: [
      { id: 'original', name: 'Original' },
      { id: 'short', name: 'Short', slides: slides.slice(0, 1) },
    ],
  };
  await SongLibraryClient.addSong(song);
  editor.seedLyricEditor(song);
  return song;
}

await ensurePronunciations();
afterEach(() => {
  vi.restoreAllMocks();
  useNotificationStore.getState().clearAll();
});

describe('the cards', () => {
  it('keep a section hidden while others split, join and move around it', async () => {
    await openSong();
    hide(1);

    editor.replaceCardText(uidAt(0), 'Amazing grace\n\n[Tag]\nHow sweet');
    expect(sketch()).toEqual(['verse', 'tag', '-chorus', 'bridge']);

    editor.changeDocument((lyrics) => cards.moveCard(lyrics, uidAt(2), uidAt(0)));
    editor.changeDocument((lyrics) => cards.duplicateCard(lyrics, uidAt(1)));
    editor.changeDocument((lyrics) => cards.deleteCard(lyrics, uidAt(4)));
    expect(sketch()).toEqual(['-chorus', 'verse', 'verse', 'tag']);

    await openSong('one\n\ntwo\n\n[Tag]\nthree');
    hide(2);
    editor.changeDocument((lyrics) => cards.changeSection(lyrics, uidAt(0), 'chorus'));
    expect(sketch()).toEqual(['chorus', '-tag']);

    await openSong('one\n\ntwo\n\nthree');
    hide(1);
    editor.changeDocument((lyrics) => cards.changeSection(lyrics, uidAt(0), 'verse'));
    expect(sketch()).toEqual(['verse', '-verse', 'verse']);
  });

  it('undo the last 100 steps, and a new edit ends redo', async () => {
    await openSong();
    for (let step = 0; step <= 100; step++) editor.replaceCardText(uidAt(0), `line ${step}`);
    for (let step = 0; step <= 100; step++) editor.undoLyricEdit();
    expect(state().document.text).toContain('line 0\n');

    editor.typeInCard(uidAt(0), 'typed');
    editor.redoLyricEdit();
    expect(state().document.text).toContain('typed');
  });

  it('undo what was typed since the last pause, and not the whole song', () => {
    const now = vi.spyOn(performance, 'now');
    editor.seedLyricEditor(null);
    for (const [index, text] of ['Be', 'Be still', 'Be still\nmy', 'Be still\nmy soul'].entries()) {
      now.mockReturnValue(index < 2 ? index * 200 : 60_000 + index * 200);
      editor.typeInCard(state().document.starter.uid, text);
    }

    editor.undoLyricEdit();
    expect(state().document.text).toContain('Be still');
    expect(state().document.text).not.toContain('my');
    editor.undoLyricEdit();
    expect(state().document.cards).toEqual([]);
    editor.redoLyricEdit();
    editor.redoLyricEdit();
    expect(state().document.text).toContain('my soul');
  });

  it('point out a chorus with one changed word', async () => {
    await openSong(
      '[Chorus]\nI will sing of Your love\n\n[Tag]\nAmen\n\n[Chorus]\nWe will sing of Your love',
    );

    expect([...findVariantNotes(state().document.cards)]).toEqual([
      [uidAt(2), { label: 'Chorus', content: 'I will sing of Your love' }],
    ]);
  });
});

describe('saving', () => {
  it.each([
    [
      'VERSE 1:\nAmazing grace\n\nCHORUS x2\nMy chains are gone\nVerse 2\nHow sweet',
      ['Verse 1:Amazing grace', 'Chorus:My chains are gone', 'Verse 2:How sweet'],
    ],
    ['Outro\nC\nAmen\nEnd', ['Outro:C/Amen/End']],
    [
      '[Chorus]\nMy chains are gone\n[Bridge]\nForever mine',
      ['Chorus:My chains are gone', 'Bridge:Forever mine'],
    ],
    [
      'Vers 1:\nGroßer Gott\n\n(Refrão)\nHeilig\n\nVERS 2\nAlles\n\nRepeat Refrão\n\nBrücke\nAmen',
      ['Verse 1:Großer Gott', 'Chorus:Heilig', 'Verse 2:Alles', 'Chorus:Heilig', 'Bridge:Amen'],
    ],
    [
      '1. Jesus loves me\n\nRefrain:\nYes\n\n2. Jesus loves me still\n\n[Refrain]',
      ['Verse 1:1. Jesus loves me', 'Chorus:Yes', 'Verse 2:2. Jesus loves me still', 'Chorus:Yes'],
    ],
    ['1\nHoly\n\n2\nHoly Lord', ['Verse 1:Holy', 'Verse 2:Holy Lord']],
    ['V1\nAmazing\n\nC\nMy chains', ['Verse 1:Amazing', 'Chorus:My chains']],
    ['1\n\n2\n\n3', [':1', ':2', ':3']],
    ['Verse 1: Amazing\n\nC: And also with you', ['Verse 1:Amazing', 'Verse 1:C: And also with you']],
    [
      '[Verse 1: Ann & Ben]\nAmazing\n\n[Chorus] (2x)\nMy chains\n\nVerse 2 (Men):\nHow sweet\n\n[Coro]\n\n[Kids: Ann]\nHey',
      ['Verse 1:Amazing', 'Chorus:My chains', 'Verse 2:How sweet', 'Chorus:My chains', ':Hey'],
    ],
    [
      'Verse\nAmazing\n\nInterlude 1:\n\nChorus\nMy chains\n\nInstrumental\n\nPost-Chorus\nOh\n\nChorus',
      ['Verse 1:Amazing', 'Chorus:My chains', ':Oh', 'Chorus:My chains'],
    ],
    [
      'Amazing\ngrace\n\nChorus:\nMy chains\n\nTwas\ngrace\n\nChorus\n\nThe Lord\nhas promised\n\n(Repeat Chorus)',
      [
        ...['Verse 1:Amazing/grace', 'Chorus:My chains', 'Verse 2:Twas/grace', 'Chorus:My chains'],
        ...['Verse 3:The Lord/has promised', 'Chorus:My chains'],
      ],
    ],
    ['2 hearts\n\n10,000 reasons', [':2 hearts', ':10,000 reasons']],
  ])('names the sections of pasted lyrics after their headings: %j', (text, slides) => {
    editor.seedLyricEditor(null);
    editor.typeInCard(state().document.starter.uid, text);

    expect(
      slidesToSave()?.map(
        ({ section, sectionNumber, lines }) =>
          `${formatSectionLabel(section, sectionNumber)}:${lines.join('/')}`,
      ),
    ).toEqual(slides);
  });

  it('keeps the slides of an imported song, and the blank one beside a corrected typo', async () => {
    const lines = ['Amazing grase', 'How sweet the sound', 'I once was lost', 'But now am found'];
    const slides: LyricSlide[] = [
      { id: 'a', lines, section: 'verse', sectionNumber: 1 },
      { id: 'b', lines: [] },
      { id: 'c', lines: lines.toReversed(), section: 'chorus' },
    ];
    const song = SongLibraryClient.createSong(slides, 'Imported');
    await SongLibraryClient.addSong(song);
    const savedLines = () => SongLibraryClient.getSong(song.id)?.slides.map((slide) => slide.lines);

    editor.seedLyricEditor(song);
    editor.changeDetails({ ccli: '22025' });
    await saveOpenVersion();
    expect(savedLines()).toEqual([lines, [], lines.toReversed()]);

    const text = state().document.cards[0]?.block.lines.join('\n') ?? '';
    editor.typeInCard(uidAt(0), text.replace('grase', 'grace'));
    await saveOpenVersion();
    expect(savedLines()).toEqual([['Amazing grace', ...lines.slice(1)], [], lines.toReversed()]);
  });

  it('takes what is still in the text box, and then finds the reopened song unchanged', async () => {
    const { id } = await openSong();
    hide(2);
    editor.changeDocument((lyrics) => cards.setLinesHidden(lyrics, ['How sweet'], true));
    editor.typeInCard(uidAt(1), 'I am free');

    expect(await saveOpenVersion()).toBe(true);
    const saved = SongLibraryClient.getSong(id);
    expect(saved?.slides.map(visibleLines)).toEqual([['Amazing grace'], ['I am free'], ['Forever mine']]);

    editor.seedLyricEditor(saved);
    expect(sketch()).toEqual(['verse', 'chorus', '-bridge']);
    expect(hasUnsavedChanges()).toBe(false);
  });

  it('asks before it drops what was typed into a song that is gone, and saves it as a new one', async () => {
    const { id } = await openSong();
    openService('');
    const groupId = (await timeline().createSongGroup({ id }, 0)) ?? '';
    SongLibraryClient.forget([id]);
    expect(hasUnsavedChanges()).toBe(false);

    editor.typeInCard(uidAt(0), 'New words');
    expect(hasUnsavedChanges()).toBe(true);
    expect(await saveOpenVersion()).toBe(true);
    expect(SongLibraryClient.getSong(id)).toBeNull();
    expect(SongLibraryClient.getSong(state().songId ?? '')).toMatchObject({
      slides: [{ lines: ['New words'] }, {}, {}],
      versions: [{}, { name: 'Short' }],
    });
    expect(timeline().groups.get(groupId)?.songMetadata?.songId).toBe(state().songId);
  });

  it('keeps its text when that cannot be saved, and says so also behind a notice that stays up', async () => {
    await openSong();
    const { document } = state();
    notify.error("Couldn't save your changes.", { sticky: true });
    vi.spyOn(SongLibraryClient, 'updateSong').mockResolvedValueOnce(false);

    expect(await saveOpenVersion()).toBe(false);
    expect(state().document).toBe(document);
    const { toasts } = useNotificationStore.getState();
    expect(toasts.map(({ message }) => message)).toEqual(["Couldn't save the song."]);
  });

  it.each([
    { answer: 'cancel', isStored: true, versionId: 'original' },
    { answer: 'discard', isStored: true, versionId: 'short' },
    { answer: 'save', isStored: true, versionId: 'short' },
    { answer: 'save', isStored: false, versionId: 'original' },
  ] as const)('before a switch: $answer, stored $isStored', async ({ answer, isStored, versionId }) => {
    const song = await openSong();
    if (!isStored) vi.spyOn(SongLibraryClient, 'updateSong').mockResolvedValue(false);
    editor.typeInCard(uidAt(0), 'New words');

    const switching = switchVersion({ song, version: { id: 'original', name: 'Original' } }, 'short');
    state().savePrompt?.answer(answer);
    await switching;

    expect(state().versionId).toBe(versionId);
    expect(state().document.text.includes('New words')).toBe(versionId === 'original');
    expect(SongLibraryClient.getSong(song.id)?.slides[0]?.lines[0] === 'New words').toBe(
      answer === 'save' && isStored,
    );
  });

  it('before closing: asks only once a new song has words, and then goes by the answer', async () => {
    editor.seedLyricEditor(null);
    expect(await settleBeforeClosing()).toBe(true);

    editor.typeInCard(state().document.starter.uid, 'New words');
    for (const answer of ['cancel', 'discard'] as const) {
      const closing = settleBeforeClosing();
      expect(state().savePrompt?.versionName).toBe('this song');
      state().savePrompt?.answer(answer);
      expect(await closing).toBe(answer === 'discard');
      expect(state().document.text).toContain('New words');
    }
  });
});

it('tells a copy of a library song from a namesake', () => {
  const songOf = (text: string) => ({ title: 'Grace (Live)', slides: chunkBlockIntoSlides(text) });
  const index = indexSongsByTitle([{ ...songOf(SONG), title: 'grace' }]);
  const texts = [SONG, SONG.replace('mine', 'Thine'), 'Grace greater than our sin', ''];

  expect(texts.map((text) => findDuplicateSongMatch(songOf(text), index)?.kind)).toEqual([
    'same',
    'similar',
    undefined,
    undefined,
  ]);
});

it('finds the lines under a caret or a selection', () => {
  expect(touchedLines('one\ntwo\nsix', 3, 3)).toEqual(['one']);
  expect(touchedLines('one\ntwo\nsix', 1, 8)).toEqual(['one', 'two']);
});
