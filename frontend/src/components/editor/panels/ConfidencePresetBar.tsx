import type { ConfidenceTarget } from '@shared/presets/document';
import { BookOpen, Film, Monitor, Music, Presentation, Square } from 'lucide-react';
import { useId } from 'react';
import { DropdownSelect, Icon, type SelectOption } from '@/components/ui';
import { useEditorStore } from '@/stores/editor/editorStore';

const TARGET_CONTENT_TYPES: SelectOption<ConfidenceTarget>[] = [
  { value: 'verse', label: 'Verse', subtitle: 'Designed for Bible verse display', icon: BookOpen },
  { value: 'song', label: 'Song', subtitle: 'Designed for song lyrics display', icon: Music },
  { value: 'slide', label: 'Slide', subtitle: 'Designed for presentation slides', icon: Presentation },
  { value: 'media', label: 'Media', subtitle: 'Designed for video/media playback', icon: Film },
  { value: 'blank', label: 'Blank/Idle', subtitle: 'Shown when nothing is being presented', icon: Square },
];

export function ConfidencePresetBar() {
  const selectId = useId();
  const isConfidence = useEditorStore((state) => state.category === 'confidence');
  const targetType = useEditorStore((state) => state.confidenceTargetType);
  if (!isConfidence) return null;

  return (
    <div className="flex h-11 shrink-0 items-center gap-2 border-b border-warning/20 bg-warning/8 px-3.5">
      <Icon icon={Monitor} size="sm" status="warning" />
      <h2 className="text-control font-semibold">Confidence Monitor Preset</h2>
      <span className="rounded-xs bg-warning/12 px-1 text-micro font-semibold text-warning">DEV</span>

      <label htmlFor={selectId} className="ml-auto text-caption text-secondary">
        Target Content Type
      </label>
      <DropdownSelect
        id={selectId}
        size="sm"
        ariaLabel="Target Content Type"
        options={TARGET_CONTENT_TYPES}
        value={targetType}
        onChange={(confidenceTargetType) => useEditorStore.setState({ confidenceTargetType })}
        className="w-64"
      />
    </div>
  );
}
