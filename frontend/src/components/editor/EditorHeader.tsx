import { ArrowLeft, Check, CircleAlert, Keyboard, LoaderCircle, Redo2, Undo2 } from 'lucide-react';
import { Button, cn, Icon, IconButton, TextField } from '@/components/ui';
import { redo, undo } from '@/services/editor/commands/historyCommands';
import { selectIsDirty } from '@/stores/editor/editorSelectors';
import { useEditorStore } from '@/stores/editor/editorStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { shortcutTooltip } from '@/utils/editor/shortcuts';

const STATUS_LOOKS = {
  saving: { icon: LoaderCircle, text: 'Saving…' },
  saved: { icon: Check, text: 'All changes saved' },
  error: { icon: CircleAlert, text: "Couldn't save" },
};

function SaveStatus() {
  const status = useEditorStore((state) =>
    state.saveStatus === 'saved' && selectIsDirty(state) ? 'idle' : state.saveStatus,
  );
  const look = status === 'idle' ? undefined : STATUS_LOOKS[status];

  return (
    <span
      aria-live="polite"
      className={cn(
        'inline-flex items-center gap-1.5 text-caption whitespace-nowrap',
        status === 'error' ? 'text-error' : 'text-tertiary',
      )}
    >
      {look && (
        <Icon icon={look.icon} size={13} className={cn(status === 'saving' && 'motion-safe:animate-spin')} />
      )}
      {look?.text}
    </span>
  );
}

function PresetUsageBadge() {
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

function NameField() {
  const presetName = useEditorStore((state) => state.presetName);

  return (
    <TextField
      size="sm"
      aria-label="Preset name"
      placeholder="Enter preset name..."
      data-tour="preseteditor.name"
      className="w-64 shrink-0"
      value={presetName}
      onChange={(event) => useEditorStore.setState({ presetName: event.target.value })}
    />
  );
}

function HistoryButton({ direction }: { direction: 'undo' | 'redo' }) {
  const isAvailable = useEditorStore((state) => state.history[direction].length > 0);
  const isUndo = direction === 'undo';

  return (
    <IconButton
      size="sm"
      icon={isUndo ? Undo2 : Redo2}
      label={isAvailable ? `${isUndo ? 'Undo' : 'Redo'} last change` : `Nothing to ${direction}`}
      title={isAvailable ? shortcutTooltip(direction) : ''}
      data-tour={`preseteditor.${direction}`}
      disabled={!isAvailable}
      onClick={isUndo ? undo : redo}
    />
  );
}

export interface EditorHeaderProps {
  onBack(): void;
  onSaveAndClose(): void;
}

export function EditorHeader({ onBack, onSaveAndClose }: EditorHeaderProps) {
  const canSave = useEditorStore((state) => state.isLoaded && state.saveStatus !== 'saving');

  return (
    <div
      role="group"
      aria-label="Editor toolbar"
      className="flex h-13 shrink-0 items-center gap-2 border-b px-3"
    >
      <h2 className="sr-only">Preset Editor</h2>
      <Button
        variant="ghost"
        size="sm"
        icon={ArrowLeft}
        aria-label="Back to Preset Manager"
        title="Back to Preset Manager"
        data-tour="preseteditor.back"
        onClick={onBack}
      >
        Back
      </Button>
      <span className="mr-1 h-5 w-px bg-default" />
      <NameField />
      <PresetUsageBadge />

      <div className="ml-auto flex items-center gap-1">
        <SaveStatus />
        <span className="w-1" />
        <HistoryButton direction="undo" />
        <HistoryButton direction="redo" />
        <IconButton
          size="sm"
          icon={Keyboard}
          label="Keyboard shortcuts"
          title={shortcutTooltip('showShortcuts')}
          data-tour="preseteditor.shortcuts"
          onClick={() => useEditorStore.setState({ showShortcutsPanel: true })}
        />
        <Button
          size="sm"
          className="ml-2"
          data-tour="preseteditor.save"
          disabled={!canSave}
          onClick={onSaveAndClose}
        >
          Save and close
        </Button>
      </div>
    </div>
  );
}
