import type { PresetDocument } from '@shared/presets/document';
import type { CaptureErrorCode, ClipFileEntry } from '@shared/thumbnails/capture';
import { create } from 'zustand';
import { createRendererLogger } from '@/utils/logger';
import { presetForCapture } from './presetForCapture';

const CLIP_DISK_CAP_BYTES = 250 * 1024 * 1024;

const log = createRendererLogger('PresetClips');

/** By preset id. A clip that is not here has not been looked for; `url` is null once none has been found. */
export const useClipUrls = create<Record<string, { url?: string | null } | undefined>>(() => ({}));

/** These are not tried again until they are edited. */
const failedClipPresets = new Set<string>();
/** Recording one of these again would only push another clip off the disk, and so on without end. */
const evictedClipPresets = new Set<string>();
let canEncodeClips = true;

export function isClipWorthTrying(presetId: string): boolean {
  return canEncodeClips && !failedClipPresets.has(presetId) && !evictedClipPresets.has(presetId);
}

export async function lookUpClipUrl(presetId: string): Promise<void> {
  if (useClipUrls.getState()[presetId]) return;

  const pending = {};
  useClipUrls.setState({ [presetId]: pending });

  const { url } = await window.appAPI.preset.getClipUrl(presetId).catch((error: unknown) => {
    log.warn('Clip URL lookup threw', error);
    return { url: null };
  });
  if (useClipUrls.getState()[presetId] === pending) useClipUrls.setState({ [presetId]: { url } });
}

function forgetPresetClipUrl(presetId: string): void {
  useClipUrls.setState({ [presetId]: undefined });
}

/** After an edit, which has deleted the preset's clip and may have mended what made it fail. */
export function forgetPresetClip(presetId: string): void {
  failedClipPresets.delete(presetId);
  evictedClipPresets.delete(presetId);
  forgetPresetClipUrl(presetId);
}

function noteFailure(presetId: string, code: CaptureErrorCode): void {
  if (code === 'video-encoder-unsupported' || code === 'h264-encoder-unavailable') {
    canEncodeClips = false;
    const warning =
      'Preview clip encoding unsupported on this machine; skipping preset clips for this session';
    log.once(`clip-unsupported:${code}`, 'warn', warning, { presetId, code });
    return;
  }

  failedClipPresets.add(presetId);
  if (code !== 'no-video-background')
    log.once(`clip-failed:${presetId}:${code}`, 'warn', 'Preset clip capture failed');
}

/** A failure without a code is a recording that was cancelled or overtaken, which a later pass makes up for. */
export async function capturePresetClip(presetId: string, preset: PresetDocument): Promise<void> {
  try {
    const answer = await window.appAPI.preset.captureClip(presetId, presetForCapture(preset));

    if (answer.success) forgetPresetClipUrl(presetId);
    else if (answer.code) noteFailure(presetId, answer.code);
  } catch (error) {
    log.error('Preset clip capture threw', error);
  }
}

/** The oldest clips, as many as must go for the rest to fit. */
function clipsOverCap(clips: readonly ClipFileEntry[], capBytes: number): ClipFileEntry[] {
  let total = 0;

  return clips
    .toSorted((a, b) => b.mtimeMs - a.mtimeMs)
    .filter((clip) => {
      total += clip.bytes;
      return total > capBytes;
    });
}

async function evictClip(presetId: string): Promise<void> {
  try {
    const wasThere = await window.appAPI.preset.deleteClipFile(presetId);
    if (!wasThere) log.warn('Clip disk-cap delete found nothing to remove');

    evictedClipPresets.add(presetId);
    forgetPresetClipUrl(presetId);
  } catch (error) {
    log.warn('Clip disk-cap delete failed', error);
  }
}

export async function enforceClipDiskCap(cap = CLIP_DISK_CAP_BYTES): Promise<void> {
  const clips = await window.appAPI.preset.listClipFiles().catch((error: unknown) => {
    log.warn('Clip disk-cap listing failed', error);
    return [];
  });

  for (const { presetId } of clipsOverCap(clips, cap)) await evictClip(presetId);
}
