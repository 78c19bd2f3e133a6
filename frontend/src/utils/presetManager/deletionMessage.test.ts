/*
 * Checks the count and the wording of the warning for presets that are unused, used once, or used
 * under a shared id.
 */
import type { SlideV3 } from '@shared/timeline/slide';
import { expect, it } from 'vitest';
import { deletionMessage } from './deletionMessage';

it('says how many slides of the service lose their design', () => {
  const slides = ['ember', 'ember', 'harbour', 'dawn'].map(
    (presetId, index): SlideV3 => ({ id: `${index}`, kind: 'songLyrics', presetId }),
  );
  // The slides name it by the id that another computer gave it.
  const catalog = [{ id: 'glow', sharedId: 'ember', name: 'Ember', type: 'song' }] as const;
  // Deleting "glow" affects the two "ember" slides, and "harbour" adds one, which makes three.
  const message = (...ids: string[]) => deletionMessage(ids, slides, catalog);

  expect(message('advent')).toBe('This action cannot be undone.');
  expect(message('harbour')).toMatch(/^1 slide in this service uses it and will change/);
  expect(message('glow', 'harbour')).toMatch(/^3 slides in this service use them and/);
});
