/*
 * Offers a menu of starting points for a new preset and opens the preset manager for the one
 * chosen. The entries come from a fixed table, which is filtered by the confidence flag and turned
 * into menu items. An entry with a category goes straight to the editor with its text nodes, and
 * one without a category leads to the choice of a category first.
 */
import type { PresetCategory } from '@shared/presets/document';
import type { PresetType } from '@shared/presets/library/presetMetadata';
import type { ComponentProps } from 'react';
import { cn, Icon, Menu } from '@/components/ui';
import { useConfidenceEditorFlag } from '@/hooks/presetManager/useConfidenceEditorFlag';
import { usePresetManagerModal } from '@/stores/presetManager/presetManagerModal';
import { createDefaultTextNode, type TextPlacement } from '@/utils/presetManager/defaultTextNode';
import { TYPE_LOOKS } from './presetKinds';

interface CreatePresetEntry {
  name: string;
  description: string;
  /**
   * Decides only the icon and its colour. It is separate from the category because the two can
   * differ: the Bible verse looks like 'verse' but belongs to 'scripture'.
   */
  look: PresetType;
  /** Asked for when absent. */
  category?: PresetCategory;
  /** Without any, the preset starts with its category's ready-made layouts. */
  texts?: TextPlacement[];
}

/**
 * The menu keeps this order.
 */
const CREATE_ENTRIES: CreatePresetEntry[] = [
  {
    name: 'Song lyrics',
    description: 'Large centred words, with the credits on the title slide',
    look: 'song',
    category: 'song',
    texts: [{ role: 'song-lyrics', position: 'center' }],
  },
  {
    name: 'Bible verse',
    description: 'A verse under its reference',
    look: 'verse',
    category: 'scripture',
    texts: [
      { role: 'verse-address', position: 'top-center', fontSize: 52 },
      { role: 'verse', position: 'center' },
      { role: 'verse-copyright', position: 'bottom-center' },
    ],
  },
  {
    name: 'Sermon slide',
    description: 'A heading with text below',
    look: 'slide',
    category: 'slide',
    texts: [
      { role: 'slide-title', position: 'top-left', align: 'left' },
      { role: 'slide-body', position: 'center-left', fontSize: 60, align: 'left' },
    ],
  },
  { name: 'Starter layouts', description: 'Choose a type, with every layout set out', look: 'unknown' },
  {
    name: 'Confidence screen',
    description: 'What the stage monitor shows',
    look: 'confidence',
    category: 'confidence',
  },
];

/**
 * Texts are used only together with a category, so an entry that has texts alone would lose them.
 * The Bible verse opens with three nodes in the order listed, and the confidence screen with an
 * empty list.
 */
function createPreset({ category, texts = [] }: CreatePresetEntry): void {
  const modal = usePresetManagerModal.getState();

  // As a map callback, createDefaultTextNode also receives the index and the array, which matters
  // if it is ever given more parameters.
  if (category) modal.openEditor({ category, nodes: texts.map(createDefaultTextNode) });
  else modal.chooseCategory();
}

export function CreatePresetMenu(props: Omit<ComponentProps<typeof Menu>, 'items'>) {
  const offersConfidence = useConfidenceEditorFlag();
  // With the flag off, only the confidence entry drops out and four of the five remain. The
  // starter layouts have no category, so they pass the filter either way.
  const items = CREATE_ENTRIES.filter(({ category }) => offersConfidence || category !== 'confidence').map(
    (entry) => {
      const { icon, colorClass } = TYPE_LOOKS[entry.look];

      return {
        label: entry.name,
        subtitle: entry.description,
        icon: (
          <span className={cn('grid size-7 place-items-center rounded-sm bg-current/13', colorClass)}>
            <Icon icon={icon} size={15} />
          </span>
        ),
        onSelect: () => createPreset(entry),
      };
    },
  );

  return <Menu {...props} items={items} />;
}
