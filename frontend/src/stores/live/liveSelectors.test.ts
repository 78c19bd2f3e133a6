/*
 * Only a lyrics slide with an output open counts as a song; a title slide, or lyrics that no
 * window shows, must count as 'other'.
 */
import { expect, test } from 'vitest';
import { useUnifiedStore } from '../unifiedStore';
import { selectLiveItemKind } from './liveSelectors';
import { startWithOutputs } from './testing/frames';

test.each([
  ['songLyrics', ['MAIN'], 'song'],
  ['songTitle', ['MAIN'], 'other'],
  ['songLyrics', [], 'other'],
] as const)('a live %s slide with the outputs %j counts as "%s"', (kind, roles, expected) => {
  startWithOutputs(...roles);
  useUnifiedStore.getState().live.setCurrent({ kind, presetId: '' });

  expect(selectLiveItemKind(useUnifiedStore.getState())).toBe(expected);
});
