/*
 * Shows the slide editor in a dialog for as long as the store holds a target. The store decides
 * what is edited, the caller draws it, and closing goes through a guard around the store's own
 * close action.
 */
import type { ReactNode } from 'react';
import { Modal, useLastDefined } from '@/components/ui';
import { useGuardedModalClose } from '@/hooks/workspace/useGuardedModalClose';
import { useUnifiedStore } from '@/stores/unifiedStore';
import type { SlideEditorTarget } from '@/stores/workspace/modalsSlice';

/** The id that the editor gives its title, which names the dialog. */
export const SLIDE_EDITOR_TITLE_ID = 'slide-editor-title';

export function SlideEditorModalHost({ children }: { children(target: SlideEditorTarget): ReactNode }) {
  const target = useUnifiedStore((state) => state.modals.slideEditorTarget);
  const close = useGuardedModalClose(useUnifiedStore((state) => state.modals.closeSlideEditor));
  // The target is null as soon as the editor closes; the last one keeps the content drawn while
  // the dialog goes away.
  const shownTarget = useLastDefined(target);

  return (
    <Modal
      open={target !== null}
      onClose={close}
      size="lg"
      bare
      closeOnEsc={false}
      aria-labelledby={SLIDE_EDITOR_TITLE_ID}
    >
      {shownTarget && children(shownTarget)}
    </Modal>
  );
}
