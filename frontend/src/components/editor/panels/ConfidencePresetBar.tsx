/*
 * Shows a bar above confidence presets in which the target content type is chosen, and nothing for
 * other categories. The choice lives in the editor store: the bar reads it, passes it to the
 * select, and writes back what the select reports. The select itself remembers only whether its
 * list is open. It can be worked by pointer or with the up and down arrow keys.
 */
import type { ConfidenceTarget } from '@shared/presets/document';
import { BookOpen, Film, type LucideIcon, Monitor, Music, Presentation, Square } from 'lucide-react';
import { type KeyboardEvent, useState } from 'react';
import { Icon, MenuItem } from '@/components/ui';
import { useEditorStore } from '@/stores/editor/editorStore';
import { Flyout } from '../controls/Flyout';
import { SelectTrigger } from '../controls/SelectTrigger';
import { arrowDirection } from '../controls/useDraftField';

/**
 * Used for the visible caption, the list's name and the start of the trigger's name, so the three
 * stay alike.
 */
const CAPTION = 'Target Content Type';

interface TargetContentType {
  value: ConfidenceTarget;
  label: string;
  subtitle: string;
  icon: LucideIcon;
}

/**
 * The order here is both the order on the screen and the order in which the arrow keys step.
 */
const TARGET_CONTENT_TYPES: TargetContentType[] = [
  { value: 'verse', label: 'Verse', subtitle: 'Designed for Bible verse display', icon: BookOpen },
  { value: 'song', label: 'Song', subtitle: 'Designed for song lyrics display', icon: Music },
  { value: 'slide', label: 'Slide', subtitle: 'Designed for presentation slides', icon: Presentation },
  { value: 'media', label: 'Media', subtitle: 'Designed for video/media playback', icon: Film },
  { value: 'blank', label: 'Blank/Idle', subtitle: 'Shown when nothing is being presented', icon: Square },
];

function TargetContentTypeSelect({
  value,
  onChange,
}: {
  value: ConfidenceTarget;
  onChange(value: ConfidenceTarget): void;
}) {
  const [isOpen, setOpen] = useState(false);
  // Undefined for a value without an entry above, in which case the trigger falls back to the
  // square icon.
  const chosen = TARGET_CONTENT_TYPES.find((type) => type.value === value);

  function openOnArrow(event: KeyboardEvent) {
    // Keys other than the up and down arrows keep their usual effect on the trigger.
    if (arrowDirection(event) === 0) return;

    // Stops the arrow key from scrolling as well as opening the list.
    event.preventDefault();
    setOpen(true);
  }

  /** The list moves the focus by itself, and the choice follows it. */
  function chooseNeighbour(event: KeyboardEvent, index: number) {
    // Up is 1 and down is -1, as for a number field, so the direction is subtracted to move
    // through a list that runs downwards.
    const direction = arrowDirection(event);
    // Wraps at both ends. Up from index 0 gives -1, which `at` reads as the last entry, and down
    // from index 4 gives 5 % 5, which is 0.
    const neighbour = TARGET_CONTENT_TYPES.at((index - direction) % TARGET_CONTENT_TYPES.length);
    // For other keys the direction is 0 and the neighbour is the entry itself, so nothing is
    // reported. The list stays open, and the arrows can step on.
    if (direction !== 0 && neighbour) onChange(neighbour.value);
  }

  return (
    <Flyout
      role="listbox"
      ariaLabel={CAPTION}
      open={isOpen}
      onOpenChange={setOpen}
      trigger={(trigger) => (
        <SelectTrigger
          {...trigger}
          aria-label={`${CAPTION}: ${chosen?.label}`}
          onKeyDown={openOnArrow}
          className="h-9.5 w-76 min-w-0"
        >
          <Icon icon={chosen?.icon ?? Square} size={14} color="secondary" />
          <span className="min-w-0 *:block *:truncate">
            <span className="text-caption leading-4 font-medium">{chosen?.label}</span>
            <span className="text-micro text-tertiary">{chosen?.subtitle}</span>
          </span>
        </SelectTrigger>
      )}
    >
      {TARGET_CONTENT_TYPES.map(({ value: type, label, ...look }, index) => (
        <MenuItem
          key={type}
          {...look}
          role="option"
          checked={type === value}
          onKeyDown={(event) => chooseNeighbour(event, index)}
          onClick={() => {
            onChange(type);
            // A click settles the choice and closes the list, unlike a step with the arrows.
            setOpen(false);
          }}
        >
          {label}
        </MenuItem>
      ))}
    </Flyout>
  );
}

export function ConfidencePresetBar() {
  // The selector returns a boolean, so a change between two other categories does not render the
  // bar again.
  const isConfidence = useEditorStore((state) => state.category === 'confidence');
  const targetType = useEditorStore((state) => state.confidenceTargetType);
  if (!isConfidence) return null;

  // `setState` merges the one field into the store and leaves the rest of the editor's state as it
  // is.
  return (
    <div className="flex h-12 shrink-0 items-center gap-2 border-b border-warning/20 bg-warning/8 px-3.5">
      <Icon icon={Monitor} size="sm" status="warning" />
      <h2 className="shrink-0 text-control font-semibold">Confidence Monitor Preset</h2>
      <span className="rounded-xs bg-warning/12 px-1 text-micro font-semibold text-warning">DEV</span>

      <span className="ml-auto shrink-0 text-caption text-secondary">{CAPTION}</span>
      <TargetContentTypeSelect
        value={targetType}
        onChange={(confidenceTargetType) => useEditorStore.setState({ confidenceTargetType })}
      />
    </div>
  );
}
