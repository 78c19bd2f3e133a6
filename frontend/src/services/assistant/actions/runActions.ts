/*
 * Carries out the actions that the assistant's replies name, one after the other, and reports the
 * outcome of those it knows as telemetry. queueAction chains them, and runAction picks a handler,
 * which answers a skip reason, a detail worth reporting, or undefined for plain success. A
 * workflow is only handed to the guide store, so the chain does not wait for the operator to
 * finish it. The conversation's abort signal drops waiting actions and ends a highlight's wait or
 * a walkthrough.
 */
import type { ReplyEvent } from '@cloud/assistant';
import { clamp } from '@shared/utils/clamp';
import { WORKFLOW_REGISTRY } from '@/services/guides/workflowRegistry';
import { addNotice, closeChat } from '@/stores/assistant/chatStore';
import { useHighlightStore } from '@/stores/assistant/highlightStore';
import { useGuideStore } from '@/stores/guides/guideStore';
import { selectIsPresentingLive } from '@/stores/live/liveSelectors';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { reportLabelledError } from '@/utils/errorReporting';
import { waitForAnchor } from '@/utils/guides/anchors';
import type { TourDefinition } from '@/utils/guides/tours';
import { emitTelemetry } from '@/utils/telemetry/emitTelemetry';
import { currentConversation } from '../conversation';
import { runGuidedFix } from '../fixes/runGuidedFix';
import { dismissTarget, stopTour } from './dismissTarget';
import { openTarget } from './openTarget';
import { runWalkthrough } from './runWalkthrough';

type ActionEvent = Extract<ReplyEvent, { type: 'action' }>;
type SkipReason =
  'invalid-target' | 'presenting-live' | 'anchor-missing' | 'workflow-not-found' | 'precondition-failed';

/** Why nothing was done, or else what is worth knowing of it. */
type Outcome = SkipReason | { durationMs: number } | undefined;

/** What a reply names comes from outside, and becomes part of a selector. */
const ANCHOR_ID = /^[a-z][\w-]*(?:\.[\w-]+){0,4}$/i;
const MAX_TARGET_LENGTH = 80;

const ANCHOR_WAIT_MS = 1500;
const HIGHLIGHT_MS = { usual: 3000, least: 500, most: 10_000 };

const isPresentingLive = () => selectIsPresentingLive(useUnifiedStore.getState());

async function highlight(target: string, params: ActionEvent['params']): Promise<Outcome> {
  // Tested before the target gets near the page: 'topbar.settings' passes, while an empty string,
  // a quote or a bracket does not.
  if (!ANCHOR_ID.test(target)) return 'invalid-target';
  if (isPresentingLive()) return 'presenting-live';

  const conversation = currentConversation();
  const element = await waitForAnchor(target, { timeoutMs: ANCHOR_WAIT_MS, signal: conversation }).catch(
    () => null,
  );
  // A time-out and an abort both arrive as null, so the signal is asked first. A closed
  // conversation ends without a notice, which would otherwise land in the chat that follows.
  if (conversation.aborted) return undefined;
  if (!element) {
    addNotice("I couldn't point that out on screen — try opening the menu yourself, or ask me where it is.");
    return 'anchor-missing';
  }

  const { duration_ms: asked } = params ?? {};
  // The value comes from a reply, so anything but a number falls back to the usual time. A number
  // is held between the limits: 4200 stays, 60,000 becomes 10,000.
  const durationMs = clamp(
    typeof asked === 'number' ? asked : HIGHLIGHT_MS.usual,
    HIGHLIGHT_MS.least,
    HIGHLIGHT_MS.most,
  );
  useHighlightStore.getState().showAt(element.closest('[data-field-frame]') ?? element, durationMs);
  return { durationMs };
}

async function walkThrough(tour: TourDefinition, job: AbortSignal): Promise<void> {
  // Either the guide's own job or the conversation can end the walkthrough. The conversation is
  // the one current when the job starts, not when it was queued.
  const signal = AbortSignal.any([job, currentConversation()]);
  // It may have waited behind another guide while the show began.
  if (isPresentingLive()) return;

  closeChat();
  addNotice("I'll walk you through it. Follow the glowing button, or press ✕ to stop.");
  try {
    await runWalkthrough(tour, signal);
    addNotice("You're all set.");
  } catch (error) {
    if (signal.aborted) {
      // The operator stopping the guide gets an answer. If the conversation itself was closed,
      // nothing is said, as there is no longer a chat that it belongs to.
      if (!currentConversation().aborted) addNotice('Stopped. Ask me to show you again anytime.');
      return;
    }
    reportLabelledError('assistant.walkthrough', error);
    addNotice('Something went wrong with that walkthrough. Ask me again and I will start over.');
  }
}

function startWorkflow(target: string): SkipReason | undefined {
  const entry = WORKFLOW_REGISTRY.get(target);
  const enqueue = (run: (signal: AbortSignal) => Promise<void>) => {
    // What the operator asked for last takes the place of what they asked for before.
    useHighlightStore.getState().clear();
    stopTour();
    useGuideStore.getState().enqueue({ kind: 'workflow', id: `workflow.${target}`, run });
  };

  // It asks by itself before it touches what the screens show.
  if (entry?.kind === 'guided-fix') {
    enqueue((signal) => runGuidedFix(entry.fix, signal));
    return undefined;
  }
  // Placed before the check for an unknown name, so during a show an unknown workflow is also
  // answered with 'presenting-live'.
  if (isPresentingLive()) {
    addNotice("I can't walk you through this while you're presenting. Ask me again when you're done.");
    return 'presenting-live';
  }
  if (!entry) {
    addNotice("I can't start that walkthrough from chat. Ask me how it is done, and I'll tell you.");
    return 'workflow-not-found';
  }

  // A tour without preconditions gives an empty list and starts. Otherwise the notice lists a hint
  // for each check that fails, not just the first.
  const unmet = entry.tour.preconditions?.filter(({ check }) => !check()) ?? [];
  if (unmet.length > 0) {
    const hints = unmet.map(({ hint }) => `• ${hint}`).join('\n');
    addNotice(
      `To walk you through this, you'll need to:\n${hints}\n\nOnce you're there, ask me again and I'll guide you step by step.`,
    );
    return 'precondition-failed';
  }
  enqueue((signal) => walkThrough(entry.tour, signal));
  return undefined;
}

function open(target: string): SkipReason | undefined {
  if (isPresentingLive()) {
    addNotice("I can't open that while you're presenting. Ask me again when you're done.");
    return 'presenting-live';
  }
  return openTarget(target) ? undefined : 'invalid-target';
}

async function runAction({ action, target = '', params }: ActionEvent): Promise<void> {
  const kinds: Record<string, () => Outcome | Promise<Outcome>> = {
    dismiss: () => (dismissTarget(target) ? undefined : 'invalid-target'),
    open: () => open(target),
    workflow: () => startWorkflow(target),
    highlight: () => highlight(target, params),
  };
  // The lookup is in a plain object, so only its own keys count and an inherited name such as
  // 'constructor' is turned away. An unknown action ends here without telemetry.
  if (!Object.hasOwn(kinds, action)) return;

  // The length is checked ahead of every handler. A target of 81 characters is refused, and its
  // first 80 go into the report.
  const outcome = target.length > MAX_TARGET_LENGTH ? 'invalid-target' : await kinds[action]?.();
  const props = { action, target: target.slice(0, MAX_TARGET_LENGTH) };
  // A string is a reason for skipping. An object adds its fields to the event, and undefined adds
  // none.
  emitTelemetry(
    typeof outcome === 'string'
      ? { kind: 'chat.action.skipped', v: 1, props: { ...props, reason: outcome } }
      : { kind: 'chat.action.dispatched', v: 1, props: { ...props, ...outcome } },
  );
}

let lastAction: Promise<void> = Promise.resolve();

/** Does what a reply asks for in the workspace, one thing after the other. */
export function queueAction(event: ActionEvent): void {
  const conversation = currentConversation();
  // The conversation is noted when the action is queued and tested when its turn comes, so actions
  // left over from a closed chat do nothing. The catch keeps the chain resolved; without it, one
  // failure would block all later actions.
  lastAction = lastAction
    .then(() => (conversation.aborted ? undefined : runAction(event)))
    .catch((error) => reportLabelledError('assistant.action', error));
}
