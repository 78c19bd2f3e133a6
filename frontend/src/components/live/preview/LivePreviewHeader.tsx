import { PanelBottomClose, PanelBottomOpen } from 'lucide-react';
import { useEffect } from 'react';
import { IconButton, PanelHeader } from '@/components/ui';
import { useIsPresentingLive } from '@/hooks/live/useIsPresentingLive';
import { useScreenName } from '@/hooks/live/useScreenName';
import { useScreenDockStore } from '@/stores/live/screenDockStore';
import { useDisplaysStore } from '@/stores/screens/displayOutputStore';

export function LivePreviewHeader() {
  const { activeScreenId, dockOrder, dockCollapsed, toggleDockCollapsed } = useScreenDockStore();
  const heroName = useScreenName(activeScreenId);
  const isLive = useIsPresentingLive();
  const hasNewDisplays = useDisplaysStore((state) => state.newDisplayFingerprints.length > 0);

  useEffect(() => {
    if (hasNewDisplays && !dockCollapsed) useDisplaysStore.getState().acknowledgeNewDisplays();
  }, [hasNewDisplays, dockCollapsed]);

  return (
    <PanelHeader title="Preview" detail={heroName}>
      {isLive && (
        <span className="mr-2 flex items-center gap-1.5 font-semibold text-caption text-live-text">
          <span className="size-1.5 rounded-full bg-live" />
          Live
        </span>
      )}

      {dockOrder.length > 0 && (
        <span className="relative flex">
          <IconButton
            size="sm"
            icon={dockCollapsed ? PanelBottomOpen : PanelBottomClose}
            label={dockCollapsed ? 'Show the other screens' : 'Hide the other screens'}
            aria-expanded={!dockCollapsed}
            onClick={toggleDockCollapsed}
          />
          {dockCollapsed && hasNewDisplays && (
            <span className="pointer-events-none absolute top-0 right-0 size-2 rounded-full bg-accent" />
          )}
        </span>
      )}
    </PanelHeader>
  );
}
