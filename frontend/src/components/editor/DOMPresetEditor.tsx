import { useEffect } from 'react';
import { LoadingState, ResourceErrorBoundary } from '@/components/ui';
import { attachEditorKeys } from '@/services/editor/editorKeys';
import { watchReadability } from '@/services/editor/readability/readabilityCheck';
import { useEditorStore } from '@/stores/editor/editorStore';
import { EditorErrorPanel } from './EditorErrorPanel';
import { EditorHeader, type EditorHeaderProps } from './EditorHeader';
import { CanvasViewport } from './viewport/CanvasViewport';
import { ZoomBar } from './viewport/ZoomBar';

function EditorBody() {
  useEffect(watchReadability, []);

  return (
    <div className="flex min-h-0 flex-1">
      <div className="flex min-w-0 flex-1 flex-col">
        <div className="flex h-11 shrink-0 items-center gap-3 border-b px-3">
          <ZoomBar />
        </div>
        <CanvasViewport />
      </div>
    </div>
  );
}

/** The design editor's screen. A failure below the header leaves the design there to be saved. */
export function DOMPresetEditor(props: EditorHeaderProps) {
  const isLoaded = useEditorStore((state) => state.isLoaded);

  useEffect(attachEditorKeys, []);

  return (
    <div data-preset-editor="true" className="flex min-h-0 flex-1 flex-col">
      <EditorHeader {...props} />
      <ResourceErrorBoundary
        boundaryName="PresetEditor"
        fallback={(_error, reset) => <EditorErrorPanel context="editor" onRetry={reset} />}
      >
        {isLoaded ? <EditorBody /> : <LoadingState label="Loading preset..." className="flex-1" />}
      </ResourceErrorBoundary>
    </div>
  );
}
