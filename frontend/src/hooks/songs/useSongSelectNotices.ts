import type { SongSelectSong } from '@shared/import/songSelectText';
import { ORIGINAL_VERSION_ID } from '@shared/song/versions';
import { useEffect } from 'react';
import { churchCcliLicenseNumber } from '@/stores/account/accountStore';
import { notify, notifySuccess } from '@/stores/notifications/notify';
import { useLyricEditorStore } from '@/stores/songs/lyricEditorStore';
import { useUnifiedStore } from '@/stores/unifiedStore';

const LICENSE_HINT_ID = 'ccli-license-from-songselect';

function announce(download: SongSelectSong, hasFilledDetails: boolean): void {
  const { hints, dismissHint } = useUnifiedStore.getState().settings;
  const hintsAtLicense =
    Boolean(download.churchCcliLicense) && !hints.dismissed[LICENSE_HINT_ID] && !churchCcliLicenseNumber();

  // One toast shows at a time, so the hint would otherwise push this one aside before it is drawn.
  if (hasFilledDetails)
    notifySuccess('Song details filled in from SongSelect.', { mustBeSeen: hintsAtLicense });
  if (!hintsAtLicense) return;

  notify.info(
    'Your CCLI license number can show on song title slides. Add it under Church settings on the website.',
    { mustBeSeen: true },
  );
  dismissHint(LICENSE_HINT_ID);
}

/** Tells the operator what a pasted SongSelect download brought with it. */
export function useSongSelectNotices(): void {
  useEffect(
    () =>
      useLyricEditorStore.subscribe(({ download, versionId }, before) => {
        if (download && download !== before.download) announce(download, versionId === ORIGINAL_VERSION_ID);
      }),
    [],
  );
}
