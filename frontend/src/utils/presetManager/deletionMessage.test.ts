import type { SlideV3 } from '@shared/timeline/slide';
import { expect, it } from 'vitest';
import { deletionMessage } from './deletionMessage';

it('says how many slides of the service lose their design', () => {
  const slides = ['ember', 'ember', 'harbour', 'dawn'].map(
    (presetId, index): SlideV3 => ({ id: `${index}`, kind: 'songLyrics', presetId }),
  );

  expect(deletionMessage(['advent'], slides)).toBe('This action cannot be undone.');
  expect(deletionMessage(['harbour'], slides)).toMatch(/^1 slide in this service uses it and will change/);
  expect(deletionMessage(['ember', 'harbour'], slides)).toMatch(/^3 slides in this service use them and/);
});
