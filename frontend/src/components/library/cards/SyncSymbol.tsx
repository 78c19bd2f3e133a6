import type { LibraryKind } from '@shared/trash/trashTypes';
import { CloudAlert, CloudCheck, CloudUpload } from 'lucide-react';
import { CornerBadge, Icon } from '@/components/ui';
import { useLibrarySyncStore } from '@/stores/sync/librarySyncStore';

const SYMBOLS = {
  synced: { icon: CloudCheck, label: 'In the cloud' },
  pending: { icon: CloudUpload, label: 'Waiting to sync' },
  conflict: { icon: CloudAlert, label: 'Needs review' },
};

export function SyncSymbol({ kind, id }: { kind: LibraryKind | 'preset'; id: string }) {
  const status = useLibrarySyncStore((state) => state.statuses.get(`${kind}:${id}`));
  if (!status) return null;

  return (
    <CornerBadge position="bottom-right" shape="circle" z="low" ariaLabel={SYMBOLS[status].label}>
      <Icon icon={SYMBOLS[status].icon} size={12} />
    </CornerBadge>
  );
}
