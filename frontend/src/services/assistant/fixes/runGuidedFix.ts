/*
 * Runs one guided fix inside the chat, from waiting for a free chat to recording how it ended. The
 * fix gets a context through which it speaks, asks, acts and names its steps, and each of these
 * first checks that nobody has stopped the run. Stopping travels as a thrown FixStopped or
 * FixPostponed, so it unwinds the fix's own code up to the inner run function, which turns it into
 * an outcome. Status and telemetry are written around that, whatever the outcome.
 */
import { webPage } from '@/services/account/webApi';
import type { FixAction, FixContext, GuidedFix } from '@/services/guides/fixes/guidedFix';
import { FixStopped } from '@/services/guides/fixes/guidedFix';
import { closeChat, useChatStore } from '@/stores/assistant/chatStore';
import { useGuidedFixStatusStore } from '@/stores/assistant/guidedFixStatusStore';
import { selectIsPresentingLive } from '@/stores/live/liveSelectors';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { reportLabelledError } from '@/utils/errorReporting';
import { emitTelemetry } from '@/utils/telemetry/emitTelemetry';
import { currentConversation, whenIdle } from '../conversation';
import { askInChat, sayFixLine } from './fixConversation';

/**
 * Going over either limit throws a plain Error, which ends the fix as a failure on our side. The
 * twentieth question is still asked; the twenty-first throws. Live warnings count too, since they
 * go through ask.
 */
const MAX_OPTIONS = 4;
const MAX_QUESTIONS = 20;

type Outcome = 'fixed' | 'not-fixed' | 'stopped';

/** The operator has heard already why the fix ends. */
class FixPostponed extends Error {}

function offerHelpArticle({ slug, title }: GuidedFix['helpArticle']): void {
  const { linkChips } = useChatStore.getState();
  const url = webPage(`/help/${encodeURIComponent(slug)}`);
  // The address identifies the chip, so a fix that fails twice offers its page once.
  if (linkChips.some((chip) => chip.url === url)) return;
  useChatStore.setState({ linkChips: [...linkChips, { id: `fix:${url}`, messageId: '', title, url }] });
}

/** Leads the operator through a fix in the chat, and asks before it touches what a congregation sees. */
export async function runGuidedFix(fix: GuidedFix, job: AbortSignal): Promise<void> {
  const conversation = currentConversation();
  // Either signal stops the fix, but only the conversation's decides whether it may still speak. A
  // cancelled job can say that it stopped; a closed chat must stay silent, or the line would land
  // in the next one.
  const signal = AbortSignal.any([job, conversation]);
  /** The actions that the operator has allowed during this service. */
  const allowed = new Set<string>();
  let questionCount = 0;
  let lastStep: string | null = null;

  const setStatus = (outcome: Outcome | 'running') =>
    useGuidedFixStatusStore.setState({ status: { id: fix.id, step: lastStep, outcome } });
  const say = (text: string) => {
    if (!conversation.aborted) sayFixLine(text);
  };
  function checkStopped(): void {
    if (signal.aborted) throw new FixStopped();
  }

  async function ask<Id extends string>(
    question: string,
    options: ReadonlyArray<{ id: Id; label: string }>,
  ): Promise<Id> {
    // Checking before counting keeps a stopped fix from using up a question.
    checkStopped();
    if (options.length > MAX_OPTIONS) throw new Error(`A fix asked with ${options.length} options`);
    if (questionCount === MAX_QUESTIONS) throw new Error('A fix asked too many questions');
    questionCount += 1;

    const answer = await askInChat(question, options, signal);
    // The answer comes back from the store as a plain string. Looking it up among the options
    // gives it its narrow type again and rejects an id that was not offered.
    const chosen = options.find(({ id }) => id === answer);
    if (!chosen) throw new Error('A fix got an unexpected answer');
    return chosen.id;
  }

  /** Answers whether it had to ask. */
  async function askWhileLive({ id, liveWarning }: Pick<FixAction, 'id' | 'liveWarning'>): Promise<boolean> {
    // This is read anew for each action, so going live in the middle of a fix is noticed.
    const isPresenting = selectIsPresentingLive(useUnifiedStore.getState());
    if (!liveWarning || !isPresenting || allowed.has(id)) return false;

    const answer = await ask(`You're presenting right now. ${liveWarning}`, [
      { id: 'go', label: 'Go ahead' },
      { id: 'wait', label: 'Wait' },
    ]);
    if (answer === 'wait') {
      say("Okay, I'll leave it for now. Ask me again after the service.");
      // Throwing keeps act from reaching the action and ends the whole fix, not just this step.
      throw new FixPostponed();
    }
    // The set belongs to this run: a repeated action passes without a question, and a later fix
    // asks afresh.
    allowed.add(id);
    return true;
  }

  const context: FixContext = {
    ask,
    say(text) {
      checkStopped();
      say(text);
    },
    async act(action, ...args) {
      checkStopped();
      const askedFirst = await askWhileLive(action);
      const props = { fixId: fix.id, actionId: action.id, askedFirst };
      // Sent before the action runs, so an action that throws is counted as well.
      emitTelemetry({ kind: 'guided_fix.action_run', v: 1, props });
      return action.run(...args);
    },
    step(label) {
      checkStopped();
      lastStep = label;
      setStatus('running');
    },
    stepAside() {
      checkStopped();
      closeChat();
    },
  };

  async function run(): Promise<Outcome> {
    try {
      // A fix that starts while a reply is coming in waits here. If it is stopped meanwhile, it
      // ends without a word, as it has said nothing yet.
      await whenIdle(signal);
    } catch {
      return 'stopped';
    }

    try {
      const outcome = await fix.run(context);
      if (outcome === 'fixed') return outcome;
    } catch (error) {
      // This comes before the check for a stop because the operator has already been told; a
      // second closing line would contradict the first.
      if (error instanceof FixPostponed) return 'stopped';
      // An action may fail with an error of its own because the signal aborted under it. That
      // counts as a stop and is not reported.
      if (error instanceof FixStopped || signal.aborted) {
        say('Stopped. Ask me again anytime.');
        return 'stopped';
      }
      reportLabelledError('guidedFix.run', error);
      say('Something went wrong on our side, not yours.');
    }
    // Reached both by a fix that answers 'not-fixed' and by one that threw, after the apology
    // above.
    say("I couldn't fix this one from here. This help page goes through it step by step.");
    if (!conversation.aborted) offerHelpArticle(fix.helpArticle);
    return 'not-fixed';
  }

  setStatus('running');
  const outcome = await run();
  setStatus(outcome);
  const props = { fixId: fix.id, outcome, step: lastStep, questions: questionCount };
  emitTelemetry({ kind: 'guided_fix.ended', v: 1, props });
}
