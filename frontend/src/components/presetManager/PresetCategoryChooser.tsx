/*
 * Asks what kind of preset to make and opens the editor on an empty one of that kind. The modal
 * store holds the whole state: `isChoosingCategory` shows the dialog, and a tile passes its
 * category to `openEditor` with no nodes. Cancelling or closing leads back to the preset manager,
 * not out of it.
 */
import { cn, Icon, Modal } from '@/components/ui';
import { useConfidenceEditorFlag } from '@/hooks/presetManager/useConfidenceEditorFlag';
import { usePresetManagerModal } from '@/stores/presetManager/presetManagerModal';
import { TYPE_LOOKS } from './presetKinds';

/**
 * The look is spread last, so a `category` or `hint` key added to a TYPE_LOOKS entry would replace
 * the one written here. The scripture category takes its look from the `verse` key.
 */
const CHOICES = [
  { category: 'song', hint: 'Lyrics & Title tabs', ...TYPE_LOOKS.song },
  { category: 'scripture', hint: 'Bible verse layout', ...TYPE_LOOKS.verse },
  { category: 'slide', hint: 'Title, Body, Quote, Blank', ...TYPE_LOOKS.slide },
  { category: 'confidence', hint: 'Stage monitor (dev)', ...TYPE_LOOKS.confidence },
] as const;

export function PresetCategoryChooser() {
  const { isChoosingCategory, openEditor, openPresetManager } = usePresetManagerModal();
  // With the flag off, the confidence tile is filtered out before drawing, so three equal columns
  // fill the row and no gap is left.
  const offersConfidence = useConfidenceEditorFlag();

  return (
    <Modal
      open={isChoosingCategory}
      onClose={openPresetManager}
      title="What type of preset?"
      description="Choose a category to determine which layout tabs will be available"
      secondaryAction={{ label: 'Cancel', onClick: openPresetManager }}
    >
      <div className="mt-2 grid auto-cols-fr grid-flow-col gap-2.5">
        {CHOICES.filter(({ category }) => offersConfidence || category !== 'confidence').map((choice) => (
          <button
            key={choice.category}
            type="button"
            className={cn(
              'flex flex-col items-center gap-1 rounded-md border border-default bg-surface-2 px-2 py-5 transition hover:border-strong hover:bg-surface-3',
              choice.category === 'confidence' && 'border-dashed border-warning/50',
            )}
            onClick={() => openEditor({ category: choice.category, nodes: [] })}
          >
            <span
              className={cn(
                'mb-2 grid size-11 place-items-center rounded-md bg-current/13',
                choice.colorClass,
              )}
            >
              <Icon icon={choice.icon} size={22} />
            </span>
            <span className="text-small font-semibold">{choice.label}</span>
            <span className="text-caption text-tertiary">{choice.hint}</span>
          </button>
        ))}
      </div>
    </Modal>
  );
}
