import { Redo2, Undo2 } from 'lucide-react';
import { IconButton } from '@/components/ui';
import { REDO_SHORTCUT, UNDO_SHORTCUT } from '@/utils/undoKeys';

interface UndoRedoButtonsProps {
  tourArea: string;
  canUndo: boolean;
  canRedo: boolean;
  onUndo(): void;
  onRedo(): void;
}

/** For the header of an editor that keeps a history of its own. */
export function UndoRedoButtons({ tourArea, canUndo, canRedo, onUndo, onRedo }: UndoRedoButtonsProps) {
  return (
    <div className="flex items-center gap-0.5">
      <IconButton
        icon={Undo2}
        size="sm"
        label="Undo"
        title={`Undo (${UNDO_SHORTCUT})`}
        data-tour={`${tourArea}.undo`}
        disabled={!canUndo}
        onClick={onUndo}
      />
      <IconButton
        icon={Redo2}
        size="sm"
        label="Redo"
        title={`Redo (${REDO_SHORTCUT})`}
        data-tour={`${tourArea}.redo`}
        disabled={!canRedo}
        onClick={onRedo}
      />
    </div>
  );
}
