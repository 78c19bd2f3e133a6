/*
 * Checks, with a recorded presenter, that a change to a slide's design or words reaches the
 * screens without a further step by the operator. The slide is presented again some time after the
 * edit returns, so the expectations poll.
 */
import { expect, it } from 'vitest';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { navigation, openService, recordPresentations, timeline } from './testing/service';

it('lets a step that is under way arrive, and then shows an edit made to its slide meanwhile', async () => {
  openService('a b');
  recordPresentations();
  await navigation().goToKey('slide:a');

  const slowDesign = Promise.withResolvers<void>();
  const asked: string[] = [];
  recordPresentations({
    async presentSlide(slide) {
      asked.push(`${slide.id} ${slide.layout ?? 'unedited'}`);
      await slowDesign.promise;
      useUnifiedStore.getState().live.setCurrent(slide);
      return { status: 'presented' };
    },
  });

  // Not awaited, so that the edits land while the step is under way with `b` as it was before
  // them. `a` is no longer live once the step arrives, so only `b` is asked for again.
  void navigation().navigate('next');
  for (const id of ['a', 'b']) timeline().updateSlide(id, { layout: 'quote' });
  slowDesign.resolve();

  await expect.poll(() => asked).toEqual(['b unedited', 'b quote']);
});

it('shows the words of a licensed verse that come only once it is live', async () => {
  openService('a', { slides: { a: { textOmitted: true } } });
  recordPresentations();
  await navigation().goToKey('slide:a');

  timeline().applyRehydratedText('a', { content: 'Jesus wept.' });

  await expect.poll(() => useUnifiedStore.getState().live.current?.content).toBe('Jesus wept.');
});
