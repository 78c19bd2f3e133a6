/*
 * Drives the assistant's actions through queueAction and judges them by the telemetry they end in
 * and by what the stores hold afterwards. Whether a show is live is mocked, and the page holds a
 * single control to point at. The chat, the conversation and the guides are reset before each
 * test.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { loadSession, startOver, useChatStore } from '@/stores/assistant/chatStore';
import { useHighlightStore } from '@/stores/assistant/highlightStore';
import { useGuideStore } from '@/stores/guides/guideStore';
import { selectIsPresentingLive } from '@/stores/live/liveSelectors';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { receiveTelemetry } from '@/utils/telemetry/emitTelemetry';
import { closeConversation } from '../conversation';
import { queueAction } from './runActions';

vi.mock('@/stores/live/liveSelectors', async (load) => ({
  ...(await load<object>()),
  selectIsPresentingLive: vi.fn(() => false),
}));

const reported = vi.fn();

/**
 * queueAction returns nothing to wait for, so this waits for the telemetry event instead. Clearing
 * the mock first keeps an earlier event from ending the wait. An undefined answer means that the
 * action was not skipped.
 */
async function run(action: string, target: string, params?: Record<string, unknown>) {
  reported.mockClear();
  queueAction({ type: 'action', action, target, params });
  await vi.waitFor(() => expect(reported).toHaveBeenCalled());
  return reported.mock.lastCall?.[0].props.reason;
}

beforeEach(() => {
  receiveTelemetry((event) => event.kind.startsWith('chat.action') && reported(event));
  vi.mocked(selectIsPresentingLive).mockReturnValue(false);
  document.body.innerHTML = '<button data-tour="topbar.settings"></button>';
  Element.prototype.checkVisibility = () => true;
  closeConversation();
  startOver();
  loadSession({ userId: 'ruth' });
  useGuideStore.getState().clearAll();
});

// The first target would break out of a quoted attribute selector. 'constructor' is a name that
// plain objects inherit, so it must not be found among the places.
it.each([
  ['highlight', 'a"], body, [b="'],
  ['highlight', ''],
  ['open', 'constructor'],
  ['dismiss', 'panel:workspace'],
])('refuses to %s %j', async (action, target) => {
  expect(await run(action, target)).toBe('invalid-target');
  expect(useHighlightStore.getState().target).toBeNull();
});

it('points at a control for as long as it is asked to, within reason', async () => {
  // Each pair holds what is asked and what is expected: a missing or non-numeric value gives the
  // usual time, 100 is raised to 500, and 60,000 is cut to 10,000.
  for (const [asked, durationMs] of [
    [undefined, 3000],
    ['long', 3000],
    [100, 500],
    [60_000, 10_000],
  ]) {
    await run('highlight', 'topbar.settings', { duration_ms: asked });
    expect(useHighlightStore.getState()).toMatchObject({ durationMs });
  }
});

it('opens, shows and points at nothing during a show, but queues a fix that asks by itself', async () => {
  vi.mocked(selectIsPresentingLive).mockReturnValue(true);
  for (const [action, target] of [
    ['open', 'settings'],
    ['highlight', 'topbar.settings'],
    ['workflow', 'setup-displays'],
  ] as const) {
    expect(await run(action, target)).toBe('presenting-live');
  }
  expect(useUnifiedStore.getState().modals.settingsOpen).toBe(false);
  // The same action kind that was refused above goes through here, because this entry is a guided
  // fix and not a tour.
  expect(await run('workflow', 'open-add-song')).toBeUndefined();
  expect(useGuideStore.getState().queue).toMatchObject([{ id: 'workflow.open-add-song' }]);
});

it('tells what must be open first', async () => {
  expect(await run('workflow', 'search-song')).toBe('precondition-failed');
  expect(useChatStore.getState().messages.at(-1)?.text).toContain('• Open the Media Browser panel');
  expect(await run('workflow', 'toString')).toBe('workflow-not-found');
});
