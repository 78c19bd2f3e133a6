/*
 * Tests how songs and decks placed in the service follow edits of their library items, using the
 * stores themselves. A test places copies, edits the library, and then reads the words, titles and
 * notices in the timeline. An edit resolves once the library has it, while the service takes it
 * later, so results are polled. Where nothing may change, a test lets pending work run first and
 * then checks once. Several tests keep a slide on the screens, because such a slide outlasts the
 * edit that removes it.
 */
import type { SlideSection } from '@shared/slides/deck';
import type { SongData } from '@shared/song/song';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { toSection } from '@/services/slides/deckSections';
import {
  deckLibraryItem,
  deckTimelineSlides,
  sectionToTimelineSlides,
} from '@/services/slides/deckTimelineSlides';
import { DeckEditing } from '@/services/slides/editor/DeckEditing';
import { importSongs } from '@/services/smartImport/importSongs';
import { browserItemToSlideData } from '@/services/timeline/drops/browserItemToSlideData';
import { slideFromDropData } from '@/services/timeline/drops/slideFromDropData';
import { SlideLibraryClient } from '@/stores/library/SlideLibraryClient';
import { SongLibraryClient } from '@/stores/library/SongLibraryClient';
import { useNotificationStore } from '@/stores/notifications/notificationStore';
import { usePresetStore } from '@/stores/presets/presetStore';
import {
  navigation,
  openService,
  recordPresentations,
  shownToast,
  timeline,
} from '@/stores/timeline/testing/service';
import { clearTimelineHistory, redoTimeline, undoTimeline } from '@/stores/timelineHistory';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { finishLibraryEdits, followLibraryEdits } from './followLibraryEdits';

/**
 * An id is the position in the list, not the identity of a verse. When a line is inserted at index
 * 2, the line that was there moves from id 2 to id 3.
 */
const slidesOf = (...texts: string[]) => texts.map((text, index) => ({ id: `${index}`, lines: [text] }));

const HYMN: SongData = {
  id: 'hymn',
  title: 'Hymn',
  slides: slidesOf('Amazing grase', 'My chains are gone', 'The Lord has promised good'),
};

/**
 * Holds the unsubscribe function of the running test, and does nothing until a setup has got that
 * far.
 */
let stop = () => {};

beforeEach(async () => {
  openService('');
  recordPresentations();
  useUnifiedStore.setState(({ outputs }) => ({
    outputs: { ...outputs, registeredLocalOutputs: new Set(['MAIN']) },
  }));
  await SongLibraryClient.clear();
  await SongLibraryClient.addSong(HYMN);
  // Comes after the library is filled, so that adding the hymn is not itself taken for an edit.
  stop = followLibraryEdits();
});

afterEach(() => stop());

/**
 * Replaces the whole list of slides, so a line left out here is a verse removed from the song.
 */
const edit = (...texts: string[]) => SongLibraryClient.updateSong('hymn', { slides: slidesOf(...texts) });
const addHymn = async () => (await timeline().createSongGroup({ id: 'hymn' }, 0)) ?? '';
/**
 * Position 0 of a song group is its title slide, so the first verse is at 1. In the deck groups
 * below, the first section is at 0.
 */
const childAt = (groupId: string, position: number) =>
  timeline().getGroupChildren(groupId)[position]?.id ?? '';
/**
 * Leaves out the title slide, and so fits song groups that still have one.
 */
const wordsOf = (groupId: string) =>
  timeline()
    .getGroupChildren(groupId)
    .slice(1)
    .map((slide) => slide.content);

async function present(groupId: string, position: number): Promise<void> {
  timeline().expandGroup(groupId);
  await navigation().goToKey(`child:${groupId}:${childAt(groupId, position)}`);
}

// The edit both corrects the first verse and inserts one before the last, so the old third verse
// has to be recognised at a new position.
it('corrects every copy of the song and the slide on the screens, and one undo takes that back', async () => {
  const groups = [await addHymn(), await addHymn()];
  const [first = ''] = groups;
  await present(first, 1);
  // Recording starts again after the slide is up, so the list holds just what the edit sends to
  // the screens.
  const presented = recordPresentations();
  // Read before the edit: the corrected slide must keep its id, and be presented once more under
  // it.
  const live = childAt(first, 1);

  await edit('Amazing grace', 'My chains are gone', 'A new verse', 'The Lord has promised good');
  for (const id of groups)
    await expect
      .poll(() => wordsOf(id))
      .toEqual(['Amazing grace', 'My chains are gone', 'A new verse', 'The Lord has promised good']);
  await expect.poll(() => presented).toEqual([live]);
  expect(useUnifiedStore.getState().live.current?.content).toBe('Amazing grace');

  // One step takes back the edit in both groups. The words are checked at once, but the screens
  // follow later and are polled.
  undoTimeline();
  for (const id of groups) expect(wordsOf(id)).toEqual(HYMN.slides.flatMap(({ lines }) => lines));
  await expect.poll(() => useUnifiedStore.getState().live.current?.content).toBe('Amazing grase');
});

// The second import has the same title, so it corrects the song in the library instead of adding
// another. The direct edit after it shows that the song is still followed.
it('takes an imported correction, and the edits that follow it', async () => {
  const importHymn = (...lines: string[]) =>
    importSongs([{ title: 'Doxology', sourceApp: 'openlp', slides: lines.map((line) => [line]) }]);
  const flow = 'from whom all blessings flow';
  await importHymn('Praise Gud', flow, 'Praise him');
  const id = SongLibraryClient.getAllSongs().find(({ title }) => title === 'Doxology')?.id ?? '';
  const group = (await timeline().createSongGroup({ id }, 0)) ?? '';

  await importHymn('Praise God', flow, 'Praise him');
  await expect.poll(() => wordsOf(group)).toEqual(['Praise God', flow, 'Praise him']);
  await SongLibraryClient.updateSong(id, { slides: slidesOf('Praise God!', flow, 'Praise him') });
  await expect.poll(() => wordsOf(group)).toEqual(['Praise God!', flow, 'Praise him']);
  // A notice would mean that the service was found to differ from the library, which it does not
  // here.
  expect(shownToast()).toBeUndefined();
});

// Both weeks share a title and their first line. A match on those alone would overwrite the
// notices already placed in the service.
it('leaves the notices of this service alone when those of another week are imported under their name', async () => {
  const importNotices = (...points: string[]) =>
    importSongs([
      {
        title: 'Announcements',
        sourceApp: 'openlp',
        classification: 'other',
        slides: points.map((text) => [text]),
      },
    ]);
  await importNotices('Coffee after the service', 'Choir meets on Tuesday');
  const deck = SlideLibraryClient.getAll().find(({ title }) => title === 'Announcements');
  // The fallback satisfies the types. Were the deck not found, no children would be placed and the
  // checks below would fail.
  const item = deckLibraryItem(deck ?? { id: '', title: '' });
  const children = item.type === 'GROUP' ? item.groupData.children : [];
  const request = { groupId: deck?.id, title: 'Announcements', presetId: '', children };
  const group = (await timeline().createSermonGroup(request, 0)) ?? '';
  const shown = () =>
    timeline()
      .getGroupChildren(group)
      .map(({ payload }) => payload?.fields[0]?.text);

  const library = () => SlideLibraryClient.get(deck?.id ?? '')?.slides?.map(({ text }) => text);
  const nextWeek = ['Coffee after the service', 'Bring a friend to the picnic', 'No youth group this week'];
  await importNotices(...nextWeek);
  // Gives a pending edit the chance to arrive. A poll would pass at once here, as the expected
  // words are the ones already shown.
  await new Promise((resolve) => setTimeout(resolve));
  expect(shown()).toEqual(['Coffee after the service', 'Choir meets on Tuesday']);
  // A small correction to the newly imported week, which now resembles the library's deck far more
  // than the placed one does.
  nextWeek[1] = 'Bring a friend to the big picnic';
  await importNotices(...nextWeek);
  expect(library()).toEqual(nextWeek);

  // Each is edited by itself from then on.
  const inService = new DeckEditing({ kind: 'timeline', slideId: childAt(group, 0) });
  // The blank slide goes in after the second notice. Deleting the first then leaves that notice
  // and the blank one, whose first field has no text.
  await inService.runOp({ type: 'add', key: childAt(group, 1) });
  await inService.runOp({ type: 'delete', key: childAt(group, 0) });
  expect(library()).toEqual(nextWeek);
  const inLibrary = new DeckEditing({ kind: 'library', deckId: deck?.id ?? '' });
  // The library's three notices become four, while the service keeps its two.
  await inLibrary.runOp({ type: 'duplicate', key: inLibrary.readDeck().cards[1]?.key ?? '' });
  await new Promise((resolve) => setTimeout(resolve));
  expect(library()).toHaveLength(4);
  expect(shown()).toEqual(['Choir meets on Tuesday', undefined]);
});

// The song already has the mark when it is placed: the group keeps the full title, and just the
// title slide's text is cut to "Amazing Grace".
it('keeps the mark of a copy off the title slide', async () => {
  await SongLibraryClient.updateSong('hymn', { title: 'Amazing Grace (copy)' });
  const group = await addHymn();

  expect(timeline().getGroupV3(group)?.title).toBe('Amazing Grace (copy)');
  expect(timeline().getGroupChildren(group)[0]?.payload?.fields[0]?.text).toBe('Amazing Grace');
});

// The three copies are one with the song's name, one with that name and a copy mark, and one with
// a name of its own. The mark is carried over to the new name, and the third name is left alone.
it('renames the song and its copies, but for a name that was typed in the service', async () => {
  const groups = [await addHymn(), await addHymn(), await addHymn()];
  timeline().renameGroup(groups[1] ?? '', 'Hymn (Copy)');
  timeline().renameGroup(groups[2] ?? '', 'Hymn for the start');

  await SongLibraryClient.updateSong('hymn', { title: 'Amazing Grace' });
  await expect
    .poll(() => groups.map((id) => timeline().getGroupV3(id)?.title))
    .toEqual(['Amazing Grace', 'Amazing Grace (Copy)', 'Hymn for the start']);
});

it("renames a song's version in the service, and no undo there takes that back", async () => {
  // The slides stay the same in both calls, so the version's name is the one thing that the second
  // call changes.
  const nameVersion = (name: string) =>
    SongLibraryClient.updateSong('hymn', {
      versions: [
        { id: 'original', name: 'Original' },
        { id: 'band', name, slides: HYMN.slides },
      ],
      defaultVersionId: 'band',
    });
  await nameVersion('Band');
  const group = await addHymn();
  const header = () => timeline().getGroupV3(group)?.songMetadata?.versionName;
  expect(header()).toBe('Band');
  // Leaves the rename below as the step for undo to find.
  clearTimelineHistory();
  timeline().renameGroup(group, 'Opening');

  await nameVersion('Choir');
  await expect.poll(header).toBe('Choir');
  // Takes back "Opening", which came before the version's new name. The header must still say
  // "Choir", although it said "Band" when that step was made.
  undoTimeline();
  expect([timeline().getGroupV3(group)?.title, header()]).toEqual(['Hymn', 'Choir']);
});

it('leaves a blank slide blank when the song is renamed whose title slide was removed', async () => {
  await edit('', 'Amazing grace');
  const group = await addHymn();
  // The blank verse is now the first child, where the title slide used to be. Code that took the
  // first child for the title would write the new name into it.
  timeline().removeSlide(childAt(group, 0));

  await SongLibraryClient.updateSong('hymn', { title: 'Amazing Grace' });
  await expect.poll(() => timeline().getGroupV3(group)?.title).toBe('Amazing Grace');
  // An array is matched with its length, so this also shows that no title slide was put back.
  expect(timeline().getGroupChildren(group)).toMatchObject([
    { kind: 'songLyrics', content: '' },
    { kind: 'songLyrics', content: 'Amazing grace' },
  ]);
});

it('takes the words of an edit but not its design, and says so', async () => {
  usePresetStore.setState({ catalog: [{ id: 'red', name: 'Red', type: 'song' }] });
  const group = await addHymn();
  const design = timeline().groups.get(group)?.presetId;
  // Words and preset change in one edit: the group takes the first and refuses the second.
  await SongLibraryClient.updateSong('hymn', { defaultPreset: 'red', slides: slidesOf('Amazing grace') });

  await expect.poll(() => wordsOf(group)).toEqual(['Amazing grace']);
  expect(timeline().groups.get(group)?.presetId).toBe(design);
  expect(shownToast()?.message).toContain('keeps its design');
});

it("says that a deck's new design chosen in the library stays out of the service", async () => {
  const section = toSection({
    id: '1',
    order: 0,
    wordCount: 0,
    elements: [{ type: 'sub_point', text: 'Noah' }],
  });
  // The preset has a local id and a shared one. The group is created with "blue" and stores
  // "church-blue", so designs have to be compared across both names.
  usePresetStore.setState({
    catalog: [{ id: 'blue', sharedId: 'church-blue', name: 'Blue', type: 'slide' }],
  });
  const deck = { id: 'deck', title: 'Sermon', slides: [section], presetId: 'church-blue' };
  await SlideLibraryClient.save(deck);
  const request = { groupId: 'deck', title: 'Sermon', presetId: 'blue', children: deckTimelineSlides(deck) };
  const group = (await timeline().createSermonGroup(request, 0)) ?? '';
  expect(timeline().getGroupV3(group)?.presetId).toBe('church-blue');

  // Clears earlier notices first, so that the message returned can only come from this change.
  const notices = async (change: () => Promise<unknown>) => {
    useNotificationStore.getState().clearAll();
    await change();
    await new Promise((resolve) => setTimeout(resolve));
    return shownToast()?.message;
  };
  const choose = (presetId: string) => () => SlideLibraryClient.update('deck', { presetId });
  const kept = '"Sermon" keeps its design in the service.';
  // The group still has the blue preset, so the library's choice differs from it and a notice is
  // due.
  expect(await notices(choose('builtin-slide'))).toBe(kept);
  // The local id names the preset that the group stores by its shared id, so nothing differs and
  // nothing is said.
  expect(await notices(choose('blue'))).toBeUndefined();
  // The library follows what is chosen in the service.
  expect(await notices(() => timeline().changeTimelinePreset([group], 'builtin-slide'))).toBeUndefined();
  expect(SlideLibraryClient.get('deck')?.presetId).toBe('builtin-slide');
  // From here the slide stands alone with the built-in preset, and choosing blue in the library
  // must still be reported.
  timeline().ungroup(group);
  expect(await notices(choose('blue'))).toBe(kept);
});

// One copy gets a styled slide and a new name, the other has its first two verses swapped. A
// correction fits both, but a new verse fits only the copy that kept the song's order.
it('keeps what was made of the song in the service, and says so once if an edit is left out', async () => {
  const [styled, reordered] = [await addHymn(), await addHymn()];
  const slide = childAt(styled, 1);
  timeline().updateSlide(slide, { presetId: 'own-design' });
  timeline().renameGroup(styled, 'Opening');
  timeline().reorderGroupChildren(reordered, 1, 2);

  await edit('Amazing grace', 'My chains are gone', 'The Lord has promised good');
  await expect
    .poll(() => wordsOf(reordered))
    .toEqual(['My chains are gone', 'Amazing grace', 'The Lord has promised good']);
  // Looked up by the id from before the edit: the words were replaced on the same slide, which
  // therefore kept its own preset.
  expect(timeline().getSlideV3(slide)).toMatchObject({ content: 'Amazing grace', presetId: 'own-design' });
  expect(timeline().getGroupV3(styled)?.title).toBe('Opening');
  expect(shownToast()).toBeUndefined();

  await edit('Amazing grace', 'My chains are gone', 'The Lord has promised good', 'A new verse');
  await expect
    .poll(() => shownToast()?.message)
    .toBe('Part of "Hymn" differs in the service, and stays as it is there.');
  // Four verses here and three in the reordered copy: the new verse was taken by one and left out
  // of the other.
  expect(wordsOf(styled)).toHaveLength(4);
  expect(wordsOf(reordered)).toHaveLength(3);
});

// The third verse is on the screens when the song loses it. It stays in the group until the
// operator moves on, while the rest of the edit is taken.
it('keeps a slide that left the song until it has left the screens or the program quits', async () => {
  const group = await addHymn();
  await present(group, 3);

  await edit('Amazing grase', 'My chains are gone');
  // Comes right after the edit that removed the verse. The removal must not be lost when a newer
  // edit replaces one that is still waiting.
  await edit('Amazing grace', 'My chains are gone');
  await expect
    .poll(() => wordsOf(group))
    .toEqual(['Amazing grace', 'My chains are gone', 'The Lord has promised good']);

  await navigation().navigate('previous');
  await expect.poll(() => wordsOf(group)).toEqual(['Amazing grace', 'My chains are gone']);
  // The removal behind the operator must not shift the position: the second verse is still the
  // current one.
  expect(navigation().getCurrentItem()?.slideId).toBe(childAt(group, 2));

  await edit('Amazing grace');
  // The second verse is live and has left the song. Finishing removes it without waiting for the
  // screens, so the result can be checked without a poll.
  await finishLibraryEdits();
  expect(wordsOf(group)).toEqual(['Amazing grace']);
});

// In the first half the verse returns to the song while it is still live, which must cancel its
// pending removal. In the second half it does leave, and its late removal belongs to the undo step
// of the edit.
it('keeps a slide that the song has again before it left the screens, and undoes its removal with the edit', async () => {
  const words = HYMN.slides.flatMap(({ lines }) => lines);
  const group = await addHymn();
  await present(group, 3);
  await edit('Amazing grace', 'My chains are gone');
  // The corrected first verse is the sign that the edit was placed. The length can't show it, as
  // the live verse still stands.
  await expect.poll(() => wordsOf(group)[0]).toBe('Amazing grace');
  await edit(...words);
  await expect.poll(() => wordsOf(group)).toEqual(words);
  await navigation().navigate('previous');
  await new Promise((resolve) => setTimeout(resolve));
  expect(wordsOf(group)).toEqual(words);

  await navigation().navigate('next');
  await edit('Amazing grace', 'My chains are gone');
  await expect.poll(() => wordsOf(group)[0]).toBe('Amazing grace');
  await navigation().navigate('previous');
  await expect.poll(() => wordsOf(group)).toEqual(['Amazing grace', 'My chains are gone']);
  // A single undo restores both the old wording and the verse that went later.
  undoTimeline();
  expect(wordsOf(group)).toEqual(words);
});

// The history holds the edit and then the rename, and the verse goes after both.
it('brings such a slide back with no undo but that of its own edit', async () => {
  const group = await addHymn();
  await present(group, 3);
  await edit('Amazing grace', 'My chains are gone');
  await expect.poll(() => wordsOf(group)[0]).toBe('Amazing grace');
  timeline().renameGroup(group, 'Opening');
  await navigation().navigate('previous');
  await expect.poll(() => wordsOf(group)).toHaveLength(2);

  // The verse still stood when the rename was made, yet undoing the rename must not bring it back.
  undoTimeline();
  await expect.poll(() => wordsOf(group)).toEqual(['Amazing grace', 'My chains are gone']);
  // This step is the edit itself, so now the verse returns with the old words.
  undoTimeline();
  await new Promise((resolve) => setTimeout(resolve));
  expect(wordsOf(group)).toEqual(HYMN.slides.flatMap(({ lines }) => lines));
});

// The edit is already undone when the verse leaves the screens, so at that moment it has to stay.
it('takes that slide out again when its edit, and one after it, are redone once it has left the screens', async () => {
  const group = await addHymn();
  await present(group, 3);
  await edit('Amazing grace', 'My chains are gone');
  await expect.poll(() => wordsOf(group)[0]).toBe('Amazing grace');
  timeline().renameGroup(group, 'Opening');
  undoTimeline();
  undoTimeline();
  await navigation().navigate('previous');
  await new Promise((resolve) => setTimeout(resolve));
  expect(wordsOf(group)).toHaveLength(3);

  // Redoing the edit must remove the verse, and redoing the rename, which was made while the verse
  // still stood, must not return it.
  for (const _step of ['edit', 'rename']) {
    redoTimeline();
    await expect.poll(() => wordsOf(group)).toEqual(['Amazing grace', 'My chains are gone']);
  }
  expect(timeline().getGroupV3(group)?.title).toBe('Opening');
  undoTimeline();
  undoTimeline();
  await new Promise((resolve) => setTimeout(resolve));
  expect(wordsOf(group)).toEqual(HYMN.slides.flatMap(({ lines }) => lines));
});

// The first verse goes at once. The second is live and stays, and has to keep its place before the
// third although neither of its old neighbours in front is left in the song.
it('goes on with the next slide after one that left the song together with those before it', async () => {
  const group = await addHymn();
  await present(group, 2);

  await edit('The Lord has promised good');
  await expect.poll(() => wordsOf(group)).toEqual(['My chains are gone', 'The Lord has promised good']);
});

it('keeps that slide for good when the edit was undone meanwhile', async () => {
  const group = await addHymn();
  await present(group, 3);
  await edit('Amazing grace', 'My chains are gone');
  await expect.poll(() => wordsOf(group)[0]).toBe('Amazing grace');

  undoTimeline();
  // A new step after the undo. The removal that was pending must not be tied to it when the verse
  // leaves the screens.
  timeline().renameGroup(group, 'Opening');
  await navigation().navigate('previous');
  await new Promise((resolve) => setTimeout(resolve));
  expect(wordsOf(group)).toEqual(HYMN.slides.flatMap(({ lines }) => lines));
});

// The group shows the "short" version, so an edit of the song's own words passes it by and one of
// that version reaches it.
it('takes the words of the version that the service shows, and none once that is gone', async () => {
  const versions = [
    { id: 'original', name: 'Original' },
    { id: 'short', name: 'Short', slides: slidesOf('Amazing grase') },
  ];
  await SongLibraryClient.updateSong('hymn', { versions });
  const group = (await timeline().createSongGroup({ id: 'hymn', versionId: 'short' }, 0)) ?? '';

  await edit('Other words');
  await SongLibraryClient.updateSong('hymn', {
    versions: versions.with(1, { id: 'short', name: 'Short', slides: slidesOf('Amazing grace') }),
  });
  await expect.poll(() => wordsOf(group)).toEqual(['Amazing grace']);

  // With the version gone there is nothing to compare with. The group keeps its last words, and no
  // notice appears.
  await SongLibraryClient.updateSong('hymn', { versions: undefined });
  await new Promise((resolve) => setTimeout(resolve));
  expect(wordsOf(group)).toEqual(['Amazing grace']);
  expect(shownToast()).toBeUndefined();
});

it('leaves a song alone whose version was changed while the edit waited for a slide', async () => {
  const versions = [
    { id: 'original', name: 'Original' },
    { id: 'short', name: 'Short', slides: slidesOf('My chains are gone') },
  ];
  await SongLibraryClient.updateSong('hymn', { versions });
  const group = await addHymn();
  // Keeps the navigation unfinished until the test resolves it, and with it the edit, which waits
  // for navigation to settle.
  const loading = Promise.withResolvers<null>();
  recordPresentations({ convertToLiveSlide: () => loading.promise });
  // Not awaited here, because it can't finish before the promise above is resolved.
  const going = present(group, 1);

  await edit('Amazing grace', 'My chains are gone', 'The Lord has promised good');
  await new Promise((resolve) => setTimeout(resolve));
  // Happens between the edit and its placing. The words prepared for the old version must not land
  // on the new one.
  await timeline().swapSongVersion(group, 'short');
  loading.resolve(null);
  await going;
  await new Promise((resolve) => setTimeout(resolve));

  expect(wordsOf(group)).toEqual(['My chains are gone']);
  expect(timeline().getGroupV3(group)?.songMetadata?.versionId).toBe('short');
});

// Covers four slides in one save: one that already says the same, one to correct, one with words
// of its own, and one that is new.
it('follows a deck of the library, but for what the service says in its own words', async () => {
  const point = (id: string, text: string) =>
    toSection({ id, order: 0, wordCount: 0, elements: [{ type: 'sub_point', text }] });
  const save = (...slides: SlideSection[]) =>
    SlideLibraryClient.save({ id: 'deck', title: 'Sermon', slides });
  // Reads the group that is declared further down, so it may be called only after that.
  const shown = () =>
    timeline()
      .getGroupChildren(group)
      .map((slide) => slide.payload?.fields[0]?.text);
  const write = async (slideId: string, text: string) => {
    const editing = new DeckEditing({ kind: 'timeline', slideId });
    await editing.runOp({ type: 'setText', key: slideId, role: 'slide-body', text });
  };

  await save(point('1', 'Noah'), point('2', 'the arkk'), point('3', 'the flood'));
  const item = deckLibraryItem(SlideLibraryClient.get('deck') ?? { id: '', title: '' });
  const children = item.type === 'GROUP' ? item.groupData.children : [];
  const request = { groupId: 'deck', title: 'Sermon', presetId: 'own-design', children };
  const group = (await timeline().createSermonGroup(request, 0)) ?? '';
  await write(childAt(group, 0), 'Noah, a just man');

  const [own] = sectionToTimelineSlides(point('3', 'The waters'), { presetId: '' });
  // Written straight to the timeline and not through the deck editor, so the library still says
  // "the flood" while the service says "The waters".
  timeline().updateSlide(childAt(group, 2), {
    content: own?.content,
    payload: own?.payload,
    metadata: own?.metadata,
  });
  await save(
    point('1', 'Noah, a just man'),
    point('2', 'the ark'),
    point('3', 'the Flood'),
    point('4', 'a dove'),
  );
  await expect.poll(shown).toEqual(['Noah, a just man', 'the ark', 'The waters', 'a dove']);
  // The new slide takes the preset of the group it joins.
  expect(timeline().getSlideV3(childAt(group, 3))?.presetId).toBe('own-design');

  // The service's own words stay its own.
  await write(childAt(group, 2), 'The waters rise');
  // Editing that slide in the service leaves the library's wording untouched.
  expect(SlideLibraryClient.get('deck')?.slides?.[2]?.text).toBe('the Flood');

  // A new title must not serve as an occasion to bring the library's words in.
  const before = shown();
  await SlideLibraryClient.update('deck', { title: 'The flood' });
  await expect.poll(() => timeline().getGroupV3(group)?.title).toBe('The flood');
  expect(shown()).toEqual(before);
});

it('brings a deck that is edited in one place of the service to its others, in one undo step', async () => {
  const section = (id: string, text: string) =>
    toSection({ id, order: 0, wordCount: 0, elements: [{ type: 'sub_point', text }] });
  await SlideLibraryClient.save({
    id: 'deck',
    title: 'Sermon',
    slides: [section('1', 'Noah'), section('2', 'an arkk')],
  });
  const deck = SlideLibraryClient.get('deck');
  const addDeck = async () =>
    (await timeline().createSermonGroup(
      { groupId: 'deck', title: 'Sermon', children: deck ? deckTimelineSlides(deck) : [] },
      0,
    )) ?? '';
  const groups = [await addDeck(), await addDeck(), await addDeck()];
  // The id is read while the slide is still in its group, as it can't be found by position after
  // ungrouping.
  const alone = childAt(groups[2] ?? '', 1);
  timeline().ungroup(groups[2] ?? '');
  clearTimelineHistory();

  const shown = () => [
    ...groups.slice(0, 2).map((id) =>
      timeline()
        .getGroupChildren(id)
        .map(({ content }) => content)
        .join(),
    ),
    timeline().getSlideV3(alone)?.content,
  ];
  const key = childAt(groups[0] ?? '', 1);
  const editing = new DeckEditing({ kind: 'timeline', slideId: key });
  await editing.runOp({ type: 'setText', key, role: 'slide-body', text: 'an ark' });
  // The expected contents of the two groups and the lone slide, before and after: "Noah,an arkk"
  // twice and "an arkk", then the same with "an ark".
  const [placed, corrected] = ['an arkk', 'an ark'].map((text) => [`Noah,${text}`, `Noah,${text}`, text]);
  expect(shown()).toEqual(corrected);

  // One undo reverts all three places at once. The library follows later, so it is polled.
  undoTimeline();
  expect(shown()).toEqual(placed);
  await expect.poll(() => SlideLibraryClient.get('deck')?.slides).toEqual(deck?.slides);
  redoTimeline();
  expect(shown()).toEqual(corrected);
  // The editor's own undo has to reach the other copies just as the timeline's does.
  await editing.undo();
  expect(shown()).toEqual(placed);

  // The cloud takes back what a role may not edit.
  for (const text of ['an ark', 'the ark']) {
    await editing.runOp({ type: 'setText', key, role: 'slide-body', text });
    // Puts the library back to its first words after each edit. The second edit must therefore
    // find the other copies by what the service says, not by what the library says.
    await SlideLibraryClient.update('deck', { slides: deck?.slides }, { isFromService: true });
  }
  expect(shown()).toEqual(['Noah,the ark', 'Noah,the ark', 'the ark']);
  // Goes back one edit, to "an ark", and not to the wording that the library was given again.
  await editing.undo();
  expect(shown()).toEqual(corrected);

  await editing.runOp({ type: 'duplicate', key: childAt(groups[0] ?? '', 0) });
  // The library no longer has the duplicated slide, yet writing to it and deleting it must still
  // reach its counterpart in the second group.
  await SlideLibraryClient.update('deck', { slides: deck?.slides }, { isFromService: true });
  const added = childAt(groups[0] ?? '', 1);
  await editing.runOp({ type: 'setText', key: added, role: 'slide-body', text: 'his sons' });
  expect(shown()).toEqual(['Noah,his sons,an ark', 'Noah,his sons,an ark', 'an ark']);
  await editing.runOp({ type: 'delete', key: added });
  expect(shown()).toEqual(corrected);
});

// Three sections with equal text can be told apart by their section ids alone.
it('knows slides of a deck apart that say the same', async () => {
  const slides = ['1', '2', '3'].map((id) =>
    toSection({ id, order: 0, wordCount: 0, elements: [{ type: 'sub_point', text: 'Prayer' }] }),
  );
  const deck = { id: 'deck', title: 'Sermon', slides };
  await SlideLibraryClient.save(deck);
  const request = { groupId: 'deck', title: 'Sermon', children: deckTimelineSlides(deck) };
  const groups = [
    await timeline().createSermonGroup(request, 0),
    await timeline().createSermonGroup(request, 0),
  ].map((id = '') => id);
  const [first = '', second = ''] = groups;

  const library = new DeckEditing({ kind: 'library', deckId: 'deck' });
  await library.runOp({ type: 'delete', key: '1' });
  // Sections 2 and 3 are left after the deletion, and this puts them in the order 3, 2.
  await library.runOp({ type: 'move', key: '3', beforeKey: '2' });
  // Compares the id, since the text would be "Prayer" in either order.
  await expect.poll(() => timeline().getGroupChildren(second)[0]?.metadata?.sectionId).toBe('3');

  const key = childAt(first, 0);
  await new DeckEditing({ kind: 'timeline', slideId: key }).runOp({
    type: 'setText',
    key,
    role: 'slide-body',
    text: 'Amen',
  });
  // The slide written to was section 3, now the first in the deck. A match by text could have
  // changed section 2 instead.
  expect(SlideLibraryClient.get('deck')?.slides?.map(({ text }) => text)).toEqual(['Amen', 'Prayer']);
  for (const id of groups)
    expect(
      timeline()
        .getGroupChildren(id)
        .map(({ content }) => content),
    ).toEqual(['Amen', 'Prayer']);
});

it('follows an old deck without sections, which stands as one slide in the service', async () => {
  await SlideLibraryClient.save({ id: 'old', title: 'Welcome', content: 'Cofee at ten' });
  const deck = SlideLibraryClient.get('old');
  // Goes through the same steps as a drop from the sidebar, which make one slide out of the deck's
  // title and content.
  const data = browserItemToSlideData({
    item: { id: 'old', kind: 'slide', title: 'Welcome', content: deck?.content },
    sourceType: 'sidebar',
  });
  const slide = slideFromDropData(data);
  const id = (slide && timeline().insertSlide(slide, 0)) ?? '';

  const editing = new DeckEditing({ kind: 'library', deckId: 'old' });
  // The second edit shows that the slide is still recognised once its words have changed. The deck
  // has no sections, so its own id serves as the key.
  for (const text of ['Coffee at ten', 'Tea']) {
    await editing.runOp({ type: 'setText', key: 'old', role: 'slide-body', text });
    await expect
      .poll(() =>
        timeline()
          .getSlideV3(id)
          ?.payload?.fields.map((field) => field.text),
      )
      .toEqual(['Welcome', text]);
  }
  expect(shownToast()).toBeUndefined();
});

// Each row gives the facts added to the library's song and whether the placed group should then be
// recognised as that song.
it.each([
  ['by the id that the church shares', { sharedId: 'theirs' }, true],
  ['by an id of before, with title and CCLI number', { ccli: '22025' }, true],
  ['by an id of before, with another number', { ccli: '1234' }, false],
])('corrects a song that a service from another computer names %s', async (_case, facts, isFound) => {
  const group = await addHymn();
  // Replaces the song id in the placed groups with one that the library doesn't use as an id, so
  // the plain lookup by id can't succeed.
  timeline().writeTimelineItems({
    groups: [...timeline().groups.values()].map((each) => ({
      ...each,
      songMetadata: { ...each.songMetadata, songId: 'theirs', ccli: '22025' },
    })),
  });
  // In the second row the number equals the group's "22025" and the titles agree. In the third it
  // is "1234", and the equal title alone must not be enough.
  await SongLibraryClient.saveAll([{ ...HYMN, ...facts }]);

  await edit('Amazing grace');
  // Awaits the waiting edits, so the row in which nothing may change can be checked as reliably as
  // the others.
  await finishLibraryEdits();
  expect(wordsOf(group)[0]).toBe(isFound ? 'Amazing grace' : 'Amazing grase');
});
