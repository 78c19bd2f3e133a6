/*
 * Mounts the posts dialog the first time the store's flag turns on and keeps it mounted from then
 * on, so closing only changes what the boundary is told.
 */
import { Suspense, useState } from 'react';
import { loadOnDemand } from '@/components/ui';
import { LazyEditorBoundary } from '@/components/workspace/LazyEditorBoundary';
import { useUnifiedStore } from '@/stores/unifiedStore';

const SundayPostsDialog = loadOnDemand(async () => (await import('./SundayPostsDialog')).default);

/** The dialog is fetched when it is first opened. */
export function SundayPostsHost() {
  const { sundayPostsOpen: isOpen, setSundayPostsOpen } = useUnifiedStore((state) => state.modals);
  const [wasOpened, setOpened] = useState(isOpen);
  // Setting state during render makes React render again at once; the wasOpened check keeps that
  // from looping.
  if (isOpen && !wasOpened) setOpened(true);

  return (
    wasOpened && (
      <LazyEditorBoundary open={isOpen} onClose={() => setSundayPostsOpen(false)}>
        <Suspense>
          <SundayPostsDialog />
        </Suspense>
      </LazyEditorBoundary>
    )
  );
}
