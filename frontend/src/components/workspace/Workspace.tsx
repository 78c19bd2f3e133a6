/*
 * Composes the main screen: the top bar above, and below it the four panels, which
 * `WorkspaceLayout` receives as ready elements and places. The panels share one drag-and-drop
 * context, which the top bar stays outside of. The root element also carries the app's state as
 * attributes, and two services run for as long as this component is mounted.
 */
import { useEffect } from 'react';
import { AutoPilotPanel } from '@/components/autopilot/AutoPilotPanel';
import { MediaBrowserPanel } from '@/components/library/MediaBrowserPanel';
import { LivePreviewPanel } from '@/components/live/preview/LivePreviewPanel';
import { WorkspaceDndContext } from '@/components/timeline/drag/WorkspaceDndContext';
import { TimelinePanel } from '@/components/timeline/TimelinePanel';
import { followListening } from '@/services/autopilot/listening/followListening';
import { answerStrayFiles } from '@/services/media/answerStrayFiles';
import { useAutopilotControlStore } from '@/stores/autopilot/autopilotControlStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { TopBar } from './TopBar';
import { WorkspaceLayout } from './WorkspaceLayout';

export function Workspace() {
  const isGrid = useUnifiedStore((state) => state.settings.timeline.layout === 'grid');
  // Passed on as `isListening || undefined`, because React would write `false` into a data
  // attribute as text, and a selector for its mere presence would still match.
  const isListening = useAutopilotControlStore((state) => state.isListening);
  // Every status other than `ready` counts as opening.
  const isOpening = useUnifiedStore((state) => state.init.status !== 'ready');

  // Both functions are used as effects themselves: they start on mount, and whatever they return
  // becomes the cleanup.
  useEffect(followListening, []);
  useEffect(answerStrayFiles, []);

  return (
    <div
      data-app-root
      data-autopilot-listening={isListening || undefined}
      aria-busy={isOpening}
      className="flex h-screen flex-col"
    >
      <TopBar />
      <WorkspaceDndContext>
        <WorkspaceLayout
          isGrid={isGrid}
          browser={<MediaBrowserPanel />}
          preview={<LivePreviewPanel fitContent={isGrid} />}
          timeline={<TimelinePanel />}
          autopilot={<AutoPilotPanel isGrid={isGrid} />}
        />
      </WorkspaceDndContext>
    </div>
  );
}
