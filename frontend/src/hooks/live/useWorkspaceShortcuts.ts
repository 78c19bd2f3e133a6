/*
 * Runs startWorkspaceKeys as a mount effect, so a function it returns serves as the cleanup on
 * unmount.
 */
import { useEffect } from 'react';
import { SHORTCUT_HELP } from '@/services/commands/shortcutHelp';
import { startWorkspaceKeys } from '@/services/commands/workspaceKeys';

export function useWorkspaceShortcuts() {
  useEffect(startWorkspaceKeys, []);
  return { shortcuts: SHORTCUT_HELP };
}
