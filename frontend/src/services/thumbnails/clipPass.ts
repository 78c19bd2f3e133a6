import { sleep } from '@shared/utils/sleep';
import { anyOutputLive } from '@/stores/live/liveSelectors';
import { usePresetStore } from '@/stores/presets/presetStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { capturePresetClip, enforceClipDiskCap, isClipWorthTrying } from './presetClips';
import { presetNeedsClip } from './presetForCapture';
import { subscribeStillCaptureStart } from './presetPictures';

const MOST_CLIPS_PER_PASS = 25;
const PAUSE_BETWEEN_CLIPS_MS = 500;

/** Encoding takes processor time that a screen in front of an audience may need. */
export function mayRecordClips(): boolean {
  return !anyOutputLive(useUnifiedStore.getState());
}

/** The presets that lack a clip, the latest edit first. */
async function listClipWork(): Promise<string[]> {
  const { catalog, getPreset } = usePresetStore.getState();
  const withClip = new Set((await window.appAPI.preset.listClipFiles()).map(({ presetId }) => presetId));
  const work: string[] = [];

  for (const { id, storeId } of catalog.toSorted((a, b) => (b.modifiedAt ?? 0) - (a.modifiedAt ?? 0))) {
    if (work.length === MOST_CLIPS_PER_PASS || !mayRecordClips()) break;
    if (storeId || withClip.has(id) || !isClipWorthTrying(id)) continue;

    const preset = await getPreset(id);
    if (preset && presetNeedsClip(preset)) work.push(id);
  }
  return work;
}

/** Answers whether the recording gave way to a picture that somebody was waiting for. */
async function recordClip(presetId: string): Promise<boolean> {
  const preset = await usePresetStore.getState().getPreset(presetId);
  if (!preset || !mayRecordClips()) return false;

  let hasGivenWay = false;
  const cancel = () => void window.appAPI.preset.cancelClip(presetId);
  const subscriptions = [
    subscribeStillCaptureStart(() => {
      hasGivenWay = true;
      cancel();
    }),
    useUnifiedStore.subscribe((state) => anyOutputLive(state) && cancel()),
  ];

  try {
    await capturePresetClip(presetId, preset);
    return hasGivenWay;
  } finally {
    for (const unsubscribe of subscriptions) unsubscribe();
  }
}

/** Answers the presets whose recording gave way. */
async function runClipCaptures(work: string[]): Promise<string[]> {
  const gaveWay: string[] = [];

  for (const presetId of work) {
    if (!mayRecordClips()) break;
    if (!isClipWorthTrying(presetId)) continue;

    if (await recordClip(presetId)) gaveWay.push(presetId);
    await enforceClipDiskCap();
    await sleep(PAUSE_BETWEEN_CLIPS_MS);
  }
  return gaveWay;
}

/** Records the missing clips one by one, until an output opens. One that gave way gets a second try. */
export async function runClipPass(): Promise<void> {
  const gaveWay = await runClipCaptures(await listClipWork());
  if (gaveWay.length === 0) return;

  const stillMissing = await listClipWork();
  await runClipCaptures(gaveWay.filter((presetId) => stillMissing.includes(presetId)));
}
