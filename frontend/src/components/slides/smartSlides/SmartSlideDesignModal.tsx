/*
 * Draws the dialog that leads from sermon notes to saved slides, one body for each phase of the
 * smart slides store. The steps and buttons change that store or call the smart slides service,
 * and the dialog redraws from the result; just the discard question is local state. The header
 * button, the modal's own closing and the notes step's Cancel share one close function, which may
 * ignore the request, ask first or leave at once.
 */
import { X } from 'lucide-react';
import { useId, useState } from 'react';
import { Button, ConfirmDialog, EmptyState, ErrorState, Heading, IconButton, Modal } from '@/components/ui';
import {
  leaveSmartSlides,
  SMART_SLIDES_NAME,
  saveDesignedSlides,
} from '@/services/slides/smartSlides/smartSlides';
import { useSmartSlidesStore } from '@/stores/slides/smartSlidesStore';
import { SmartSlidesNotesStep } from './SmartSlidesNotesStep';
import { SmartSlidesTranslationStep } from './SmartSlidesTranslationStep';

/** Makes a deck of a preacher's notes. */
export function SmartSlideDesignModal() {
  const titleId = useId();
  const { isOpen, phase, work } = useSmartSlidesStore();
  const [isAsking, setAsking] = useState(false);

  function close() {
    // While a save runs, a request to close is dropped, whichever control it came from.
    if (work === 'saving') return;
    // In these two phases there are designed slides that haven't been added yet, so the user
    // confirms before they go. From the notes or the empty result, leaving needs no question.
    if (phase === 'translations' || phase === 'saveFailed') setAsking(true);
    else leaveSmartSlides();
  }

  return (
    <>
      <Modal bare open={isOpen} onClose={close} aria-labelledby={titleId} className="h-[85vh]">
        <div className="flex h-14 shrink-0 items-center justify-between border-b pr-3 pl-5">
          <Heading id={titleId} level={4} as="h2">
            {SMART_SLIDES_NAME}
          </Heading>
          <IconButton icon={X} size="sm" label="Close" onClick={close} />
        </div>

        <div className="flex min-h-0 flex-1 flex-col">
          {phase === 'notes' && <SmartSlidesNotesStep onCancel={close} />}
          {phase === 'translations' && <SmartSlidesTranslationStep />}
          {phase === 'empty' && (
            <EmptyState
              title="No slides were created"
              description="Try adding a bit more detail."
              action={<BackToNotes variant="primary" />}
            />
          )}
          {phase === 'saveFailed' && (
            <div data-tour="mediabrowser.smart-slides-save-failed" className="contents">
              <ErrorState
                title="Your slides didn't save"
                description="They're designed and still here. Try saving them again."
                action={
                  <>
                    <BackToNotes variant="secondary" />
                    <Button loading={work === 'saving'} onClick={saveDesignedSlides}>
                      Try saving again
                    </Button>
                  </>
                }
              />
            </div>
          )}
        </div>
      </Modal>

      <ConfirmDialog
        isOpen={isAsking}
        layer="high"
        isDestructive
        title="Discard these slides?"
        message="Your slides haven't been added yet."
        confirmLabel="Discard"
        cancelLabel="Go back"
        onCancel={() => setAsking(false)}
        onConfirm={() => {
          // The service can't reach this local flag, so it is put back here. Left true, the
          // question would stay up after the slides were discarded.
          setAsking(false);
          leaveSmartSlides();
        }}
      />
    </>
  );
}

/**
 * Changes the phase alone. The notes live in the store's rawText, so the notes step comes back
 * with the text still in its box.
 */
function BackToNotes({ variant }: { variant: 'primary' | 'secondary' }) {
  return (
    <Button variant={variant} onClick={() => useSmartSlidesStore.setState({ phase: 'notes' })}>
      Back to my notes
    </Button>
  );
}
