/*
 * Draws the closing row of the lyric editor: cancel, save, and save as a new version when a stored
 * version is open. Saving waits for the result and closes the editor only on success.
 */
import { useState } from 'react';
import { Button } from '@/components/ui';
import { useOpenVersion } from '@/hooks/songs/useOpenVersion';
import { saveOpenVersion } from '@/services/songs/lyricSaving';
import { saveAsNewVersion } from '@/services/songs/versionCommands';
import { useLyricEditorStore } from '@/stores/songs/lyricEditorStore';

export function LyricEditorFooter({ isEmpty, onClose }: { isEmpty: boolean; onClose(): void }) {
  const open = useOpenVersion();
  const isTyping = useLyricEditorStore((state) => state.typing !== null);
  const [isSaving, setSaving] = useState(false);
  // Text still being typed counts as content, even if no slides exist yet. With no slides and no
  // typing there is nothing to save.
  const isDisabled = isSaving || (isEmpty && !isTyping);

  async function save() {
    setSaving(true);
    const isSaved = await saveOpenVersion();
    setSaving(false);
    // A save that reports false leaves the editor open with the draft still in it.
    if (isSaved) onClose();
  }

  return (
    <div className="flex shrink-0 items-center justify-end gap-2 border-t bg-surface-2/60 px-4 py-3">
      <Button variant="ghost" onClick={onClose}>
        Cancel
      </Button>
      {open && (
        <Button variant="secondary" disabled={isDisabled} onClick={() => saveAsNewVersion(open)}>
          Save as new version
        </Button>
      )}
      <Button loading={isSaving} disabled={isDisabled} data-tour="lyriceditor.save" onClick={save}>
        {open ? 'Save' : 'Add to library'}
      </Button>
    </div>
  );
}
