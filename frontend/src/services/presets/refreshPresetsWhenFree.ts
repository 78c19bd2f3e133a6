import { deferWhileBusy } from '@/services/live/deferWhileLive';
import { isShowUnderWay, onShowChange } from '@/services/live/show';
import { forgetPicturesOfDesign } from '@/services/thumbnails/presetPictures';
import { useMissingMediaStore } from '@/stores/presets/missingMediaStore';
import { usePresetStore } from '@/stores/presets/presetStore';
import { createRendererLogger } from '@/utils/logger';

const log = createRendererLogger('PresetRefresh');

let refresh: Promise<void> | null = null;

/**
 * Reads designs again that were changed from outside. The slide on air follows its preset, and must not change because
 * somebody saved a design at another computer. An open editor saves over what was read last, and would replace that
 * design as if its operator had seen it. A new design does neither, so that a show has it at once.
 */
export function refreshPresetsWhenFree(): Promise<void> {
  void addNewDesignsDuringShow();
  refresh ??= refreshAll();
  return refresh;
}

async function refreshAll(): Promise<void> {
  const subscriptions = [
    useMissingMediaStore.subscribe(addNewDesignsDuringShow),
    onShowChange(addNewDesignsDuringShow),
  ];
  await new Promise<void>((resolve) => deferWhileBusy(resolve));
  for (const unsubscribe of subscriptions) unsubscribe();
  refresh = null;

  const presets = usePresetStore.getState();
  await presets.refresh();
  await presets.reloadCachedPresets();

  for (const [id, preset] of presets.presetCache) {
    if (usePresetStore.getState().presetCache.get(id) !== preset) forgetPicturesOfDesign(id);
  }
}

/** Each as soon as its photos and videos are here too. Until then, slides are drawn through the default of their kind. */
async function addNewDesignsDuringShow(): Promise<void> {
  if (!isShowUnderWay()) return;

  try {
    const [listed, media] = await Promise.all([
      window.appAPI.presets.list(),
      window.trashAPI.presetsMissingAssets([], true),
    ]);
    if (!listed.success || !media.success) throw new Error('The presets could not be listed');

    const { catalog } = usePresetStore.getState();
    const known = new Set(catalog.map(({ id }) => id));
    const arrived = listed.data.filter(({ id }) => !known.has(id) && !(id in media.missing));
    if (arrived.length > 0) usePresetStore.setState({ catalog: [...catalog, ...arrived] });
  } catch (error) {
    log.warn('New presets wait for the end of the show', error);
  }
}
