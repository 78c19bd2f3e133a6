/*
 * Shows a button with the number of deleted items of one kind, and opens the dialog that lists
 * them.
 */
import type { LibraryKind } from '@shared/trash/trashTypes';
import { Trash2 } from 'lucide-react';
import { useEffect, useState } from 'react';
import { Button } from '@/components/ui';
import { useRecentlyDeletedStore } from '@/stores/library/recentlyDeletedStore';
import { RecentlyDeletedDialog } from './RecentlyDeletedDialog';

export function RecentlyDeletedLink({ kind, dataTour }: { kind: LibraryKind; dataTour: string }) {
  const count = useRecentlyDeletedStore((state) => state.counts[kind]);
  const [isOpen, setOpen] = useState(false);

  // Counts are asked for once, on mount. The void matters, as React would take any other returned
  // value for a cleanup function.
  useEffect(() => void useRecentlyDeletedStore.getState().refreshCounts(), []);

  // The dialog stands outside the count test, so when its last item goes the button vanishes but
  // the dialog stays open.
  return (
    <>
      {count > 0 && (
        <Button
          size="sm"
          variant="ghost"
          icon={Trash2}
          data-tour={dataTour}
          onClick={() => setOpen(true)}
          className="h-6 min-w-0 shrink px-2 text-caption font-normal text-secondary"
        >
          {`Recently Deleted (${count})`}
        </Button>
      )}
      <RecentlyDeletedDialog kind={kind} open={isOpen} onClose={() => setOpen(false)} />
    </>
  );
}
