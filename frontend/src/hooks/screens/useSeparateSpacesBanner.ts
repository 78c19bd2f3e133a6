/*
 * Asks once on mount whether separate Spaces are on, shows a banner if so, and takes the banner
 * down on unmount.
 */
import { useEffect } from 'react';
import { notify } from '@/stores/notifications/notify';

const SEPARATE_SPACES_BANNER_ID = 'separate-spaces';

/** While mounted, warns of the macOS setting that breaks output windows. */
export function useSeparateSpacesBanner(): void {
  useEffect(() => {
    let isMounted = true;

    async function check() {
      // A query that fails counts as off, so it raises no banner.
      const isOn = await window.appAPI.screens.getSeparateSpaces().catch(() => false);
      // The answer can come after unmount, when no cleanup is left to dismiss a banner.
      if (!isOn || !isMounted) return;

      notify.banner(SEPARATE_SPACES_BANNER_ID, 'Check a display setting', {
        description: 'Turn off “Displays have separate Spaces” in System Settings, then restart your Mac.',
      });
    }
    void check();

    return () => {
      isMounted = false;
      notify.dismissBanner(SEPARATE_SPACES_BANNER_ID);
    };
  }, []);
}
