/*
 * Heads the preview with the name of the large screen, a live badge while presenting, and a button
 * that folds the dock of other screens. The dock's state is shared through its store, and the
 * button appears only when the dock has screens in it.
 */
import { PanelBottomClose, PanelBottomOpen } from 'lucide-react';
import { useEffect } from 'react';
import { IconButton, PanelHeader } from '@/components/ui';
import { useIsPresentingLive } from '@/hooks/live/useIsPresentingLive';
import { useScreenName } from '@/hooks/live/useScreenName';
import { useScreenDockStore } from '@/stores/live/screenDockStore';
import { useDisplaysStore } from '@/stores/screens/displayOutputStore';
import { LiveBadge } from '../LiveBadge';

export function LivePreviewHeader() {
  const { activeScreenId, dockOrder, dockCollapsed, toggleDockCollapsed } = useScreenDockStore();
  const heroName = useScreenName(activeScreenId);
  const isLive = useIsPresentingLive();
  const hasNewDisplays = useDisplaysStore((state) => state.newDisplayFingerprints.length > 0);

  // New displays count as seen once the dock is open. If it is folded when one arrives, the dot on
  // the button marks it, and unfolding runs this effect again and acknowledges it.
  useEffect(() => {
    if (hasNewDisplays && !dockCollapsed) useDisplaysStore.getState().acknowledgeNewDisplays();
  }, [hasNewDisplays, dockCollapsed]);

  return (
    <PanelHeader title="Preview" detail={heroName}>
      {/* At the left, since notices show over the other end. */}
      {isLive && <LiveBadge className="mr-auto" />}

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
