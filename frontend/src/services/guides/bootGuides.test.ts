/*
 * Runs the start of the guides against a stubbed bridge and fake timers, and checks which cards
 * wait in the guide store and in what order. The stores are shared by the tests, so settings and
 * bridge are put back before each one, and a test that starts the guides also stops them.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { useAccountStore } from '@/stores/account/accountStore';
import { useGuideStore } from '@/stores/guides/guideStore';
import { DEFAULT_SETTINGS } from '@/stores/settings/settings';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { isBootGuidePending } from './bootGuides';
import { startGuides } from './startGuides';
import { pickWhatsNewEntry } from './whatsNew';

const bridge = {
  cloudSettings: {},
  update: { getVersion: async () => '0.1.0' },
  screens: { getDisplays: vi.fn(async () => [{ id: 1, isPrimary: true }, { id: 2 }]) },
};
/**
 * With no active card and an empty queue this gives [undefined], which is how the tests below
 * spell "nothing waits".
 */
const waiting = () => {
  const { active, queue } = useGuideStore.getState();
  return [active, ...queue].map((guide) => guide?.kind);
};
const usable = (isUsable: boolean) =>
  useAccountStore.setState({ authStatus: isUsable ? 'guest' : 'unauthenticated' });

vi.useFakeTimers();

beforeEach(() => {
  vi.stubGlobal('appAPI', bridge);
  bridge.cloudSettings = {};
  useUnifiedStore.setState((state) => ({
    settings: { ...state.settings, ...DEFAULT_SETTINGS },
    init: { ...state.init, status: 'ready' },
  }));
});

test('the guides wait until the workspace has been usable for a moment, also after it was lost once', async () => {
  usable(false);
  const stop = startGuides();
  usable(true);
  // One second is too short for the guides to begin. The two seconds after the loss show that the
  // first wait does not run on in the background, and the 1500 ms further down that a new one
  // starts from zero.
  await vi.advanceTimersByTimeAsync(1000);
  usable(false);
  await vi.advanceTimersByTimeAsync(2000);
  expect(waiting()).toEqual([undefined]);
  expect(isBootGuidePending()).toBe(true);

  usable(true);
  await vi.advanceTimersByTimeAsync(1500);
  expect(waiting()).toEqual(['welcome']);
  expect(useGuideStore.getState().active).toMatchObject({ appVersion: '0.1.0', offerScreenStep: true });

  stop();
  expect(waiting()).toEqual([undefined]);
});

test('only services that are set up ask for consent', async () => {
  bridge.cloudSettings = { websiteUrl: 'https://church.example', webApiUrl: 'https://api.church.example' };
  usable(true);
  const stop = startGuides();
  await vi.advanceTimersByTimeAsync(1500);
  expect(waiting()).toEqual(['legal', 'consent', 'welcome']);
  stop();
});

test('a note tells of the newest release that has not been seen', () => {
  const entries = ['1.4.0', '1.5.0', '1.6.0'].map((version) => ({ version, title: '', bullets: [] }));
  const pick = (lastSeen: string | null) => pickWhatsNewEntry('1.5.2', lastSeen, entries)?.version;
  // The app runs 1.5.2, so 1.6.0 is too new to be told of. Whoever saw 1.4.0 gets 1.5.0, whoever
  // saw 1.5.0 gets nothing, and without a last seen version only the newest fitting note comes.
  expect([pick('1.4.0'), pick('1.5.0'), pick(null)]).toEqual(['1.5.0', undefined, '1.5.0']);
});
