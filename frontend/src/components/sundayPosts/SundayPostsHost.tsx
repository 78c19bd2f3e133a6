import { lazy, Suspense, useState } from 'react';
import { useUnifiedStore } from '@/stores/unifiedStore';

const SundayPostsDialog = lazy(() => import('./SundayPostsDialog'));

/** The dialog is fetched when it is first opened. */
export function SundayPostsHost() {
  const isOpen = useUnifiedStore((state) => state.modals.sundayPostsOpen);
  const [wasOpened, setOpened] = useState(isOpen);
  if (isOpen && !wasOpened) setOpened(true);

  return (
    wasOpened && (
      <Suspense>
        <SundayPostsDialog />
      </Suspense>
    )
  );
}
