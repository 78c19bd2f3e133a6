/*
 * Drives the timeline through the shared store and checks arranging, merging with presets, omitted
 * verse text and saving. `openService` starts from a sketch in which words are top-level items and
 * brackets hold a group's children, and `sketch` reads a result back in the same notation. The
 * flag for a loaded service lives outside the store and outlasts `openService`, so the last test
 * needs it still unset when it starts.
 */
import { createVerseContent } from '@shared/presets/content/contentFactories';
import { aGroup, aSlide } from '@shared/timeline/testing/timelineOf';
import { describe, expect, it, vi } from 'vitest';
import { usePresetStore } from '@/stores/presets/presetStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import {
  markSavedTimelineLoaded,
  SavedTimelineNotLoadedError,
  setSavedTimelineReopen,
} from './savedTimelineLatch';
import { navigation, openService, recordPresentations, sketch, timeline } from './testing/service';

/**
 * An unknown slide and one not merged yet both give '[]'.
 */
const shownTexts = (id = '') => JSON.stringify(timeline().getSlideV3(id)?.mergedData?.nodes ?? []);

describe('arranging', () => {
  // Top-level targets count gaps before the move: with five items, 5 is the gap after `d`, and 6
  // changes nothing. A block keeps timeline order, so `c`, `a` lands as `a c`. Within a group the
  // target is the final index instead: 0 to 2 puts `x` last.
  it.each<[string, () => void, string]>([
    ['to the end', () => timeline().reorderSlides(1, 5), 'a c G[x,y,z] d b'],
    ['past the end', () => timeline().reorderSlides(1, 6), 'a b c G[x,y,z] d'],
    ['as a block', () => timeline().moveSlidesBlock(['c', 'a'], 4), 'b G[x,y,z] a c d'],
    ['within a group', () => timeline().reorderGroupChildren('G', 0, 2), 'a b c G[y,z,x] d'],
    ['into a group', () => timeline().moveSlideIntoGroup('a', 'G', 1), 'b c G[x,a,y,z] d'],
    ['out of a group', () => timeline().ungroup('G'), 'a b c x y z d'],
    ['away, with the emptied group', () => timeline().removeMultiple(['x', 'y', 'z', 'b']), 'a c d'],
  ])('moves items %s', (_, act, expected) => {
    openService('a b c G[x,y,z] d');
    act();
    expect(sketch()).toBe(expected);
  });

  it('groups in the order given, where the earliest stood, and a rename beats the first name', () => {
    openService('a b c d');
    // The group takes the place of `b`, the earlier of the two, at index 1, although 0 is passed.
    timeline().createGroup(['d', 'b'], 0, 'First name');
    const id = timeline().timelineOrder[1] ?? '';
    timeline().renameGroup(id, ' Readings ');

    expect(sketch()).toBe(`a ${id}[d,b] c`);
    expect(timeline().getGroupV3(id)).toMatchObject({ title: 'Readings', customTitle: 'Readings' });
  });

  it('writes a batch in place, or nothing of it', () => {
    openService('a b c');
    // A child must name its group as parent. With 'other' the whole batch is refused and `b`
    // stays; with 'G' the group takes the place of `b`.
    const write = (parentId: string) =>
      timeline().writeTimelineItems({
        slides: [aSlide('x', { parentId })],
        groups: [aGroup('G', ['x'])],
        removeSlideIds: ['b'],
        topLevel: { replace: ['b'], place: { id: 'G', index: 1 } },
      });

    expect([write('other'), sketch()]).toEqual(['invalid', 'a b c']);
    expect([write('G'), sketch()]).toEqual(['written', 'a G[x] c']);
  });

  it('changes nothing while the saved service loads', () => {
    openService('a b G[x]');
    useUnifiedStore.setState({ timeline: { ...timeline(), isHydrating: true } });
    const before = timeline();

    expect(before.insertSlide(aSlide('n'), 0)).toBeUndefined();
    expect(before.insertSlideIntoGroup('G', aSlide('n'))).toBe(false);
    expect(before.writeTimelineItems({})).toBe('hydrating');
    before.updateSlide('a', { title: 'New' });
    before.reorderSlides(0, 1);
    before.removeMultiple(['a', 'b']);

    // Compared by identity: a refused change must not even make an equal copy of the state.
    expect(timeline()).toBe(before);
  });
});

describe('merging with presets', () => {
  it('merges a new slide when its preset arrives, and presents a live one again when its design changes', async () => {
    openService('');
    // With an empty cache the insert cannot merge at once, which is why no texts are expected
    // until the preset loads.
    usePresetStore.setState({ presetCache: new Map() });
    const presented = recordPresentations();

    const id =
      timeline().insertSlide(createVerseContent({ text: 'Jesus wept.', reference: 'John 11:35' }), 0) ?? '';
    expect(shownTexts(id)).toBe('[]');
    await vi.waitFor(() => expect(shownTexts(id)).toContain('Jesus wept.'));

    await navigation().navigate('next');
    timeline().updateSlide(id, { title: 'Only a name' });
    timeline().updateSlide(id, {
      payload: { type: 'verse', layout: 'verse', fields: [{ role: 'verse', text: 'Rejoice.' }] },
    });

    expect(shownTexts(id)).toContain('Rejoice.');
    // One entry comes from the step and one from the payload edit; the title edit adds none.
    await vi.waitFor(() => expect(presented).toEqual([id, id]));
  });

  it('restyles a sermon through one of its slides, but not its verses, and refuses mixed kinds', async () => {
    openService('v G[a,b,w]', {
      slides: { v: { kind: 'verse' }, w: { kind: 'verse' } },
      groups: { G: { kind: 'SERMON' } },
    });
    const { changeTimelinePreset } = timeline();

    expect(await changeTimelinePreset(['v', 'a'], 'builtin-slide')).toBe(false);
    expect(await changeTimelinePreset(['a'], 'builtin-song')).toBe(false);
    expect(await changeTimelinePreset(['a'], 'builtin-slide')).toBe(true);

    const restyled = [...timeline().slides.values(), ...timeline().groups.values()].filter(
      (item) => item.presetId === 'builtin-slide',
    );
    // `w` sits in the same group but is a verse, so it keeps its preset.
    expect(restyled.map((item) => item.id)).toEqual(['a', 'b', 'G']);
  });

  it('keeps a verse marked as omitted until text arrives', () => {
    openService('a b', { slides: { a: { textOmitted: true }, b: { textOmitted: true } } });
    timeline().setRehydrationPending(['a', 'b']);
    timeline().resolveRehydration('a', false);
    timeline().resolveRehydration('never pending', false);
    timeline().updateSlide('a', { title: 'No text yet' });
    expect(timeline().rehydration).toEqual({ pending: ['b'], failed: ['a'] });

    timeline().updateSlide('a', { content: 'Typed by hand' });
    expect(timeline().rehydration.failed).toEqual([]);
    // `a` already has typed text and refuses the fetched one; `b` is still pending and takes it.
    expect(['a', 'b'].map((id) => timeline().applyRehydratedText(id, { content: 'Fetched' }))).toEqual([
      false,
      true,
    ]);
  });
});

it('never writes over a saved service that it has not loaded', async () => {
  const saveTimeline = vi.fn().mockResolvedValue({ success: true });
  vi.stubGlobal('timelineAPI', { saveTimeline });

  openService('');
  // An empty timeline resolves without a write even before the load, while clearing is refused.
  await timeline().saveTempSlides();
  await expect(timeline().clearTempSlides()).rejects.toThrow(SavedTimelineNotLoadedError);
  openService('added');
  await expect(timeline().saveTempSlides()).rejects.toThrow(SavedTimelineNotLoadedError);
  expect(saveTimeline).not.toHaveBeenCalled();

  // Stands for the load tried again, which a save runs first: it brings 'saved' in ahead of
  // 'added' and lifts the refusal, so the write holds both.
  setSavedTimelineReopen(async () => {
    openService('saved added');
    markSavedTimelineLoaded();
  });
  await timeline().saveTempSlides();
  expect(saveTimeline.mock.lastCall?.[0].timelineOrder).toEqual(['saved', 'added']);

  saveTimeline.mockResolvedValue({ success: false, error: 'disk full' });
  await expect(timeline().saveTempSlides()).rejects.toThrow('disk full');
});
