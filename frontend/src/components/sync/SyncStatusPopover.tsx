/*
 * Fills the popover behind the cloud button: a summary on top, then a list of notices and single
 * items, and "Sync now" at the bottom. All of it is drawn from useSyncPopoverModel, which is asked
 * for a limited number of rows. The actions share one useBusyAction, each under its own key.
 * Notices about the whole sync, such as signed out, offline or paused, come before the rows of
 * single items.
 */
import { countOf } from '@shared/utils/countOf';
import {
  CloudOff,
  CloudUpload,
  HardDriveUpload,
  History,
  LogIn,
  PauseCircle,
  Presentation,
} from 'lucide-react';
import { type RefObject, useState } from 'react';
import { Button, Popover } from '@/components/ui';
import { useBusyAction } from '@/hooks/sync/useBusyAction';
import { useSyncPopoverModel } from '@/hooks/sync/useSyncPopoverModel';
import { signInFromWorkspace } from '@/services/account/signIn/browserSignInSession';
import { webPage } from '@/services/account/webApi';
import { restartSync, syncNow } from '@/services/sync/syncActions';
import { PAUSED_NOTICE } from '@/utils/sync/itemStatus';
import { FIRST_ROWS } from '@/utils/sync/syncPopoverModel';
import { formatDayAndTime, formatLastSynced } from '@/utils/sync/syncTimes';
import { MediaReadinessRow } from './MediaReadinessRow';
import { SyncItemRow } from './SyncItemRow';
import { SyncRow } from './SyncRow';

/**
 * The limit once "See all" is pressed, so that a very long list can't grow without end. If the
 * model then returns 50 rows with 20 left over, the footer reads "Showing the first 50 of 70
 * items."
 */
const ALL_ROWS = 50;

interface SyncStatusPopoverProps {
  isOpen: boolean;
  onClose(): void;
  triggerRef: RefObject<HTMLElement | null>;
  panelId: string;
}

/**
 * The frame only; what it shows is in SyncStatus, which gets onClose so that actions leading
 * elsewhere can shut the popover first.
 */
export function SyncStatusPopover({ isOpen, onClose, triggerRef, panelId }: SyncStatusPopoverProps) {
  return (
    <Popover
      isOpen={isOpen}
      onClose={onClose}
      triggerRef={triggerRef}
      panelId={panelId}
      ariaLabel="Cloud sync status"
      minWidth={380}
      maxHeight={480}
    >
      <SyncStatus onClose={onClose} />
    </Popover>
  );
}

/**
 * Conditions inside the list have to yield false or null when they fail, and not 0 or an empty
 * text node, because the list hides itself through the CSS :empty rule. That is why counts are
 * compared with "> 0".
 */
function SyncStatus({ onClose }: { onClose(): void }) {
  // Also tells the two footers apart: at FIRST_ROWS leftover items bring the "See all" button, and
  // above it the sentence with the counts.
  const [rowLimit, setRowLimit] = useState(FIRST_ROWS);
  // The keys in use are "restart", "sync" and the "kind:localId" of a row. Each button compares
  // busyKey with its own key, so one that is at work does not make the others look busy.
  const { busyKey, run } = useBusyAction();
  const { summary, timelineRow, rows, overflowCount, items, health, authRequired, isOnline } =
    useSyncPopoverModel(rowLimit);

  // May be empty, in which case the line under the summary is left out.
  const lastSynced = formatLastSynced(health.lastSyncedAt);
  // The notice about stuck items shows only when online and not paused, since otherwise the
  // offline or paused row already tells why things wait. Its verb follows the count: 1 takes
  // "has", 2 takes "have".
  const { stuck, cloudLibraryPaused: isPaused } = health;
  // Counted over all items of the model and not over rows, which the limit cuts short, so the
  // number stays the same when "See all" is pressed.
  const waitingForStorage = [...items.values()].filter(({ status }) => status === 'storage_full').length;
  // The shown and the left-over rows together, so the total does not depend on how many are on
  // screen.
  const total = rows.length + overflowCount;

  return (
    <>
      <div className="border-b px-3.5 py-3">
        <p className="text-control font-medium">{summary.label}</p>
        {lastSynced && <p className="text-caption text-tertiary">{lastSynced}</p>}
      </div>

      <ul className="max-h-90 divide-y overflow-y-auto empty:hidden">
        {authRequired && (
          <SyncRow
            icon={LogIn}
            title="Sync has stopped"
            detail="Sign in again to go on. Nothing is lost meanwhile."
            isWarning
            action={{
              label: 'Sign in',
              'data-tour': 'topbar.sync-sign-in',
              // Closes the popover before the sign-in starts, so that it does not stay open over
              // the workspace meanwhile.
              run() {
                onClose();
                signInFromWorkspace();
              },
            }}
          />
        )}
        {!isOnline && (
          <SyncRow icon={CloudOff} title="You're offline" detail="Changes sync when you're back online." />
        )}
        {isPaused && (
          <SyncRow
            data-tour="topbar.sync-paused"
            icon={PauseCircle}
            title={PAUSED_NOTICE.title}
            detail={PAUSED_NOTICE.detail}
            isWarning
            action={
              window.appAPI.cloudSettings?.websiteUrl
                ? {
                    label: 'Contact support',
                    'data-tour': 'topbar.sync-paused.contact-support',
                    // Offered only when a website address is configured, because the support page
                    // is opened from there.
                    run: () => window.appAPI.shell.openExternal(webPage('/support')),
                  }
                : undefined
            }
          />
        )}
        {stuck && isOnline && !isPaused && (
          <SyncRow
            icon={History}
            title={`${countOf(stuck.count, 'item')} ${stuck.count === 1 ? 'has' : 'have'} waited since ${formatDayAndTime(stuck.oldestAt)}`}
            isWarning
            action={{
              label: 'Restart sync',
              'data-tour': 'topbar.sync-stuck.retry',
              isBusy: busyKey === 'restart',
              // Runs under a key of its own, so "Sync now" stays enabled while the restart is
              // busy.
              run: () => run('restart', restartSync),
            }}
          />
        )}
        {timelineRow && (
          <SyncRow
            icon={timelineRow.isError ? Presentation : CloudUpload}
            title="Slides for this service"
            detail={timelineRow.reason}
            isWarning={timelineRow.isError}
          />
        )}
        <MediaReadinessRow />
        {waitingForStorage > 0 && (
          <SyncRow
            data-tour="topbar.sync-storage-full"
            icon={HardDriveUpload}
            title={`${countOf(waitingForStorage, 'item')} waiting for cloud storage`}
            isWarning
          />
        )}
        {rows.map((item) => (
          <SyncItemRow
            key={`${item.kind}:${item.localId}`}
            item={item}
            busyKey={busyKey}
            run={run}
            onClose={onClose}
          />
        ))}
      </ul>

      {overflowCount > 0 && rowLimit === FIRST_ROWS && (
        <Button
          variant="text"
          size="sm"
          data-tour="topbar.sync-see-all"
          onClick={() => setRowLimit(ALL_ROWS)}
          className="mx-2 mt-2"
        >
          See all {total} items
        </Button>
      )}
      {overflowCount > 0 && rowLimit > FIRST_ROWS && (
        <p className="px-3.5 pt-2 text-caption text-tertiary">
          Showing the first {rows.length} of {total} items.
        </p>
      )}

      {!authRequired && (
        <div className="flex justify-end border-t p-2">
          <Button
            size="sm"
            variant="secondary"
            data-tour="topbar.sync-popover.sync-now"
            disabled={busyKey === 'sync'}
            onClick={() => run('sync', syncNow)}
          >
            {busyKey === 'sync' ? 'Syncing…' : 'Sync now'}
          </Button>
        </div>
      )}
    </>
  );
}
