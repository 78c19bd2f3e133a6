import { useCloudSyncStatusStore } from '@/stores/sync/cloudSyncStatusStore';
import { useTeamPermission } from './useTeamPermission';

/** While the library syncs, the church's copy replaces what somebody changes whose role doesn't allow it. */
export function useCanEditLibrary(): boolean {
  const mayEdit = useTeamPermission('library.edit');
  return !useCloudSyncStatusStore((state) => state.enabled) || mayEdit;
}
