import { SongMidiHost } from '@/components/midi/song/SongMidiDialog';
import { NotificationHost } from '@/components/notifications/NotificationHost';
import { PerformanceMonitorHost } from '@/components/performance/PerformanceMonitorHost';
import { NewScreenPrompt } from '@/components/screens/NewScreenPrompt';
import { SlideEditorHost } from '@/components/slides/editor/SlideEditorHost';
import { SmartImportModal } from '@/components/smartImport/SmartImportModal';
import { SongEditorHost } from '@/components/songs/editor/SongEditorHost';
import { TooltipLayer } from '@/components/ui';
import { FpsChoiceModal } from '@/components/video/FpsChoiceModal';
import { OverlayBoundary } from './ErrorBoundaries';

const OVERLAYS = {
  NewScreenPrompt,
  SongEditorHost,
  SongMidiHost,
  SmartImportModal,
  FpsChoiceModal,
  SlideEditorHost,
  ...(import.meta.env.DEV && { PerformanceMonitorHost }),
  NotificationHost,
  TooltipLayer,
};

/** Dialogs, prompts and notices that belong to no panel. Each keeps running when a panel or another one fails. */
export function WorkspaceOverlays() {
  return Object.entries(OVERLAYS).map(([name, Overlay]) => (
    <OverlayBoundary key={name} name={name}>
      <Overlay />
    </OverlayBoundary>
  ));
}
