import { isBuiltInPresetId } from '@shared/presets/builtIn/builtInIds';
import type { CatalogEntry } from '@shared/presets/library/presetMetadata';
import { Check, Ellipsis } from 'lucide-react';
import { type MouseEvent, memo, useState } from 'react';
import { ContextMenu, cn, Icon, IconButton } from '@/components/ui';
import { editPreset, isEditablePreset } from '@/services/presetManager/presetActions';
import { usePresetOrganization } from '@/stores/presetManager/presetOrganization';
import { PresetCardThumbnail } from './PresetCardThumbnail';
import { PresetName } from './PresetName';
import { PresetOrigin } from './PresetOrigin';
import { presetActionsMenu } from './presetActionsMenu';

interface PresetCardProps {
  preset: CatalogEntry;
  onDelete(ids: string[]): void;
}

export const PresetCard = memo(function PresetCard({ preset, onDelete }: PresetCardProps) {
  const isSelected = usePresetOrganization((state) => state.selectedPresets.has(preset.id));
  const isSelecting = usePresetOrganization((state) => state.selectedPresets.size > 0);
  const [isHovered, setHovered] = useState(false);
  const [isRenaming, setRenaming] = useState(false);
  const [menuPosition, setMenuPosition] = useState<{ x: number; y: number } | null>(null);
  const isBuiltIn = isBuiltInPresetId(preset.id);
  const toggle = () => usePresetOrganization.getState().togglePresetSelection(preset.id);

  function openMenu(event: MouseEvent) {
    const { left, bottom } = event.currentTarget.getBoundingClientRect();

    event.preventDefault();
    setMenuPosition(event.type === 'click' ? { x: left, y: bottom } : { x: event.clientX, y: event.clientY });
  }

  return (
    <div
      role="group"
      aria-label={preset.name}
      data-preset-card={preset.id}
      className={cn(
        'group relative rounded-md border bg-surface-2 transition',
        isSelected ? 'border-focus bg-accent-soft ring-1 ring-focus' : 'border-default hover:border-strong',
      )}
      onPointerEnter={() => setHovered(true)}
      onPointerLeave={() => setHovered(false)}
      onContextMenu={isRenaming ? undefined : openMenu}
    >
      <PresetCardThumbnail preset={preset} isHovered={isHovered} isSelecting={isSelecting} />
      {!isBuiltIn && (
        <>
          <button
            type="button"
            aria-label={`${isSelecting ? 'Select' : 'Edit'} ${preset.name}`}
            className="absolute inset-x-0 top-0 aspect-video w-full cursor-pointer rounded-t-md"
            onClick={(event) =>
              isSelecting || event.metaKey || event.ctrlKey ? toggle() : editPreset(preset.id)
            }
          />
          <button
            type="button"
            aria-label="Selected"
            aria-pressed={isSelected}
            className={cn(
              'absolute top-2 left-2.5 grid size-5 place-items-center rounded-full border border-on-color/70 bg-screen/50 text-on-color transition aria-pressed:border-on-color aria-pressed:bg-accent',
              !isSelecting && 'opacity-0 group-hover:opacity-100 group-has-focus-visible:opacity-100',
            )}
            onClick={toggle}
          >
            {isSelected && <Icon icon={Check} size={13} />}
          </button>
        </>
      )}

      <div className="flex h-11 items-center gap-2 pr-1.5 pl-3">
        <PresetName
          preset={preset}
          isRenaming={isRenaming}
          onRenamingChange={isEditablePreset(preset) ? setRenaming : undefined}
        />
        <PresetOrigin preset={preset} />
        <IconButton
          size="sm"
          icon={Ellipsis}
          label="Preset actions"
          aria-haspopup="menu"
          onClick={openMenu}
        />
      </div>

      {menuPosition && (
        <ContextMenu
          position={menuPosition}
          {...presetActionsMenu(preset, { onDelete, onRename: () => setRenaming(true) })}
          onClose={() => setMenuPosition(null)}
        />
      )}
    </div>
  );
});
