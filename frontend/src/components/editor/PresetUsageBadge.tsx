import { useEditorStore } from '@/stores/editor/editorStore';
import { useUnifiedStore } from '@/stores/unifiedStore';

export function PresetUsageBadge() {
  const presetId = useEditorStore((state) => state.presetId);
  const slides = useUnifiedStore((state) => state.timeline.slides);
  const count = [...slides.values()].filter((slide) => slide.presetId === presetId).length;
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
