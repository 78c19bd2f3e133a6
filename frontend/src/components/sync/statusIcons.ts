/*
 * Maps each sync status of a library item to the symbol that its row shows.
 */
import type { LibraryItemSyncStatus } from '@shared/sync/library';
import {
  CloudAlert,
  CloudCheck,
  CloudDownload,
  CloudOff,
  CloudUpload,
  HardDriveDownload,
  HardDriveUpload,
  ImageUp,
  type LucideIcon,
  ShieldAlert,
} from 'lucide-react';

/**
 * The Record type makes a status without a symbol a type error. Some share one, such as conflict
 * and error, so the row's text has to tell them apart.
 */
export const STATUS_ICON: Record<LibraryItemSyncStatus, LucideIcon> = {
  synced: CloudCheck,
  pending: CloudUpload,
  incoming: CloudDownload,
  awaiting_thumb: ImageUp,
  conflict: CloudAlert,
  error: CloudAlert,
  too_large: HardDriveUpload,
  storage_full: HardDriveUpload,
  no_room: HardDriveDownload,
  role_refused: ShieldAlert,
  removed: CloudOff,
};
