import type { PresetDocument } from '@shared/presets/document';
import { create } from 'zustand';
import { createRendererLogger } from '@/utils/logger';
import { presetForCapture } from './presetForCapture';

/** After the last of these, a background that keeps failing is left alone until its preset changes. */
const REARM_DELAYS_MS = [10_000, 30_000, 30_000];

const log = createRendererLogger('BakedBackgrounds');

export interface BakedBackground {
  status: 'idle' | 'pending' | 'ready' | 'failed';
  url?: string;
  /** How many rounds of baking have failed. */
  failures: number;
}

/** By `backgroundKey`. A background that is not here is idle. */
export const useBakedBackgrounds = create<Record<string, BakedBackground>>(() => ({}));

export function backgroundKey(presetId: string, layout: string): string {
  return `${presetId}|${layout}`;
}

/** Stores the next state unless the expected one has been dropped or replaced meanwhile. */
function advance(key: string, expected: BakedBackground | undefined, next: BakedBackground): boolean {
  if (useBakedBackgrounds.getState()[key] !== expected) return false;

  useBakedBackgrounds.setState({ [key]: next });
  return true;
}

async function bakePresetBackground(presetId: string, preset: PresetDocument, layout: string) {
  try {
    const design = presetForCapture(preset, layout);
    const nodes = design.nodes.filter((node) => node.type !== 'text');
    const options = { variant: `bg2-${layout}`, reuseExisting: true };

    const answer = await window.appAPI.preset.captureThumbnail(presetId, { ...design, nodes }, {}, options);
    if (answer.success) return answer.url;
    log.warn('Background bake failed', { presetId, layout, error: answer.error });
  } catch (error) {
    log.error('Background bake threw', error);
  }
  return undefined;
}

/** Makes the picture of a layout without its text, once for all the cards that share it. */
export async function requestBakedBackground(
  presetId: string,
  preset: PresetDocument,
  layout: string,
): Promise<void> {
  const key = backgroundKey(presetId, layout);
  const current = useBakedBackgrounds.getState()[key];
  if (current && current.status !== 'idle') return;

  const pending: BakedBackground = { status: 'pending', failures: current?.failures ?? 0 };
  advance(key, current, pending);

  let url = await bakePresetBackground(presetId, preset, layout);
  // Once the preset has changed, a second try would keep the old design under a new date.
  if (useBakedBackgrounds.getState()[key] === pending)
    url ??= await bakePresetBackground(presetId, preset, layout);

  if (url) advance(key, pending, { status: 'ready', url, failures: 0 });
  else failAndRearm(key, pending);
}

function failAndRearm(key: string, pending: BakedBackground): void {
  const failed: BakedBackground = { status: 'failed', failures: pending.failures + 1 };
  const delayMs = REARM_DELAYS_MS[pending.failures];
  if (!advance(key, pending, failed) || delayMs === undefined) return;

  log.throttle('baked-preset-bg-rearm', 60_000, 'warn', 'Re-arming a failed background bake', { delayMs });
  setTimeout(() => advance(key, failed, { ...failed, status: 'idle' }), delayMs);
}

export function forgetBakedBackgrounds(presetId: string): void {
  const kept = Object.entries(useBakedBackgrounds.getState()).filter(
    ([key]) => !key.startsWith(backgroundKey(presetId, '')),
  );
  useBakedBackgrounds.setState(Object.fromEntries(kept), true);
}
