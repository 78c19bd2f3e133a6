/*
 * Connects the editor's target in the store to the dialog, and shows a loading state while the
 * editor's code arrives.
 */
import { Suspense } from 'react';
import { LoadingState, loadOnDemand } from '@/components/ui';
import { LazyEditorBoundary } from '@/components/workspace/LazyEditorBoundary';
import { SlideEditorModalHost } from '@/components/workspace/SlideEditorModalHost';
import { useUnifiedStore } from '@/stores/unifiedStore';

/**
 * This is created once, outside the component, because a new lazy component on each render would
 * remount the editor and lose its state.
 */
const SlideEditorBody = loadOnDemand(async () => (await import('./SlideEditorBody')).SlideEditorBody);

/** Loads the slide editor when a deck is first opened. */
export function SlideEditorHost() {
  const isOpen = useUnifiedStore((state) => state.modals.slideEditorTarget !== null);
  const close = useUnifiedStore((state) => state.modals.closeSlideEditor);

  // The key remounts the body for another target. Its prefix keeps a deck and a timeline slide
  // apart even if their ids are equal.
  return (
    <LazyEditorBoundary open={isOpen} onClose={close}>
      <SlideEditorModalHost>
        {(target) => (
          <div className="flex h-220 min-h-0 flex-col">
            <Suspense fallback={<LoadingState label="Opening the slides…" className="flex-1" />}>
              <SlideEditorBody
                key={target.kind === 'library' ? `library:${target.deckId}` : `timeline:${target.slideId}`}
                target={target}
                isOpen={isOpen}
                onClose={close}
              />
            </Suspense>
          </div>
        )}
      </SlideEditorModalHost>
    </LazyEditorBoundary>
  );
}
