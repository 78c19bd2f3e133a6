/*
 * Offers a switch between downloading the whole cloud library and fetching files only when a
 * service needs them. The hook supplies the totals, the current state and the toggle. One of two
 * functions turns the totals into a list of sentences, where false marks one that does not apply,
 * and the component joins the rest into the row's description.
 */
import type { MediaLibraryTotals } from '@shared/sync/media';
import { countOf } from '@shared/utils/countOf';
import { formatByteSize } from '@shared/utils/formatByteSize';
import { Button, SettingsRow, SettingsSection } from '@/components/ui';
import { useDownloadEverything } from '@/hooks/media/useDownloadEverything';

/** What is still to come, against what there is. */
function roomSentence({ missingBytes, room }: MediaLibraryTotals) {
  // Without a known amount of room, or with nothing left to fetch, there is nothing to compare.
  if (!room || missingBytes === 0) return false;

  const { freeBytes, keptFreeBytes } = room;
  const sentence = `That needs ${formatByteSize(missingBytes)}, and this computer has ${formatByteSize(freeBytes)} free.`;
  // The reserve counts as unavailable. With 1536 bytes missing, 2048 free and 1024 kept free, only
  // 1024 can be used, so the longer sentence appears. An exact fit still counts as enough.
  return missingBytes <= freeBytes - keptFreeBytes
    ? sentence
    : `${sentence} Orvane keeps ${formatByteSize(keptFreeBytes)} free, so some files will stay in the cloud.`;
}

function sentencesWhileOn(totals: MediaLibraryTotals) {
  const { totalCount, missingCount, missingBytes } = totals;
  const progress =
    missingCount > 0
      ? `${countOf(missingCount, 'file is', 'files are')} still coming down (${formatByteSize(missingBytes)} left).`
      : 'Nothing is waiting to download.';

  // An empty library skips the progress sentence, as there are no files to report on.
  return [
    totalCount > 0 && progress,
    roomSentence(totals),
    'New photos and videos download on their own.',
    'Turning this off keeps what is already here and goes back to downloading only what your services need.',
  ];
}

function sentencesWhileOff(totals: MediaLibraryTotals) {
  const { totalCount, totalBytes } = totals;
  return [
    'Orvane downloads a photo or video only when a service needs it, to save space on this computer.',
    totalCount > 0 && `Your cloud library holds ${formatByteSize(totalBytes)} in total.`,
    'Turning this on downloads everything now, and new photos and videos too.',
    roomSentence(totals),
  ];
}

export function DownloadEverythingSection() {
  const setting = useDownloadEverything();
  // Nothing is drawn while the hook has no setting to give.
  if (!setting) return null;

  const { totals, isOn, isBusy, toggle } = setting;
  const size = totals.totalCount > 0 ? ` (${formatByteSize(totals.totalBytes)})` : '';
  const restingLabel = isOn ? 'Turn off' : `Download everything${size}`;

  // While busy, isOn is read as the state being left, so a section that is on says "Turning off…".
  return (
    <SettingsSection title="Downloads to this computer" dataTour="settings.cloud-download-everything">
      <SettingsRow
        label="Download everything"
        description={(isOn ? sentencesWhileOn : sentencesWhileOff)(totals).filter(Boolean).join(' ')}
        control={
          <Button
            size="sm"
            variant="secondary"
            loading={isBusy}
            data-tour="settings.cloud-download-everything-toggle"
            onClick={toggle}
          >
            {isBusy ? `Turning ${isOn ? 'off' : 'on'}…` : restingLabel}
          </Button>
        }
      />
    </SettingsSection>
  );
}
