/*
 * Checks what undo and redo do beyond restoring records: to the live slide, to open groups, to
 * video looping and to slides sent by a phone. Each test opens a small service from a sketch,
 * where G(a) is an open group and G[a] a closed one, and compares the sketch or the presented
 * slides afterwards.
 */
import { expect, it } from 'vitest';
import {
  commitPendingTimelineHistory,
  keepThroughUndo,
  redoTimeline,
  undoTimeline,
} from '@/stores/timelineHistory';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { navigation, openService, recordPresentations, sketch, timeline } from './testing/service';

const liveWords = () => useUnifiedStore.getState().live.current?.content;

it('takes an undone edit off the screens, and leaves them alone when another slide changes', async () => {
  openService('a b', { slides: { a: { content: 'Grace' } } });
  const presented = recordPresentations();
  await navigation().goToKey('slide:a');

  const fields = [{ role: 'slide-body', text: 'Grcae' } as const];
  timeline().updateSlide('a', { content: 'Grcae', payload: { type: 'slide', layout: 'body', fields } });
  await expect.poll(liveWords).toBe('Grcae');
  // Closes the text edit as a step of its own, so the first undo below brings back b and only the
  // second restores the words.
  commitPendingTimelineHistory();
  timeline().removeSlide('b');

  undoTimeline();
  undoTimeline();
  await expect.poll(liveWords).toBe('Grace');
  redoTimeline();
  await expect.poll(liveWords).toBe('Grcae');
  // Grace, Grcae, Grace and Grcae again: removing b and bringing it back presented nothing.
  expect(presented).toHaveLength(4);
});

it('leaves groups open or closed as they are now, and brings a removed one back at rest', () => {
  openService('G[a] H(b) K[c]', { groups: { K: { animationPhase: 'collapsing', renderChildren: true } } });
  timeline().removeSlide('K');
  timeline().expandGroup('G');
  timeline().collapseGroup('H');

  undoTimeline();

  expect(sketch()).toBe('G(a) H[b] K[c]');
  expect(timeline().getGroupV3('K')?.animationPhase).toBe('collapsed');
});

it.each([
  ['its group', ['G']],
  ['the whole service', ['a', 'G', 'e']],
])('goes on from the live slide once the removal of %s is undone', async (_what, removedIds) => {
  openService('a G(b,c,d) e');
  const presented = recordPresentations();
  await navigation().goToKey('child:G:c');

  timeline().removeMultiple(removedIds);
  undoTimeline();
  await navigation().navigate('next');

  // The step after the undo leads from c to d, and the undo itself does not present c a second
  // time.
  expect(presented).toEqual(['c', 'd']);
});

it('keeps a video set to play once when an earlier change is undone', () => {
  openService('a b', { slides: { a: { kind: 'media', mediaType: 'video' } } });
  timeline().removeSlide('b');
  timeline().setVideoLoop('a', false);

  // Takes back the removal of b, although the loop was changed after it.
  undoTimeline();

  expect([sketch(), timeline().slides.get('a')?.loopVideo]).toEqual(['a b', false]);
});

it('leaves what a phone has sent where it is, and takes back the edit before it', () => {
  openService('a b');
  timeline().removeSlide('b');
  commitPendingTimelineHistory();
  const phone = timeline().insertSlide({ id: '', kind: 'slide', presetId: '' }, 1) ?? '';
  keepThroughUndo([phone]);

  undoTimeline();
  expect(sketch()).toBe(`a ${phone} b`);
  redoTimeline();
  // The redo removes b again but keeps the phone's slide, which belongs to neither step.
  expect(sketch()).toBe(`a ${phone}`);

  // Removing the phone's slide is an ordinary step, which can be undone and redone.
  timeline().removeSlide(phone);
  undoTimeline();
  expect(sketch()).toBe(`a ${phone}`);
  redoTimeline();
  expect(sketch()).toBe('a');
});
