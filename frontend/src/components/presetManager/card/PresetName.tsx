/*
 * Shows a preset's name as a heading, or as a text field while the parent sets `isRenaming`. A
 * double click on the heading asks the parent to start, and the field asks it to stop through
 * `onDone`. Enter and leaving the field both go to `submit`, which closes the field once the name
 * is saved or needs no saving; Escape closes it without saving.
 */
import type { CatalogEntry } from '@shared/presets/library/presetMetadata';
import { useEffect, useRef, useState } from 'react';
import { TextField, useEscapeLayer } from '@/components/ui';
import { renamePreset } from '@/services/presetManager/presetActions';

function RenameField({ preset, onDone }: { preset: CatalogEntry; onDone(): void }) {
  const inputRef = useRef<HTMLInputElement>(null);
  // True once a save has begun or Escape was pressed, so that a blur after either doesn't submit
  // again. It is a ref because `submit` must see the change at once, not after the next render.
  const isSettled = useRef(false);
  const [text, setText] = useState(preset.name);
  const [isSaving, setSaving] = useState(false);

  useEffect(() => {
    // The menu that started this gives the focus back as it closes.
    const timer = setTimeout(() => inputRef.current?.select());
    return () => clearTimeout(timer);
  }, []);

  useEscapeLayer(true, () => {
    // Set before `onDone`, since taking the field away can blur it, and `submit` would then save
    // the text just given up.
    isSettled.current = true;
    onDone();
  });

  async function submit() {
    if (isSettled.current) return;

    const name = text.trim();
    isSettled.current = true;
    setSaving(true);

    // The order matters: a blank name such as "  " trims to nothing, and it or an unchanged name
    // closes the field without `renamePreset` being called.
    if (!name || name === preset.name || (await renamePreset(preset.id, name))) {
      onDone();
      return;
    }
    // The rename didn't go through, so the field stays open with the typed text and can be
    // submitted again.
    isSettled.current = false;
    setSaving(false);
  }

  return (
    <TextField
      ref={inputRef}
      size="sm"
      aria-label="Preset name"
      className="-ml-1.5 min-w-0 flex-1"
      value={text}
      readOnly={isSaving}
      onChange={(event) => setText(event.target.value)}
      onKeyDown={(event) => event.key === 'Enter' && submit()}
      onBlur={submit}
    />
  );
}

interface PresetNameProps {
  preset: CatalogEntry;
  isRenaming: boolean;
  /** Absent for a preset that cannot be renamed. */
  onRenamingChange?(isRenaming: boolean): void;
}

export function PresetName({ preset, isRenaming, onRenamingChange }: PresetNameProps) {
  if (isRenaming) return <RenameField preset={preset} onDone={() => onRenamingChange?.(false)} />;

  return (
    <h3
      className="min-w-0 flex-1 truncate text-control font-medium"
      onDoubleClick={() => onRenamingChange?.(true)}
    >
      {preset.name}
    </h3>
  );
}
