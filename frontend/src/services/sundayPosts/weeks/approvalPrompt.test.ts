/*
 * Runs promptWeekApprovals against the app's stores, with a fake clock and a service record in
 * which no service is ever open. Before each test the show is stopped, the prompt is started for
 * one team and the settings are enabled, so that setPosts alone can bring up the question. Each
 * test then reads the outcome from the stores. The prompt is stopped afterwards, or its
 * subscriptions would react to the next test's changes.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { useAccountStore } from '@/stores/account/accountStore';
import { readTeam } from '@/stores/account/teamDocuments';
import { letShowRun } from '@/stores/live/testing/letShowRun';
import { useSundayPostsStore } from '@/stores/sundayPosts/sundayPostsStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { parseSundayPostsSettings } from '@/utils/sundayPosts/records/postSettings';
import { parseSundayPost } from '@/utils/sundayPosts/records/sundayPost';
import { promptWeekApprovals } from './approvalPrompt';

vi.mock('../../serviceRecord/serviceRecord', () => ({
  getOpenService: () => null,
  subscribeServiceStarted: () => () => {},
  subscribeServiceEnded: () => () => {},
}));

const DAY = '2027-01-10';
const draft = parseSundayPost({
  ...{ id: `service-${DAY}-post-1`, type: 'quote', status: 'draft', serviceId: `service-${DAY}` },
  ...{ dueAt: '2027-01-12T12:00:00.000Z', caption: '', pictureText: '', altText: '', rev: 1 },
  ...{ pictureUrl: 'a.jpg', flags: { checkAWord: false, guestSpeaker: false }, createdAt: '', updatedAt: '' },
});

const store = () => useSundayPostsStore.getState();
const isOpen = () => useUnifiedStore.getState().modals.sundayPostsOpen;

function setPresenting(isPresenting: boolean) {
  letShowRun(isPresenting);
  // Runs the timers that are due within ten seconds, so that an opening that was put off can
  // happen before the test looks.
  vi.advanceTimersByTime(10_000);
}

let stop: () => void;

// The day after the service and exactly 24 hours before the draft is due.
vi.useFakeTimers({ now: Date.parse('2027-01-11T12:00:00Z') });

beforeEach(() => {
  localStorage.clear();
  store().reset();
  useAccountStore.setState({ authStatus: 'ready', currentTeam: readTeam('grace', { name: 'Grace Chapel' }) });
  useUnifiedStore.getState().modals.setSundayPostsOpen(false);
  setPresenting(false);
  stop = promptWeekApprovals();
  store().setSettings(parseSundayPostsSettings({ enabled: true, speakerConfirmed: true, timeZone: 'UTC' }));
});

afterEach(() => stop());

test('a new week waits for the end of a presentation, and is then asked about once', () => {
  setPresenting(true);
  store().setPosts([draft]);
  expect(isOpen()).toBe(false);

  setPresenting(false);
  expect([isOpen(), store().weekApprovalDay]).toEqual([true, DAY]);

  store().closeWeekApproval();
  expect(isOpen()).toBe(false);
  // A new array makes the prompt ask again, but the day is already stored as asked, so nothing
  // opens.
  store().setPosts([{ ...draft, rev: 2 }]);
  vi.advanceTimersByTime(10_000);
  expect(isOpen()).toBe(false);
});

test('the question makes way for a presentation unless a post is being edited, and comes back after it', () => {
  store().setPosts([draft]);
  expect(isOpen()).toBe(true);

  store().setEditingPostId(draft.id);
  store().setEditingUnsaved(true);
  setPresenting(true);
  expect(isOpen()).toBe(true);
  // This store change alone makes the prompt try to withdraw again, because the show is still
  // running.
  store().setEditingUnsaved(false);
  expect([isOpen(), store().editingPostId]).toEqual([false, null]);

  setPresenting(false);
  expect(store().weekApprovalDay).toBe(DAY);
});
