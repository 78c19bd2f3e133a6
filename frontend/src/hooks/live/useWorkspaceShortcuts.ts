import { useEffect } from 'react';
import { SHORTCUT_HELP } from '@/services/commands/shortcutHelp';
import { createWorkspaceKeyHandler } from '@/services/commands/workspaceKeys';

export function useWorkspaceShortcuts() {
  useEffect(() => {
    const onKeyDown = createWorkspaceKeyHandler();

    // On the window, so that every panel and every layer has seen the key first.
    window.addEventListener('keydown', onKeyDown);
    return () => window.removeEventListener('keydown', onKeyDown);
  }, []);

  return { shortcuts: SHORTCUT_HELP };
}
