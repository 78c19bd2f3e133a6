/*
 * Asks what to do with unsaved changes while the store holds a save prompt, and passes the choice
 * to that prompt's `answer`. Closing the dialog counts as Cancel.
 */
import { Button, Modal, useLastDefined } from '@/components/ui';
import { type SaveAnswer, useLyricEditorStore } from '@/stores/songs/lyricEditorStore';

export function SaveChangesPrompt() {
  const prompt = useLyricEditorStore((state) => state.savePrompt);
  // Taken from the last prompt, so the name stays in the text when the prompt is null again.
  const name = useLastDefined(prompt)?.versionName || 'this version';
  // Does nothing if the prompt is already gone.
  const answerWith = (answer: SaveAnswer) => () => prompt?.answer(answer);

  return (
    <Modal
      open={prompt !== null}
      onClose={answerWith('cancel')}
      size="sm"
      layer="high"
      title={`Save changes to ${name}?`}
      actions={
        <>
          <Button variant="ghost" onClick={answerWith('cancel')}>
            Cancel
          </Button>
          <Button variant="secondary" onClick={answerWith('discard')}>
            Don't save
          </Button>
          <Button data-modal-autofocus onClick={answerWith('save')}>
            Save
          </Button>
        </>
      }
    >
      <p className="text-small text-secondary">You changed {name} and haven't saved it yet.</p>
    </Modal>
  );
}
