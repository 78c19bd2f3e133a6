/*
 * Lays out the design editor: the header on top, then either a loading state or the body with side
 * bar, tabs, canvas and dialogs. The document is not passed down; these components read it from
 * the editor store, and the host supplies only the header's props. The editor keys are attached
 * for as long as the screen is mounted, while the readability watch belongs to the body and so
 * starts only once a design is loaded.
 */
import { useEffect } from 'react';
import { LibraryRoleNotice } from '@/components/library/LibraryRoleNotice';
import { LoadingState, ResourceErrorBoundary } from '@/components/ui';
import { attachEditorKeys } from '@/services/editor/editorKeys';
import { watchReadability } from '@/services/editor/readability/readabilityCheck';
import { useEditorStore } from '@/stores/editor/editorStore';
import { EditorErrorPanel } from './EditorErrorPanel';
import { EditorHeader, type EditorHeaderProps } from './EditorHeader';
import { ConfidencePresetBar } from './panels/ConfidencePresetBar';
import { EditorSidebar } from './panels/EditorSidebar';
import { KeyboardShortcutsPanel } from './panels/KeyboardShortcutsPanel';
import { LayoutTabs } from './panels/LayoutTabs';
import { MediaPickerDialog } from './panels/media/MediaPickerDialog';
import { VideoBackgroundNotice } from './panels/VideoBackgroundNotice';
import { CanvasViewport } from './viewport/CanvasViewport';
import { ZoomBar } from './viewport/ZoomBar';

function EditorBody() {
  // The function is passed as the effect itself, so anything it returns is run by React as the
  // cleanup.
  useEffect(watchReadability, []);

  return (
    <div className="flex min-h-0 flex-1">
      <EditorSidebar />
      <div className="flex min-w-0 flex-1 flex-col">
        <ConfidencePresetBar />
        <div className="@container flex min-h-11 shrink-0 flex-wrap items-center gap-x-3 gap-y-1 border-b px-3 py-0.5">
          <LayoutTabs />
          <ZoomBar />
        </div>
        <CanvasViewport />
      </div>

      <MediaPickerDialog />
      <KeyboardShortcutsPanel />
      <VideoBackgroundNotice />
    </div>
  );
}

/** The design editor's screen. A failure below the header leaves the design there to be saved. */
export function DOMPresetEditor(props: EditorHeaderProps) {
  const isLoaded = useEditorStore((state) => state.isLoaded);
  // Used as the key of EditorBody. When it changes, the whole body mounts afresh, so local state
  // of the panels and canvas does not carry over from one opening to the next.
  const opening = useEditorStore((state) => state.opening);
  const presetId = useEditorStore((state) => state.presetId);
  // Comparing inside the selector means a render only when the answer changes.
  const isStageDesign = useEditorStore((state) => state.category === 'confidence');

  useEffect(attachEditorKeys, []);

  return (
    <div data-preset-editor="true" className="flex min-h-0 flex-1 flex-col">
      <EditorHeader {...props} />
      {isLoaded && !isStageDesign && <LibraryRoleNotice kind="preset" localId={presetId} />}
      <ResourceErrorBoundary
        boundaryName="PresetEditor"
        fallback={(_error, reset) => <EditorErrorPanel context="editor" onRetry={reset} />}
      >
        {isLoaded ? (
          <EditorBody key={opening} />
        ) : (
          <LoadingState label="Loading preset..." className="flex-1" />
        )}
      </ResourceErrorBoundary>
    </div>
  );
}
