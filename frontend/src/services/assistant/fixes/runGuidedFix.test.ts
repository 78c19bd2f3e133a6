/*
 * Runs small made-up fixes through runGuidedFix against the real chat and status stores, with the
 * live check and the web site address replaced. Each test starts a fix and, where the fix asks
 * something, waits until the question stands in the store. It then answers, cancels or closes the
 * chat as an operator would, and awaits the run. What counts is the outcome in the status store
 * and the lines left in the chat.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import type { FixAction, FixContext, GuidedFix } from '@/services/guides/fixes/guidedFix';
import {
  answerFixQuestion,
  cancelFixQuestion,
  loadSession,
  startMessage,
  startOver,
  useChatStore,
} from '@/stores/assistant/chatStore';
import { useGuidedFixStatusStore } from '@/stores/assistant/guidedFixStatusStore';
import { selectIsPresentingLive } from '@/stores/live/liveSelectors';
import { closeConversation } from '../conversation';
import { runGuidedFix } from './runGuidedFix';

// Not presenting is the default, so only the tests that switch this to true meet the live
// question.
vi.mock('@/stores/live/liveSelectors', () => ({ selectIsPresentingLive: vi.fn(() => false) }));

const said = () => useChatStore.getState().messages.map(({ text }) => text);
const outcome = () => useGuidedFixStatusStore.getState().status?.outcome;
/**
 * The question appears only after whenIdle and the fix's own steps have settled, so it has to be
 * polled for. Answering earlier would find no question to answer.
 */
const question = () => vi.waitFor(() => expect(useChatStore.getState().fixQuestion).not.toBeNull());
const YES = [{ id: 'yes', label: 'Yes' }];

/**
 * The fix has to be started without awaiting it, because the returned promise settles only once
 * its question is answered. The slug has a space so that the encoding of the help address shows.
 */
function start(run: (context: FixContext) => Promise<'fixed' | 'not-fixed'>, job = new AbortController()) {
  const fix: GuidedFix = { id: 'fix', title: 'Fix', helpArticle: { slug: 'a b', title: 'Page' }, run };
  return runGuidedFix(fix, job.signal);
}

beforeEach(() => {
  vi.stubGlobal('appAPI', { cloudSettings: { websiteUrl: 'https://orvane.example' } });
  vi.mocked(selectIsPresentingLive).mockReturnValue(false);
  // The conversation is closed first, which aborts any fix still waiting from the test before.
  // Loading the session then makes the chat idle, without which whenIdle would keep the run
  // waiting.
  closeConversation();
  startOver();
  loadSession({ userId: 'ruth' });
});

it('asks once before it changes what a congregation sees, and not for anything else', async () => {
  vi.mocked(selectIsPresentingLive).mockReturnValue(true);
  const blank: FixAction<[], void> = {
    id: 'blank',
    liveWarning: 'They go blank.',
    run: vi.fn(async () => {}),
  };
  const look: FixAction<[], void> = { id: 'look', run: vi.fn(async () => {}) };
  const done = start(async ({ act }) => {
    await act(look);
    await act(blank);
    await act(blank);
    return 'fixed';
  });

  await question();
  // The action without a liveWarning has run unasked, while the one with a warning is held back
  // until the answer.
  expect(look.run).toHaveBeenCalledOnce();
  expect(blank.run).not.toHaveBeenCalled();
  answerFixQuestion('go');
  await done;
  // The second call finds the action's id among those allowed, so two runs leave just one question
  // in the chat.
  expect(blank.run).toHaveBeenCalledTimes(2);
  expect(said()).toEqual(["You're presenting right now. They go blank.", 'Go ahead']);
});

it('leaves the screens alone when the operator would rather wait', async () => {
  vi.mocked(selectIsPresentingLive).mockReturnValue(true);
  const run = vi.fn(async () => {});
  const done = start(async ({ act }) => {
    await act({ id: 'blank', liveWarning: 'They go blank.', run });
    return 'fixed';
  });

  await question();
  answerFixQuestion('wait');
  await done;
  expect(run).not.toHaveBeenCalled();
  // The outcome is the same as for a cancelled fix, but the last line is the postponing one: no
  // "Stopped" line follows it.
  expect([outcome(), said().at(-1)]).toEqual([
    'stopped',
    "Okay, I'll leave it for now. Ask me again after the service.",
  ]);
});

// Both ways take the question out of the store, which askInChat sees as a stop and rejects with
// FixStopped.
it.each<[string, () => void]>([
  ['stops it', cancelFixQuestion],
  ['writes something else', () => void startMessage({ id: 'm', text: 'Never mind' })],
])('ends when the operator %s', async (_name, stop) => {
  const done = start(async ({ ask }) => {
    await ask('Well?', YES);
    return 'fixed';
  });
  await question();
  stop();
  await done;
  expect([outcome(), said().at(-1)]).toEqual(['stopped', 'Stopped. Ask me again anytime.']);
});

it('says nothing in the next chat', async () => {
  const done = start(async ({ ask }) => {
    await ask('Well?', YES);
    return 'fixed';
  });
  await question();
  // Closing aborts the conversation's signal before startOver empties the messages. The fix then
  // ends with its lines suppressed, so the new chat stays empty.
  closeConversation();
  startOver();
  await done;
  expect([outcome(), said()]).toEqual(['stopped', []]);
});

it('offers the help page when it fails', async () => {
  await start(async ({ ask }) => {
    // Five options are one more than a question may have, so ask throws before anything is shown
    // and the run reports an error.
    await ask('Which?', [...YES, ...YES, ...YES, ...YES, ...YES]);
    return 'fixed';
  });
  // This second failure has the same help page. The address is already among the chips, so still
  // only one chip is expected below.
  await start(async () => 'not-fixed');

  expect(outcome()).toBe('not-fixed');
  expect(said()[0]).toBe('Something went wrong on our side, not yours.');
  expect(useChatStore.getState().linkChips.map(({ url }) => url)).toEqual([
    'https://orvane.example/help/a%20b',
  ]);
});
