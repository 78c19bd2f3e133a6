import { useEffect } from 'react';
import { createWorkspaceKeyHandler } from '@/live/workspaceKeys';

export function useWorkspaceShortcuts(): void {
  useEffect(() => {
    const onKeyDown = createWorkspaceKeyHandler();

    // On the window, so that every panel and every layer has seen the key first.
    window.addEventListener('keydown', onKeyDown);
    return () => window.removeEventListener('keydown', onKeyDown);
  }, []);
}
