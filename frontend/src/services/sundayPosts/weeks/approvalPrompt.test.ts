import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { useAccountStore } from '@/stores/account/accountStore';
import { readTeam } from '@/stores/account/teamDocuments';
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

function setLive(isLive: boolean) {
  useUnifiedStore.setState(({ outputs, live }) => ({
    outputs: { ...outputs, registeredLocalOutputs: new Set(isLive ? ['MAIN'] : []) },
    live: { ...live, isPresenting: isLive },
  }));
}

let stop: () => void;

beforeEach(() => {
  vi.useFakeTimers({ now: Date.parse('2027-01-11T12:00:00Z'), toFake: ['Date'] });
  localStorage.clear();
  store().reset();
  useAccountStore.setState({ currentTeam: readTeam('grace', { name: 'Grace Chapel' }) });
  useUnifiedStore.getState().modals.setSundayPostsOpen(false);
  setLive(false);
  stop = promptWeekApprovals();
  store().setSettings(parseSundayPostsSettings({ enabled: true, speakerConfirmed: true, timeZone: 'UTC' }));
});

afterEach(() => stop());

test('a new week waits for the end of a presentation, and is then asked about once', () => {
  setLive(true);
  store().setPosts([draft]);
  expect(isOpen()).toBe(false);

  setLive(false);
  expect([isOpen(), store().weekApprovalDay]).toEqual([true, DAY]);

  store().closeWeekApproval();
  useUnifiedStore.getState().modals.setSundayPostsOpen(false);
  store().setPosts([{ ...draft, rev: 2 }]);
  expect(isOpen()).toBe(false);
});

test('the question makes way for a presentation unless a post is being edited, and comes back after it', () => {
  store().setPosts([draft]);
  expect(isOpen()).toBe(true);

  store().setEditingPostId(draft.id);
  store().setEditingUnsaved(true);
  setLive(true);
  expect(isOpen()).toBe(true);
  store().setEditingUnsaved(false);
  expect([isOpen(), store().editingPostId]).toEqual([false, null]);

  setLive(false);
  expect(store().weekApprovalDay).toBe(DAY);
});
