/*
 * Finds the texts on the open layout that are hard to read against what lies behind them, and
 * publishes them with suggested fixes. A run samples the backdrop of each eligible text, loads the
 * pictures that sampling still lacked, and samples those texts again. The results stay in the
 * watcher between runs, keyed by text id, so that unchanged texts cost little. Judging is a
 * separate step that reads the nodes afresh and combines them with the last backdrops known. A
 * newer change makes a run under way stale, and its results are then discarded.
 */
import { parseColorRgba } from '@shared/color/color';
import type { CanvasSize } from '@shared/presets/canvas';
import { isNodeVisible, type PresetNode } from '@shared/presets/node';
import { effectiveRoleOf, isSemanticRole } from '@shared/presets/roles/textRole';
import { currentNodes, selectIsStreamContext } from '@/stores/editor/editorSelectors';
import { useEditorStore } from '@/stores/editor/editorStore';
import { type HardToRead, useReadabilityStore } from '@/stores/editor/readabilityStore';
import { TEXT_CONTENT_SELECTOR } from '@/utils/drawing/text/measureText';
import { type Frame, frameOf, uprightFrame } from '@/utils/editor/geometry/frame';
import { findNodeElement } from '@/utils/editor/nodeElements';
import {
  type Backdrop,
  readabilityCacheKey,
  type Sample,
  sampleBackdropBehind,
} from '@/utils/editor/readability/backdrop';
import type { Pixels } from '@/utils/editor/readability/nodeColor';
import { assessTextReadability, suggestReadabilityFixes } from '@/utils/editor/readability/verdict';
import { getCachedSourcePixels, loadSourcePixels } from './sourcePixels';

const QUIET_MS = 300;
const IDLE_TIMEOUT_MS = 1000;
/**
 * Stands in for a canvas background that cannot be parsed or is not fully opaque.
 */
const SCREEN_BLACK = { r: 0, g: 0, b: 0 };

/** By text id. */
type Results = ReadonlyMap<string, { key: string; behind: Backdrop }>;

const hasRole = (node: PresetNode) => isSemanticRole(effectiveRoleOf(node));

/**
 * Run both before sampling and before judging, so a text that was hidden, removed or kept in
 * between drops out of the verdicts. An empty text counts only when it has a semantic role.
 */
function textsToCheck(): PresetNode[] {
  const { keptIds } = useReadabilityStore.getState();

  return currentNodes().filter(
    (node) =>
      node.type === 'text' &&
      isNodeVisible(node) &&
      !keptIds.has(node.id) &&
      (hasRole(node) || node.text?.trim()),
  );
}

/** A box filled by role may fill up completely. Free text is judged where its words are. */
function textSampleBox(node: PresetNode, canvas: CanvasSize): Frame {
  const frame = frameOf(node, canvas);
  // A rotated element's client rectangle is the upright box around it, so its proportions would
  // not match the frame. Such texts use their whole frame, as do texts whose element or words
  // cannot be measured.
  const element = hasRole(node) || frame.rotation !== 0 ? null : findNodeElement(node.id);
  const box = element?.getBoundingClientRect();
  const words = element?.querySelector(TEXT_CONTENT_SELECTOR)?.getBoundingClientRect();
  if (!box?.width || !words?.width || !words.height) return frame;

  // Dividing by the width on screen cancels the zoom. A frame 960 wide shown at 480 pixels gives
  // 2, so words that start 30 pixels from the element's left edge start 60 from the frame's.
  const scale = frame.width / box.width;
  return uprightFrame({
    x: frame.x + (words.left - box.left) * scale,
    y: frame.y + (words.top - box.top) * scale,
    width: words.width * scale,
    height: words.height * scale,
  });
}

/** An online layout lies over the camera, which the editor cannot see. */
function baseColor(): Sample {
  const state = useEditorStore.getState();
  if (selectIsStreamContext(state)) return null;

  const background = parseColorRgba(state.canvasBackground);
  return background?.a === 1 ? background : SCREEN_BLACK;
}

/** The backdrop of each text, with every picture that it needs loaded. One that has not changed is reused. */
async function sampleBackdrops(previous: Results): Promise<Results> {
  const canvas = useEditorStore.getState().canvasSize;
  const texts = textsToCheck().map((node) => ({ node, box: textSampleBox(node, canvas) }));
  // Held here as well, because a design may use more pictures than the cache keeps.
  const pictures = new Map<string, Pixels | null | undefined>();
  // Both sampling passes share this scene, so the nodes, canvas and base colour stay as they were
  // at the start, even if the design changes while pictures load.
  const scene = {
    nodes: currentNodes(),
    canvas,
    base: baseColor(),
    // Remembers undefined as well, so a picture that is not loaded stays pending throughout the
    // first pass. The loop below then overwrites that entry for the second pass.
    pixelsOf(source: string) {
      if (!pictures.has(source)) pictures.set(source, getCachedSourcePixels(source));
      return pictures.get(source);
    },
  };

  const sampleAll = (known: Results): Results =>
    new Map(
      texts.map(({ node, box }) => {
        const key = readabilityCacheKey(node, box, scene);
        const result = known.get(node.id);
        // A matching key is not enough: a result that still had pending pictures was sampled
        // without them and has to be done again.
        const isCurrent = result?.key === key && result.behind.pendingSources.length === 0;

        return [node.id, isCurrent ? result : { key, behind: sampleBackdropBehind(node, box, scene) }];
      }),
    );

  const backdrops = sampleAll(previous);
  const pending = new Set([...backdrops.values()].flatMap(({ behind }) => behind.pendingSources));
  for (const source of pending) pictures.set(source, await loadSourcePixels(source));

  // The second pass starts from the first one's results, so only texts that were waiting for a
  // picture, or whose key has changed, are sampled again.
  return pending.size > 0 ? sampleAll(backdrops) : backdrops;
}

function publish(backdrops: Results): void {
  const hardToRead = new Map<string, HardToRead>();

  for (const node of textsToCheck()) {
    // A text added since the last run has no backdrop yet and is assessed with no samples until
    // the next run supplies them.
    const { samples = [], usedVideoStill = false } = backdrops.get(node.id)?.behind ?? {};
    if (assessTextReadability(node, samples).status !== 'hard-to-read') continue;

    hardToRead.set(node.id, {
      fixes: suggestReadabilityFixes(node, samples),
      checkedAgainstVideoStill: usedVideoStill,
    });
  }

  // Skips the update only when the old and new maps are both empty, because a new Map would notify
  // subscribers for nothing. Going from two entries to none still publishes.
  if (hardToRead.size + useReadabilityStore.getState().hardToRead.size > 0)
    useReadabilityStore.setState({ hardToRead });
}

/**
 * Keeps `useReadabilityStore` up to date, and returns the clean-up. Verdicts follow every change at once;
 * the backdrops, which cost more, are sampled again when the design has been still for a moment.
 */
export function watchReadability(): () => void {
  let backdrops: Results = new Map();
  let cancelRun: (() => void) | undefined;

  function scheduleRun() {
    let isCurrent = true;

    async function run() {
      // Checked before sampling, because cancelling clears the timer but not an idle callback
      // already requested, and again afterwards, because loading pictures takes time.
      const sampled = isCurrent && (await sampleBackdrops(backdrops));
      if (!sampled || !isCurrent) return;

      backdrops = sampled;
      publish(backdrops);
    }
    const timer = setTimeout(() => requestIdleCallback(run, { timeout: IDLE_TIMEOUT_MS }), QUIET_MS);

    // At this point cancelRun still belongs to the previous run. It must be called before it is
    // replaced, or two runs could both publish.
    cancelRun?.();
    cancelRun = () => {
      isCurrent = false;
      clearTimeout(timer);
    };
  }

  const unsubscribe = useEditorStore.subscribe((state, previous) => {
    const watched = ['layouts', 'activeLayout', 'canvasBackground'] as const;
    // Compared by identity, so selecting, zooming or a change of save status does not start a run.
    if (watched.every((field) => state[field] === previous[field])) return;

    publish(backdrops);
    scheduleRun();
  });
  // The subscription reports changes only, so the design that is already open needs a run of its
  // own.
  scheduleRun();

  return () => {
    unsubscribe();
    cancelRun?.();
    useReadabilityStore.setState(useReadabilityStore.getInitialState());
  };
}
