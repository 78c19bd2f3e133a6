/*
 * Joins the tab rail to the browser of the chosen tab, and takes files dropped on the window for
 * import. The chosen tab is local state, while folding lives in the panel layout store, so a
 * folded panel remembers its tab. Two things change them: a press on the rail, and a pending
 * destination left in a store by another part of the app. An error boundary around the content
 * keeps a crash in one browser away from the rail and the other tabs.
 */
import { memo, useEffect, useState } from 'react';
import { VerseBrowser } from '@/components/bible/VerseBrowser';
import { MediaBrowser } from '@/components/media/MediaBrowser';
import { ErrorState, ResourceErrorBoundary, WindowDropOverlay } from '@/components/ui';
import { useWindowFileDrop } from '@/hooks/library/useWindowFileDrop';
import { importDroppedFiles } from '@/services/media/importFiles';
import { settleUnsavedWork } from '@/services/saving/unsavedWork';
import { useDestinationIntentStore } from '@/stores/guides/destinationIntentStore';
import { useSongEditorStore } from '@/stores/library/songEditorStore';
import { wireMediaFoldersFeed } from '@/stores/media/mediaFoldersStore';
import { handleCollapseToggle, usePanelLayoutStore } from '@/stores/workspace/panelLayoutStore';
import { type BrowserTabId, BrowserTabRail } from './BrowserTabRail';
import { SlidesBrowser } from './slides/SlidesBrowser';
import { SongsBrowser } from './songs/SongsBrowser';

/**
 * Keyed by tab id; a tab added to the rail needs an entry here as well.
 */
const CONTENTS = { Bible: VerseBrowser, Songs: SongsBrowser, Slides: SlidesBrowser, Media: MediaBrowser };

function unfold(): void {
  // Unfolding sets the resting width, which must not replace one that the operator dragged.
  if (usePanelLayoutStore.getState().isBrowserHidden) handleCollapseToggle(true);
}

/**
 * Leaves the editor alone if it already shows a new song, so asking twice doesn't discard what has
 * been typed. Otherwise unsaved work is settled first, and a false answer leaves the editor as it
 * is.
 */
async function openNewSong(): Promise<void> {
  const { isOpen, editingSongId, open } = useSongEditorStore.getState();
  const isOnNewSong = isOpen && editingSongId === null;
  if (!isOnNewSong && (await settleUnsavedWork())) open(null);
}

/** The library: a rail of tabs beside the open one. Pressing the open tab folds it away. */
export const MediaBrowserPanel = memo(function MediaBrowserPanel() {
  const [activeTab, setActiveTab] = useState<BrowserTabId>('Bible');
  const isHidden = usePanelLayoutStore((state) => state.isBrowserHidden);
  const { isDragging, dropProps } = useWindowFileDrop(importDroppedFiles);
  // Passed as the effect itself, so it runs when the panel mounts and anything it returns serves
  // as the cleanup.
  useEffect(wireMediaFoldersFeed, []);

  const { pendingDestination, clearPending } = useDestinationIntentStore();
  useEffect(() => {
    // These two destinations don't belong to the library. They must stay pending here, since
    // clearing them would take them from whoever does handle them.
    if (!pendingDestination || ['ai', 'smart-schedule'].includes(pendingDestination)) return;

    // Of the destinations that get this far, `bible-browser` opens Bible and the rest open Songs.
    setActiveTab(pendingDestination === 'bible-browser' ? 'Bible' : 'Songs');
    unfold();
    // Not awaited, so the destination is cleared at once, even while unsaved work is still being
    // settled. The effect then runs again, finds nothing pending and stops.
    if (pendingDestination === 'new-song') void openNewSong();
    clearPending();
  }, [pendingDestination, clearPending]);

  function onTabChange(tab: BrowserTabId): void {
    // With Songs open, pressing Songs folds the panel. Pressing it again finds the panel hidden
    // and unfolds it on the same tab. Pressing Media unfolds if needed and switches.
    if (tab === activeTab && !isHidden) handleCollapseToggle(false);
    else unfold();
    setActiveTab(tab);
  }

  // The boundary below takes the tab as its reset key, so an error in one tab is cleared by
  // switching to another.
  const Content = CONTENTS[activeTab];

  return (
    <section aria-label="Library" className="flex h-full" {...dropProps}>
      <BrowserTabRail shownTab={isHidden ? null : activeTab} onTabChange={onTabChange} />
      {!isHidden && (
        <div role="tabpanel" aria-label={activeTab} className="flex min-w-68 flex-1 flex-col">
          <ResourceErrorBoundary
            boundaryName={`library-${activeTab}`}
            resetKeys={[activeTab]}
            fallback={(_error, reset) => (
              <ErrorState
                title={`${activeTab} stopped working`}
                description="Your service and your screens are not affected."
                onRetry={reset}
              />
            )}
          >
            <Content />
          </ResourceErrorBoundary>
        </div>
      )}
      <WindowDropOverlay visible={isDragging} />
    </section>
  );
});
