/*
 * Draws everything that floats above the panels, in two groups: dialogs that need the workspace,
 * and notices that don't. Both go through the same `Overlays` helper, which wraps each component
 * in an error boundary of its own. To add an overlay, put it into one of the tables; it must work
 * without props.
 */
import type { ComponentType } from 'react';
import { AssistantHost } from '@/components/assistant/AssistantHost';
import { GuideOverlayRoot } from '@/components/guides/GuideOverlayRoot';
import { SongMidiHost } from '@/components/midi/song/SongMidiDialog';
import { NotificationHost } from '@/components/notifications/NotificationHost';
import { PerformanceMonitorHost } from '@/components/performance/PerformanceMonitorHost';
import { ScanHandoffModal } from '@/components/phone/ScanHandoffModal';
import { NewScreenPrompt } from '@/components/screens/NewScreenPrompt';
import { SlideEditorHost } from '@/components/slides/editor/SlideEditorHost';
import { SmartImportModal } from '@/components/smartImport/SmartImportModal';
import { SongEditorHost } from '@/components/songs/editor/SongEditorHost';
import { SundayPostsHost } from '@/components/sundayPosts/SundayPostsHost';
import { TooltipLayer } from '@/components/ui';
import { UpdateGateOverlay } from '@/components/updates/UpdateGateOverlay';
import { FpsChoiceModal } from '@/components/video/FpsChoiceModal';
import { OverlayBoundary } from './ErrorBoundaries';

/**
 * In a production build the last condition is `false`, and spreading that adds nothing.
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

/**
 * Kept apart from the dialogs so that it can be mounted without them.
 */
const NOTICES = { NotificationHost, TooltipLayer, UpdateGateOverlay };

/** Each keeps running when a panel or another one fails. */
function Overlays({ overlays }: { overlays: Record<string, ComponentType> }) {
  // The table's key serves as React key and as the boundary's name. Property names survive
  // minification, which a component's function name may not. The order of the entries is the order
  // in the DOM, so among overlays of equal stacking a later one covers an earlier one.
  return Object.entries(overlays).map(([name, Overlay]) => (
    <OverlayBoundary key={name} name={name}>
      <Overlay />
    </OverlayBoundary>
  ));
}

/** The dialogs and prompts that belong to no panel. */
export function WorkspaceDialogs() {
  return <Overlays overlays={DIALOGS} />;
}

/** What the operator is told, whether or not the workspace shows. */
export function Notices() {
  return <Overlays overlays={NOTICES} />;
}
