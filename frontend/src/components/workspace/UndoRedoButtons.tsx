/*
 * Draws an undo and a redo button side by side. It keeps no history: the caller says which
 * direction is possible and does the work when a button is pressed.
 */
import { Redo2, Undo2 } from 'lucide-react';
import { cn, IconButton } from '@/components/ui';
import { REDO_SHORTCUT, UNDO_SHORTCUT } from '@/utils/undoKeys';

interface UndoRedoButtonsProps {
  /** What the buttons' `data-tour` begins with. */
  tourPrefix: string;
  /**
   * Also decides the spacing: only `sm` leaves a gap between the buttons.
   */
  size?: 'xs' | 'sm';
  canUndo: boolean;
  canRedo: boolean;
  onUndo(): void;
  onRedo(): void;
}

/** For the header of an editor that keeps a history of its own. */
export function UndoRedoButtons({
  tourPrefix,
  size = 'sm',
  canUndo,
  canRedo,
  onUndo,
  onRedo,
}: UndoRedoButtonsProps) {
  // The prefix is joined as it stands, so it must bring its own separator: `editor.` gives
  // `editor.undo`, `editor` gives `editorundo`.
  return (
    <div className={cn('flex items-center', size === 'sm' && 'gap-0.5')}>
      <IconButton
        icon={Undo2}
        size={size}
        label="Undo"
        title={`Undo (${UNDO_SHORTCUT})`}
        data-tour={`${tourPrefix}undo`}
        disabled={!canUndo}
        onClick={onUndo}
      />
      <IconButton
        icon={Redo2}
        size={size}
        label="Redo"
        title={`Redo (${REDO_SHORTCUT})`}
        data-tour={`${tourPrefix}redo`}
        disabled={!canRedo}
        onClick={onRedo}
      />
    </div>
  );
}
