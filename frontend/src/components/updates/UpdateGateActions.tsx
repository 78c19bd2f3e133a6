/*
 * Picks the buttons for the update dialog from what the updater supports, where it stands and
 * whether a web site is configured. The update store drives it: a click starts a check, the button
 * is disabled while work goes on, and once the update is downloaded a click restarts into it.
 */
import { Button } from '@/components/ui';
import { webPage } from '@/services/account/webApi';
import { restartToUpdate } from '@/services/updates/restartToUpdate';
import { useUpdateStore } from '@/stores/updates/updateStore';

/**
 * Shared by the branches that draw a main button, so a tour finds it in whichever state it is.
 */
const BUTTON = 'updategate.update-button';

const openDownloadPage = () => void window.appAPI.shell.openExternal(webPage('/download'));

/** The ways out of the gate: the program's own update, or the web site where that cannot be. */
export function UpdateGateActions({ canInstall }: { canInstall: boolean }) {
  const { isSupported, status } = useUpdateStore();
  const hasWebsite = Boolean(window.appAPI.cloudSettings?.websiteUrl);

  // Without a web site this branch renders nothing, as false draws no element.
  if (!isSupported || !canInstall) {
    return (
      hasWebsite && (
        <Button data-tour={BUTTON} onClick={openDownloadPage}>
          Download the latest version
        </Button>
      )
    );
  }

  if (status.state === 'checking' || status.state === 'downloading') {
    return (
      <Button data-tour={BUTTON} disabled>
        {status.state === 'downloading'
          ? `Downloading… ${status.progress ?? 0}%`
          : 'Checking for the update…'}
      </Button>
    );
  }

  // A failure keeps the main button as a retry, which checks again, and puts the download page
  // beside it as a second way.
  const hasFailed = status.state === 'error';
  return (
    <>
      {hasFailed && hasWebsite && (
        <Button variant="secondary" data-tour="updategate.download-link" onClick={openDownloadPage}>
          Download it from our website instead
        </Button>
      )}
      <Button
        data-tour={BUTTON}
        onClick={() =>
          status.state === 'downloaded' ? restartToUpdate() : window.appAPI.update.checkForUpdates()
        }
      >
        {hasFailed ? 'Try again' : 'Update & restart'}
      </Button>
    </>
  );
}
