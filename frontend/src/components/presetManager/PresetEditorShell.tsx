import { type ComponentType, useEffect, useState } from 'react';
import type { PresetEditorProps } from '@/components/editor/PresetEditorModalWrapper';
import { DelayedLoadingIndicator, Modal, useLastDefined } from '@/components/ui';
import { LazyEditorBoundary } from '@/components/workspace/LazyEditorBoundary';
import { usePresetManagerModal } from '@/stores/presetManager/presetManagerModal';

export const loadPresetEditor = () => import('@/components/editor/PresetEditorModalWrapper');

/** Not `lazy`: React holds a suspended tree back for a third of a second, even when its code is at hand. */
function LoadedEditor({ onLoaded, ...props }: PresetEditorProps & { onLoaded(isLoaded: true): void }) {
  const [Editor, setEditor] = useState<ComponentType<PresetEditorProps>>();

  useEffect(() => {
    loadPresetEditor().then(
      ({ PresetEditorModalWrapper }) => {
        setEditor(() => PresetEditorModalWrapper);
        onLoaded(true);
      },
      (error) =>
        setEditor(() => {
          throw error;
        }),
    );
  }, [onLoaded]);

  return Editor ? (
    <Editor {...props} />
  ) : (
    <DelayedLoadingIndicator label="Opening the preset editor" className="flex-1" />
  );
}

/** The editor's window. It opens at once, and the editor's code arrives inside it. */
export function PresetEditorShell() {
  const editing = usePresetManagerModal((state) => state.editing);
  const onClose = usePresetManagerModal((state) => state.closeEditor);
  const subject = useLastDefined(editing);
  // Until then there is no Back button, and no work to lose.
  const [hasCode, setHasCode] = useState(false);

  return (
    <Modal
      bare
      open={editing !== null}
      onClose={onClose}
      closeOnBackdrop={!hasCode}
      closeOnEsc={!hasCode}
      aria-label="Preset editor"
      // As large as it can be under the top bar. A rounded clip would keep the canvas from hiding the workspace from
      // the compositor.
      className="h-[calc(100vh-68px)] max-w-[1700px] self-end overflow-visible"
    >
      <LazyEditorBoundary open={editing !== null} onClose={onClose}>
        {subject && <LoadedEditor subject={subject} onClose={onClose} onLoaded={setHasCode} />}
      </LazyEditorBoundary>
    </Modal>
  );
}
