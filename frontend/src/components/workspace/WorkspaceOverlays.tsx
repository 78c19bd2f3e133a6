import { PerformanceMonitorHost } from '@/components/performance/PerformanceMonitorHost';
import { SongEditorHost } from '@/components/songs/editor/SongEditorHost';

/** Dialogs and prompts that belong to no panel, and keep running when one fails. */
export function WorkspaceOverlays() {
  return (
    <>
      <SongEditorHost />
      {import.meta.env.DEV && <PerformanceMonitorHost />}
    </>
  );
}
