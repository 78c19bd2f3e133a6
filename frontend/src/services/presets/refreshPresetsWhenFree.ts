import { deferWhileBusy } from '@/services/live/deferWhileLive';
import { usePresetStore } from '@/stores/presets/presetStore';

let refresh: Promise<void> | null = null;

/**
 * Reads designs again that were changed from outside. The slide on air follows its preset, and must not change because
 * somebody saved a design at another computer. An open editor saves over what was read last, and would replace that
 * design as if its operator had seen it.
 */
export function refreshPresetsWhenFree(): Promise<void> {
  refresh ??= refreshAll();
  return refresh;
}

async function refreshAll(): Promise<void> {
  await new Promise<void>((resolve) => deferWhileBusy(resolve));
  refresh = null;

  const presets = usePresetStore.getState();
  await presets.refresh();
  await presets.reloadCachedPresets();
}
