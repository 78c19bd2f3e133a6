/*
 * Drives the guide store through its public calls, against the real settings store, and reads back
 * which guide is active and what the settings remember. A request enters through `enqueue`, but
 * nothing opens until `setAppReady`; from then on, closing one guide opens the next that is still
 * due. Both stores are shared by the tests, so they are reset before each one.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { BUILT_IN_TOURS } from '@/utils/guides/tours';
import { DEFAULT_SETTINGS } from '../settings/settings';
import { useUnifiedStore } from '../unifiedStore';
import { compareDottedVersions, deferRecordingQuestion, isGuideDone } from './guideMarks';
import type { GuideRequest } from './guideRequests';
import { useGuideStore } from './guideStore';
import { waitForNext, waitForRetry } from './workflowPresses';

const LEGAL: GuideRequest = { kind: 'legal', id: 'guide.legal', tosVersion: '2', appVersion: null };
const CONSENT: GuideRequest = { kind: 'consent', id: 'guide.consent' };
const WELCOME: GuideRequest = {
  kind: 'welcome',
  id: 'guide.welcome',
  appVersion: '1.2.0',
  offerScreenStep: false,
};
const TIP: GuideRequest = { kind: 'hint', id: 'tip', anchorId: 'timeline.strip' };
const TOUR: GuideRequest = { kind: 'tour', id: 'first-launch', tour: BUILT_IN_TOURS['first-launch'] };

const guides = useGuideStore.getState;
const settings = () => useUnifiedStore.getState().settings;
const activeId = () => guides().active?.id;

beforeEach(() => {
  vi.stubGlobal('appAPI', { legal: { recordAcceptance: async () => {} } });
  // Also sets `appReady` back to false, so guides only queue up until a test calls `setAppReady`.
  guides().clearAll();
  // Spreading the defaults over the slice keeps its actions. Teams deferred with "later" live
  // outside the settings and survive this reset.
  useUnifiedStore.setState((state) => ({ settings: { ...state.settings, ...DEFAULT_SETTINGS } }));
});

test('the questions of the start go first, one at a time and in their order', () => {
  guides().enqueue(TIP);
  // Each boot guide goes behind the last boot guide, or to index 0 if there is none, so the tip
  // queued first ends up fourth.
  for (const guide of [LEGAL, CONSENT, WELCOME]) expect(guides().enqueue(guide, { boot: true })).toBe(true);
  // `force` skips the check for guides already seen, not the one for an id that waits already.
  expect(guides().enqueue(CONSENT, { force: true })).toBe(false);
  expect(activeId()).toBeUndefined();

  guides().setAppReady();
  expect(activeId()).toBe('guide.legal');
  guides().dismiss();
  expect(activeId()).toBe('guide.legal');

  // Answered in the settings meanwhile, so the question is passed over.
  settings().setTelemetryConsent('opted-out');
  settings().acceptTerms('2', null);
  guides().complete();
  expect(activeId()).toBe('guide.welcome');
  // Written when the welcome opens, not when it is completed.
  expect(settings().guides.lastWhatsNewVersion).toBe('1.2.0');

  guides().enqueue(TOUR, { front: true });
  guides().complete();
  expect(activeId()).toBe('first-launch');
  guides().dismiss();
  expect(activeId()).toBe('tip');
});

test('a guide counts as seen once it has opened, and returns only when it is forced', () => {
  guides().setAppReady();
  guides().enqueue(TOUR);
  guides().prev();
  expect(guides().stepIndex).toBe(0);
  guides().next();
  guides().dismiss();
  expect(guides().enqueue(TOUR)).toBe(false);

  expect(guides().enqueue(TOUR, { force: true })).toBe(true);
  // One press per step: the last one finds no further step and completes the tour.
  for (const _step of BUILT_IN_TOURS['first-launch'].steps) guides().next();
  expect(guides().active).toBeNull();
  // The count rose to 1 at the first opening. The forced replay adds nothing, since the tour was
  // already done by then.
  expect(settings().tours).toMatchObject({
    completed: { 'first-launch': { version: 1 } },
    dismissed: { 'first-launch': 1 },
  });
});

test('a church is asked again about recordings after a new wording, and not after "later"', () => {
  const ask = (teamId: string, version: string) =>
    !isGuideDone({ kind: 'recording-consent', id: teamId, teamId, version });
  expect(ask('grace', 'r1')).toBe(true);

  settings().recordRecordingConsentChoice('grace', 'dont_keep', 'r1');
  expect([ask('grace', 'r1'), ask('grace', 'r2')]).toEqual([false, true]);

  // Deferral is remembered by team alone, whatever the version.
  deferRecordingQuestion('grace', 'r2');
  expect(ask('grace', 'r2')).toBe(false);
});

test.each([
  ['1.2', '1.2.0', 0],
  ['1.10', '1.9', 1],
  ['1.3-beta', '1.3.1', -1],
  ['x.1', '0.1', 0],
])('version %s against %s', (a, b, sign) => {
  expect(Math.sign(compareDottedVersions(a, b))).toBe(sign);
});

test('a walk-through waits for the operator, ends with its signal, and is not started long after', async () => {
  const ended = vi.fn();
  const run = vi.fn(async (signal: AbortSignal) => {
    await waitForNext(signal);
    guides().setWorkflowStep(1, { title: '', labels: [], advance: 'manual', status: 'lost' });
    await waitForRetry(signal).catch(({ name }) => ended(name));
  });
  const walk: GuideRequest = { kind: 'workflow', id: 'workflow.search-song', run };
  guides().setAppReady();
  guides().enqueue(walk);
  // `run` reaches its first wait before `enqueue` returns, so this press finds a waiter; without
  // one it would be lost.
  guides().next();
  await vi.waitFor(() => expect(guides().stepIndex).toBe(1));
  guides().nudge();
  expect(guides().workflow?.nudge).toBe(1);

  guides().enqueue(TIP);
  guides().dismiss();
  await vi.waitFor(() => expect(ended).toHaveBeenCalledWith('AbortError'));
  expect(activeId()).toBe('tip');

  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  guides().enqueue(walk);
  // Fake timers move `Date.now()` too, so the walk-through has waited 181 s against a limit of 180
  // s and is dropped when the tip closes.
  vi.advanceTimersByTime(181_000);
  guides().dismiss();
  expect([guides().active, run.mock.calls.length]).toEqual([null, 1]);
});
