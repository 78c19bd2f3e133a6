import { InlineNotice } from '@/components/ui';
import { useCanEditLibrary } from '@/hooks/account/useCanEditLibrary';
import { useCloudSyncStatusStore } from '@/stores/sync/cloudSyncStatusStore';

const WORDS = { song: 'this song stays', slide: 'these slides stay', preset: 'this preset stays' };

interface LibraryRoleNoticeProps {
  kind: keyof typeof WORDS;
  /** Null for an item that is not in the library yet. */
  localId: string | null;
  /** The service goes to other computers by itself. */
  isInService?: boolean;
}

/** Says before the first letter what becomes of an edit that the person's role doesn't allow. */
export function LibraryRoleNotice({ kind, localId, isInService = false }: LibraryRoleNoticeProps) {
  const canEdit = useCanEditLibrary();
  const isInCloud = useCloudSyncStatusStore(
    ({ items }) => items.get(`${kind}:${localId}`)?.isInCloud ?? false,
  );
  if (canEdit || (isInService && !isInCloud)) return null;

  return (
    <InlineNotice tone="warning" role="status" className="shrink-0 rounded-none border-x-0 border-t-0 px-4">
      {isInCloud
        ? "Your role can't change your church's library, so it won't keep what you change here. Ask your church's owner."
        : `Your role can't add to your church's library, so ${WORDS[kind]} on this computer.`}
    </InlineNotice>
  );
}
