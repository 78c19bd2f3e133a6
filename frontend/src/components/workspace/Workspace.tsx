import { useUnifiedStore } from '@/stores/unifiedStore';
import { TopBar } from './TopBar';
import { WorkspaceLayout } from './WorkspaceLayout';

export function Workspace() {
  const isGrid = useUnifiedStore((state) => state.settings.timeline.layout === 'grid');

  return (
    <div data-app-root className="flex h-screen flex-col">
      <TopBar />
      <WorkspaceLayout
        isGrid={isGrid}
        // The library.
        browser={null}
        // What is on the screens.
        preview={null}
        // The service.
        timeline={null}
      />
    </div>
  );
}
