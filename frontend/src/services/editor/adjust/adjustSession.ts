/*
 * Runs the editing session in which an operator adjusts one picture or video of a design. Opening
 * puts a session in the store and watches the editor. Values change only the session until it is
 * closed, when a save makes the adjusted media and writes it to the node. The watch applies the
 * edit when the node is deselected and cancels it when its media changes. At most one session
 * exists, and whatever finishes late must first check that its session is still the current one.
 */
import {
  type AdjustKey,
  type AdjustValues,
  adjustValuesEqual,
  isNeutralAdjust,
  normalizeAdjustValues,
} from '@shared/media/adjust/adjustValues';
import { canAdjustNode, readImageAdjust } from '@shared/media/adjust/nodeAdjust';
import type { PresetNode } from '@shared/presets/node';
import { clamp } from '@shared/utils/clamp';
import { isAdjustSupported } from '@/services/adjust/adjustSupport';
import { type AdjustSession, useAdjustStore } from '@/stores/editor/adjustStore';
import { findNode } from '@/stores/editor/editorSelectors';
import { useEditorStore } from '@/stores/editor/editorStore';
import { notify, notifyError } from '@/stores/notifications/notify';
import type { NodeChanges } from '@/utils/editor/document/links';
import type { SaveRefusal } from '@/utils/editor/document/saveRules';
import { createRendererLogger } from '@/utils/logger';
import { updateNodes } from '../commands/nodeCommands';
import { selectNodes, showNode } from '../commands/selectionCommands';
import { saveAdjustedMedia } from './saveAdjustedMedia';

/**
 * One fixed id, so that cancelAdjust can take the message down when the session ends.
 */
const FAILURE_TOAST = 'preset-adjust-error';

const log = createRendererLogger('AdjustMedia');

/** Ends the watch on the session's node. Each session has its own, so it also tells sessions apart. */
let stopWatching: (() => void) | undefined;
/**
 * The latest save, shared with callers who ask to close while it is still running.
 */
let saving = Promise.resolve();

const currentSession = () => useAdjustStore.getState().session;
const shownMediaOf = (node: PresetNode | undefined) => node?.videoSrc ?? node?.src;

/**
 * Does nothing when no session is open, so late or stray calls cannot create one.
 */
function changeSession(changes: Partial<AdjustSession>): void {
  useAdjustStore.setState(({ session }) => ({ session: session && { ...session, ...changes } }));
}

/** Ends the session without changing the design. A save that is under way is dropped. */
export function cancelAdjust(): void {
  stopWatching?.();
  stopWatching = undefined;
  useAdjustStore.setState({ session: null });
  notify.dismiss(FAILURE_TOAST);
}

export function openAdjust(nodeId: string): void {
  const node = findNode(nodeId);
  // A node that was adjusted before shows a copy. Starting from the recorded original keeps
  // adjustments from piling up on one another.
  const originalSrc = readImageAdjust(node)?.src ?? shownMediaOf(node);
  const isBusy = currentSession()?.status === 'saving';
  if (!node || isBusy || !canAdjustNode(node) || !isAdjustSupported()) return;
  if (!originalSrc) {
    log.warn('Adjust unavailable: the original media cannot be found', { nodeId });
    return;
  }

  const layout = useEditorStore.getState().activeLayout;
  // The old watch has to end before the selection moves, or it would take the move for the
  // operator leaving and start a save.
  cancelAdjust();
  selectNodes([nodeId]);
  useAdjustStore.setState({
    session: {
      nodeId,
      layout,
      kind: node.type === 'video' ? 'video' : 'image',
      originalSrc,
      values: normalizeAdjustValues(node.adjust),
      status: 'editing',
      progress: null,
      showOriginal: false,
    },
  });

  stopWatching = useEditorStore.subscribe(({ selectedIds }) => {
    const status = currentSession()?.status;

    // Compares with the node as it was at opening. A deleted node has no media, so it ends the
    // session too.
    if (shownMediaOf(findNode(nodeId, layout)) !== shownMediaOf(node)) {
      if (status === 'saving') log.warn('Adjust save dropped: the picture changed while saving', { nodeId });
      cancelAdjust();
    } else if (!selectedIds.includes(nodeId) && status === 'editing') {
      // Only an untroubled edit is applied on leaving. After a failure the session waits, so that
      // moving around does not repeat the failing save.
      void requestCloseAdjust();
    }
  });
}

/**
 * Values are frozen during a save, so what is written matches what was shown. A change after a
 * failure puts the session back to editing.
 */
function tryValues(values: AdjustValues): void {
  if (currentSession()?.status !== 'saving')
    changeSession({ values: normalizeAdjustValues(values), status: 'editing' });
}

export const setAdjustValue = (key: AdjustKey, value: number): void =>
  tryValues({ ...currentSession()?.values, [key]: value });
/**
 * Only empties the values. The original returns to the node when the session is closed.
 */
export const resetAdjust = (): void => tryValues({});
export const setShowOriginal = (showOriginal: boolean): void => changeSession({ showOriginal });

/**
 * The changes that undo an earlier adjustment. A video also gets back the poster kept in its
 * adjust record.
 */
function originalOf(node: PresetNode, { kind, originalSrc }: AdjustSession): NodeChanges {
  const media =
    kind === 'video' ? { videoSrc: originalSrc, poster: node.adjust?.poster } : { src: originalSrc };
  return { ...media, adjust: undefined };
}

/**
 * Looks in the session's own layout, as the operator may have switched to another. Values equal to
 * those on the node leave nothing to save, even if they were moved and put back.
 */
function pendingAdjust() {
  const session = currentSession();
  const node = session ? findNode(session.nodeId, session.layout) : undefined;

  return session && node && !adjustValuesEqual(session.values, node.adjust) ? { session, node } : undefined;
}

export const hasPendingAdjust = (): boolean => pendingAdjust() !== undefined;

export function refusalOfPendingAdjust(): SaveRefusal | undefined {
  const pending = pendingAdjust();
  return (
    pending && {
      reason: "The picture's adjustment couldn't be applied.",
      culprit: { layout: pending.session.layout, nodeId: pending.node.id },
    }
  );
}

/** The panel tells of the failure. An operator who has moved on is told where it is, and not taken there. */
function reportFailure({ layout, nodeId }: AdjustSession): void {
  const { activeLayout, editingNodeId } = useEditorStore.getState();

  // Selecting is harmless only when the operator is still in that layout and is not editing a
  // node. Otherwise it would disturb other work, so a message offers the way back.
  if (layout === activeLayout && editingNodeId === null) {
    selectNodes([nodeId]);
  } else {
    notifyError("Couldn't save the adjusted picture.", {
      id: FAILURE_TOAST,
      action: { label: 'Show it', onClick: () => showNode(layout, nodeId) },
    });
  }
}

async function apply(node: PresetNode, session: AdjustSession): Promise<void> {
  // Serves as the session's identity. Cancelling clears the variable and a new session sets
  // another function, so a mismatch after the wait means this save is no longer wanted.
  const watch = stopWatching;
  const onProgress = (fraction: number) =>
    stopWatching === watch && changeSession({ progress: clamp(fraction, 0, 1) });
  changeSession({ status: 'saving', progress: null, showOriginal: false });

  try {
    // Neutral values need no new file. The node simply gets its original back.
    const changes = isNeutralAdjust(session.values)
      ? originalOf(node, session)
      : await saveAdjustedMedia(node, session.originalSrc, session.values, onProgress);
    if (stopWatching !== watch) return;

    // Ends the watch before the node changes. Otherwise the session would see its own result as a
    // replaced picture and log a dropped save.
    cancelAdjust();
    updateNodes([{ id: node.id, changes }], 'own', session.layout);
  } catch (error) {
    if (stopWatching !== watch) return;

    log.error('Adjust save failed', error);
    // The status changes before the report, since selecting the node runs the watch again.
    changeSession({ status: 'error', progress: null });
    reportFailure(session);
  }
}

/** Ends the session, with its values applied. After a failure it stays, to be tried again or cancelled. */
export function requestCloseAdjust(): Promise<void> {
  if (currentSession()?.status === 'saving') return saving;

  const pending = pendingAdjust();
  if (!pending) cancelAdjust();
  // A failed save still resolves, because apply handles the error itself. A caller that needs to
  // know asks hasPendingAdjust afterwards.
  saving = pending ? apply(pending.node, pending.session) : Promise.resolve();
  return saving;
}
