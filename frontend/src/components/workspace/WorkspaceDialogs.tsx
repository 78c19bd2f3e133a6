/*
 * Gathers the workspace's dialogs in one table and hands it to `Overlays` to be drawn. As the
 * default export of its own module, the component fits React's `lazy`, which expects one.
 * Importing this module statically anywhere would pull all these dialogs into the importing bundle
 * and undo the later fetch.
 */
import { AssistantHost } from '@/components/assistant/AssistantHost';
import { GuideOverlayRoot } from '@/components/guides/GuideOverlayRoot';
import { SongMidiHost } from '@/components/midi/song/SongMidiDialog';
import { PerformanceMonitorHost } from '@/components/performance/PerformanceMonitorHost';
import { ScanHandoffModal } from '@/components/phone/ScanHandoffModal';
import { NewScreenPrompt } from '@/components/screens/NewScreenPrompt';
import { SlideEditorHost } from '@/components/slides/editor/SlideEditorHost';
import { SmartImportModal } from '@/components/smartImport/SmartImportModal';
import { SongEditorHost } from '@/components/songs/editor/SongEditorHost';
import { SundayPostsHost } from '@/components/sundayPosts/SundayPostsHost';
import { FpsChoiceModal } from '@/components/video/FpsChoiceModal';
import { Overlays } from './Overlays';

/**
 * The performance monitor is for development only. In a production build the condition is `false`,
 * and spreading `false` adds no entry.
 */
const DIALOGS = {
  NewScreenPrompt,
  SongEditorHost,
  SongMidiHost,
  SmartImportModal,
  FpsChoiceModal,
  ScanHandoffModal,
  SlideEditorHost,
  SundayPostsHost,
  GuideOverlayRoot,
  AssistantHost,
  ...(import.meta.env.DEV && { PerformanceMonitorHost }),
};

/** The dialogs and prompts that belong to no panel. They are fetched once the service is open. */
export default function WorkspaceDialogs() {
  return <Overlays overlays={DIALOGS} />;
}
