/*
 * Shows the program's version and, where updates are supported, lets the user check for one,
 * follow the download and restart into it. Progress comes from the update store; the result of a
 * check made here is kept locally, and both go into the description. Without update support just
 * the version row remains.
 */
import { useEffect, useState } from 'react';
import { Button, ProgressBar, SettingsRow, SettingsSection } from '@/components/ui';
import { useIsPresentingLive } from '@/hooks/live/useIsPresentingLive';
import { getAppVersion } from '@/services/updates/appVersion';
import { restartToUpdate } from '@/services/updates/restartToUpdate';
import { useUpdateStore } from '@/stores/updates/updateStore';
import { reportLabelledError } from '@/utils/errorReporting';
import { type CheckOutcome, describeTimeLeft, describeUpdate } from '@/utils/updates/describeUpdate';

export function AboutSection() {
  const { isSupported, status, secondsLeft } = useUpdateStore();
  // While presenting live the restart button is left out, so a downloaded update can't be started
  // from here in the middle of a service.
  const isLive = useIsPresentingLive();
  // Null until the version has been read; the label is the bare program name until then.
  const [version, setVersion] = useState<string | null>(null);
  const [outcome, setOutcome] = useState<CheckOutcome>(null);
  // `void` makes the effect return undefined. Otherwise React would receive the promise where it
  // expects a cleanup function.
  useEffect(() => void getAppVersion().then(setVersion), []);

  async function check(): Promise<void> {
    // Clears the last result first, so an old "failed" does not stand beside a running check.
    setOutcome(null);
    try {
      const { upToDate } = await window.appAPI.update.checkForUpdates();
      // When there is something newer the outcome stays null, and the store's status does the
      // telling.
      if (upToDate) setOutcome('nothing-newer');
    } catch (error) {
      reportLabelledError('AccountAboutSection.checkForUpdates', error);
      setOutcome('failed');
    }
  }

  // Blocks a second check during a check or a download. Progress is a percentage and is divided by
  // 100 for the bar, so 45 becomes 0.45 and a missing value 0.
  const isBusy = status.state === 'checking' || status.state === 'downloading';
  return (
    <SettingsSection title="About">
      <SettingsRow
        label={version ? `Orvane v${version}` : 'Orvane'}
        description={isSupported && describeUpdate(status, outcome)}
        control={
          isSupported &&
          (status.state === 'downloaded' ? (
            !isLive && (
              <Button size="sm" data-tour="settings.restart-update" onClick={restartToUpdate}>
                Restart and update
              </Button>
            )
          ) : (
            <Button
              size="sm"
              variant="secondary"
              data-tour="settings.check-updates"
              disabled={isBusy}
              onClick={check}
            >
              {isBusy ? 'Checking…' : 'Check for updates'}
            </Button>
          ))
        }
      >
        {status.state === 'downloading' && (
          <div className="flex items-center gap-3 text-caption text-secondary">
            <ProgressBar value={(status.progress ?? 0) / 100} label="Update download progress" />
            <span className="shrink-0">{describeTimeLeft(secondsLeft)}</span>
          </div>
        )}
      </SettingsRow>
    </SettingsSection>
  );
}
