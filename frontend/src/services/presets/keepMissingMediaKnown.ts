import { useMissingMediaStore } from '@/stores/presets/missingMediaStore';
import { usePresetStore } from '@/stores/presets/presetStore';
import { useUnifiedStore } from '@/stores/unifiedStore';

/** An import or a sync changes many items in quick succession. */
const QUIET_MS = 1000;

async function askForMissingMedia(): Promise<void> {
  const reply = await window.trashAPI.presetsMissingAssets();
  if (reply.success) useMissingMediaStore.setState({ presetIds: new Set(Object.keys(reply.missing)) });
}

/** Asks after every change of a preset or of the media library which presets would show nothing. */
export function keepMissingMediaKnown(): () => void {
  let timer: ReturnType<typeof setTimeout>;
  function askSoon(): void {
    clearTimeout(timer);
    timer = setTimeout(() => void askForMissingMedia(), QUIET_MS);
  }

  const subscriptions = [
    useUnifiedStore.subscribe((state) => state.media.items, askSoon),
    usePresetStore.subscribe((now, before) => {
      if (now.catalog !== before.catalog) askSoon();
    }),
  ];
  askSoon();

  return () => {
    clearTimeout(timer);
    for (const unsubscribe of subscriptions) unsubscribe();
  };
}
