/*
 * Checks that the permission line of song titles follows the licence number of the signed-in team,
 * and that it stands still while a show runs.
 */
import type { SlideV3 } from '@shared/timeline/slide';
import { expect, test } from 'vitest';
import { useAccountStore } from '@/stores/account/accountStore';
import { readTeam } from '@/stores/account/teamDocuments';
import { letShowRun } from '@/stores/live/testing/letShowRun';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { keepLicenseLine } from './licenseLine';

const titleSlide = (text: string): SlideV3 => ({
  id: text,
  kind: 'songTitle',
  presetId: 'song',
  payload: { type: 'song', layout: 'song-title', fields: [{ role: 'song-copyright', text }] },
});

test('the songs in the service name the licence of the church that has just signed in, but not during a show', () => {
  const slides = ['Used by Permission.', 'Public Domain'].map(titleSlide);
  useUnifiedStore.setState(({ timeline }) => ({
    timeline: { ...timeline, slides: new Map(slides.map((slide) => [slide.id, slide])) },
  }));
  const stop = keepLicenseLine();

  useAccountStore.setState({ currentTeam: readTeam('grace', { ccliLicenseNumber: '4711' }) });
  const texts = () =>
    [...useUnifiedStore.getState().timeline.slides.values()].map(({ payload }) => payload?.fields[0]?.text);
  // The new number is there right after the account changes, without any waiting, and a song in
  // the public domain gets none.
  expect(texts()).toEqual(['Used by Permission. CCLI License #4711', 'Public Domain']);

  letShowRun(true);
  // The change is noticed during the show, but its work is put off, so the slide still carries
  // 4711.
  useAccountStore.setState({ currentTeam: readTeam('grace', { ccliLicenseNumber: '4712' }) });
  expect(texts()[0]).toContain('4711');
  // Also drops the work that is still waiting for the show to end.
  stop();
});
