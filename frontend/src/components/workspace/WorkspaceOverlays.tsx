import { SongMidiHost } from '@/components/midi/song/SongMidiDialog';
import { PerformanceMonitorHost } from '@/components/performance/PerformanceMonitorHost';
import { NewScreenPrompt } from '@/components/screens/NewScreenPrompt';
import { SlideEditorHost } from '@/components/slides/editor/SlideEditorHost';
import { SmartImportModal } from '@/components/smartImport/SmartImportModal';
import { SongEditorHost } from '@/components/songs/editor/SongEditorHost';
import { FpsChoiceModal } from '@/components/video/FpsChoiceModal';

/** Dialogs and prompts that belong to no panel, and keep running when one fails. */
export function WorkspaceOverlays() {
  return (
    <>
      <NewScreenPrompt />

      <SongEditorHost />
      <SongMidiHost />
      <SmartImportModal />
      <FpsChoiceModal />
      <SlideEditorHost />
      {import.meta.env.DEV && <PerformanceMonitorHost />}
    </>
  );
}
