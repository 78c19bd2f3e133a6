/*
 * Draws the strip under a card's picture: the name, where the preset came from, its sync state,
 * the actions button and a row of tags. It holds no state; renaming and the menu are reported to
 * the card.
 */
import type { CatalogEntry, PresetTag } from '@shared/presets/library/presetMetadata';
import { Ellipsis, Tag } from 'lucide-react';
import type { MouseEvent } from 'react';
import { SyncSymbol } from '@/components/library/cards/SyncSymbol';
import { Icon, IconButton } from '@/components/ui';
import { isEditablePreset } from '@/services/presetManager/presetActions';
import { PresetName } from './PresetName';
import { PresetOrigin } from './PresetOrigin';

/**
 * Five tags show as three names and "+2"; exactly three show without a counter.
 */
const SHOWN_TAGS = 3;

function PresetTags({ tags }: { tags: readonly PresetTag[] }) {
  // The tints append an alpha byte to the tag's colour: hex 20 is 32 of 255, about 13%, and 40 is
  // about 25%. This needs a colour of the form `#rrggbb`; a named colour would make invalid CSS.
  return (
    <div className="flex items-center gap-1 px-3 pb-2.5 text-micro text-tertiary">
      <Icon icon={Tag} size={12} />
      {tags.slice(0, SHOWN_TAGS).map(({ id, name, color }) => (
        <span
          key={id}
          className="truncate rounded-full border px-1.5 font-medium"
          style={{ color, background: `${color}20`, borderColor: `${color}40` }}
        >
          {name}
        </span>
      ))}
      {tags.length > SHOWN_TAGS && <span>+{tags.length - SHOWN_TAGS}</span>}
    </div>
  );
}

interface PresetCardFooterProps {
  preset: CatalogEntry;
  isRenaming: boolean;
  onRenamingChange(isRenaming: boolean): void;
  onOpenMenu(event: MouseEvent): void;
}

export function PresetCardFooter({
  preset,
  isRenaming,
  onRenamingChange,
  onOpenMenu,
}: PresetCardFooterProps) {
  // A preset that can't be edited gets no rename callback and no sync symbol, but keeps its
  // actions button.
  const isEditable = isEditablePreset(preset);

  // The tag row is chosen with a ternary because `length && ...` would print a 0 for an empty
  // list.
  return (
    <>
      <div className="flex h-11 items-center gap-2 pr-1.5 pl-3">
        <PresetName
          preset={preset}
          isRenaming={isRenaming}
          onRenamingChange={isEditable ? onRenamingChange : undefined}
        />
        <PresetOrigin preset={preset} />
        {isEditable && (
          <span className="relative -mx-1.5 size-8 shrink-0 empty:hidden">
            <SyncSymbol kind="preset" id={preset.id} />
          </span>
        )}
        <IconButton
          size="sm"
          icon={Ellipsis}
          label="Preset actions"
          aria-haspopup="menu"
          onClick={onOpenMenu}
        />
      </div>
      {preset.tags?.length ? <PresetTags tags={preset.tags} /> : null}
    </>
  );
}
