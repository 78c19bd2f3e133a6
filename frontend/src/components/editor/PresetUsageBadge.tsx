/*
 * Tells in the header how many timeline slides use the open preset, since an edit reaches all of
 * them.
 */
import { sharedPresetId } from '@shared/presets/library/effectivePreset';
import { useEditorStore } from '@/stores/editor/editorStore';
import { usePresetStore } from '@/stores/presets/presetStore';
import { useUnifiedStore } from '@/stores/unifiedStore';

export function PresetUsageBadge() {
  const presetId = useEditorStore((state) => state.presetId);
  const slides = useUnifiedStore((state) => state.timeline.slides);
  const catalog = usePresetStore((state) => state.catalog);
  // Both sides go through sharedPresetId, so different ids that resolve to the same one count as
  // the same preset.
  const name = sharedPresetId(catalog, presetId);
  const count = [...slides.values()].filter(
    (slide) => sharedPresetId(catalog, slide.presetId) === name,
  ).length;
  // With one slide or none, an edit changes nothing elsewhere in the timeline.
  if (count < 2) return null;

  return (
    <span
      data-tooltip={`${count} slides in this service use this preset. Changes show everywhere it is used.`}
      className="rounded-full bg-surface-3 px-2.5 py-1 text-caption whitespace-nowrap text-secondary"
    >
      Used on {count} slides
    </span>
  );
}
