/*
 * Turns the result of useMediaReadiness into one SyncRow, with a download button when the hook
 * says that a download is possible. It draws nothing while the hook has no answer.
 */
import { CircleCheck, CloudDownload, ImageOff } from 'lucide-react';
import { useBusyAction } from '@/hooks/sync/useBusyAction';
import { useMediaReadiness } from '@/hooks/sync/useMediaReadiness';
import { downloadMediaNow } from '@/services/sync/syncActions';
import { SyncRow } from './SyncRow';

/** Whether the photos and videos of the service are on this computer. */
export function MediaReadinessRow() {
  const readiness = useMediaReadiness();
  const { busyKey, run } = useBusyAction();
  if (!readiness) return null;

  // Each line of details is also its own React key, so the lines have to differ from one another.
  const { title, details, standing, canDownload } = readiness;
  // Readiness wins over the download: "ready" with canDownload true still gets the check mark,
  // though the button appears as well. ImageOff is left for media that is not ready and can't be
  // downloaded.
  const icon = standing === 'ready' ? CircleCheck : canDownload ? CloudDownload : ImageOff;

  return (
    <SyncRow
      data-tour="topbar.sync-media-readiness"
      icon={icon}
      title={title}
      detail={details.map((line) => (
        <span key={line} className="block">
          {line}
        </span>
      ))}
      isWarning={standing === 'warning'}
      action={
        canDownload
          ? {
              label: 'Download now',
              busyLabel: 'Starting…',
              'data-tour': 'topbar.sync-media-readiness.download',
              isBusy: busyKey !== null,
              // The wrapper keeps the click event from reaching downloadMediaNow, and run sets the
              // busyKey that the button reads.
              run: () => run('download', () => downloadMediaNow()),
            }
          : undefined
      }
    />
  );
}
