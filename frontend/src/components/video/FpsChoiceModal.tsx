/*
 * Asks what to do with a 60 fps video, one waiting request at a time. The request store holds the
 * queue and the dialog shows its first entry; an answer goes back to that store, which brings up
 * the next one. The tick for remembering is the only state kept here, and it has to be cleared
 * with each answer because the component stays mounted between questions.
 */
import type { FpsChoice } from '@shared/media/manifest';
import { useState } from 'react';
import { Button, Checkbox, Modal, useLastDefined } from '@/components/ui';
import { useOpensUnasked } from '@/hooks/live/useOpensUnasked';
import { findMediaItem } from '@/stores/media/mediaItems';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { answerFpsChoice, useFpsChoiceRequestStore } from '@/stores/video/fpsChoiceRequestStore';

export function FpsChoiceModal() {
  // The queue's head is undefined once the last question is answered. Holding on to the previous
  // one keeps the file name in place while the dialog closes.
  const question = useLastDefined(useFpsChoiceRequestStore((state) => state.pending[0]));
  const isAsking = useOpensUnasked(useFpsChoiceRequestStore((state) => state.pending.length > 0));
  const name = useUnifiedStore(({ media }) => findMediaItem(media.items, question?.mediaId)?.name);
  const [remember, setRemember] = useState(false);

  // Dismissing counts as an answer, so whoever asked is not left waiting. The video is converted,
  // and a ticked box is ignored.
  function close() {
    setRemember(false);
    answerFpsChoice('to30');
  }

  function choose(choice: FpsChoice) {
    // Stored as a setting only when the box is ticked; otherwise the choice holds for this
    // question alone.
    if (remember) useUnifiedStore.getState().settings.setMediaFpsChoice(choice);
    setRemember(false);
    // With the box ticked, the answer also goes to the questions still waiting behind this one.
    answerFpsChoice(choice, { all: remember });
  }

  return (
    <Modal
      open={isAsking}
      onClose={close}
      size="sm"
      layer="high"
      title="This video is 60 frames per second"
      description={name}
      showClose={false}
      closeOnBackdrop={false}
      actions={
        <>
          <Button variant="secondary" data-tour="mediabrowser.fps-keep" onClick={() => choose('keep60')}>
            Keep 60
          </Button>
          <Button data-modal-autofocus data-tour="mediabrowser.fps-convert" onClick={() => choose('to30')}>
            Convert to 30
          </Button>
        </>
      }
    >
      <p className="mb-4 text-small text-secondary">
        Most background videos look the same at 30, and 30 is easier on older computers. Converting happens in
        the background, so you can keep working.
      </p>
      <Checkbox
        label="Remember my choice"
        checked={remember}
        onChange={setRemember}
        data-tour="mediabrowser.fps-remember"
      />
    </Modal>
  );
}
