/*
 * Opens the preset popover for the timeline items named in the modal slice and stores the choice
 * for them. The ids are first resolved to one preset kind and its slides; without a kind nothing
 * is shown. Those slides supply both the marked preset and the words of the preview.
 */
import { slidesOf } from '@shared/timeline/queries';
import { PresetPickerPopover } from '@/components/presets/picker/PresetPickerPopover';
import { useLastDefined } from '@/components/ui';
import { notifyWarning } from '@/stores/notifications/notify';
import {
  getEffectivePresetId,
  getEffectivePresetIdForSlide,
  presetIdToStore,
} from '@/stores/presets/effectivePreset';
import { usePresetStore } from '@/stores/presets/presetStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { slideTextAndReference } from '@/utils/timeline/itemTexts';
import { resolvePresetChangeTarget } from '@/utils/timeline/presetChangeTarget';

async function changePreset(itemIds: string[], presetId: string): Promise<void> {
  // A falsy result is taken as a failure and reported.
  if (await useUnifiedStore.getState().timeline.changeTimelinePreset(itemIds, presetId)) return;

  notifyWarning('Couldn’t change the preset. Try again.', { id: 'timeline-change-preset-failed' });
}

export function TimelinePresetPicker() {
  const openTarget = useUnifiedStore((state) => state.modals.presetPickerTarget);
  const presets = usePresetStore((state) => state.catalog);
  const target = useLastDefined(openTarget);
  if (!target) return null;

  // Read without subscribing: it is taken afresh at each render, which the hooks above set off.
  const { timeline, modals } = useUnifiedStore.getState();
  const { kind, slideIds } = resolvePresetChangeTarget(target.itemIds, timeline.slides, timeline.groups);
  if (!kind) return null;

  const slides = slidesOf(slideIds, timeline.slides);
  // Prefers a slide that isn't a song title and falls back to the first. Without slides the
  // preview gets no words.
  const sample = slides.find((slide) => slide.kind !== 'songTitle') ?? slides[0];
  const words = sample && slideTextAndReference(sample);
  // The set drops repeats, so a second element means the slides differ: ids a, a, b give a and b,
  // and then neither is marked as current.
  const [presetId, anotherId] = new Set(slides.map(getEffectivePresetIdForSlide));
  const { x, y } = target.anchor;

  return (
    <PresetPickerPopover
      isOpen={openTarget !== null}
      onClose={modals.closePresetPicker}
      anchorRect={{ left: x, right: x, top: y, bottom: y }}
      placement="right"
      presets={presets}
      filterType={kind}
      currentPresetId={anotherId ? '' : presetId}
      showDefaultOption
      defaultPresetId={getEffectivePresetId(kind)}
      previewText={words?.text}
      previewAddress={words?.verseRef ?? undefined}
      onSelect={(chosenId) => void changePreset(target.itemIds, chosenId ?? presetIdToStore(kind))}
    />
  );
}
