import { ORIGINAL_VERSION_ID } from '@shared/song/versions';
import { useEffect } from 'react';
import { churchCcliLicenseNumber } from '@/services/account/account';
import { notify } from '@/services/notifications/notify';
import { useLyricEditorStore } from '@/stores/songs/lyricEditorStore';
import { useUnifiedStore } from '@/stores/unifiedStore';

const LICENSE_HINT_ID = 'ccli-license-from-songselect';

function hintAtLicenseOnce(): void {
  const { hints, dismissHint } = useUnifiedStore.getState().settings;
  if (hints.dismissed[LICENSE_HINT_ID] || churchCcliLicenseNumber()) return;

  notify.info(
    'Your CCLI license number can show on song title slides. Add it under Church settings on the website.',
  );
  dismissHint(LICENSE_HINT_ID);
}

/** Tells the operator what a pasted SongSelect download brought with it. */
export function useSongSelectNotices(): void {
  useEffect(
    () =>
      useLyricEditorStore.subscribe(({ download, versionId }, before) => {
        if (!download || download === before.download) return;

        if (versionId === ORIGINAL_VERSION_ID) notify.success('Song details filled in from SongSelect.');
        if (download.churchCcliLicense) hintAtLicenseOnce();
      }),
    [],
  );
}
