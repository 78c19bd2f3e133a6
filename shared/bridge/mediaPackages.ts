import { z } from 'zod';
import type { MediaItem } from '../media/mediaItem';
import { type Failure, invoke, push, type Result } from './contract';

export type IngestPackageResult =
  { status: 'imported'; mediaId: string; item: MediaItem } | { status: 'duplicate'; mediaId: string };

/** A damaged or hostile file is an expected answer, not a failure. */
export type PackageImportReply = IngestPackageResult | { status: 'rejected'; code: string };

const mediaId = z.string();
const absolutePath = z.string();

export const mediaPackageChannels = {
  importPackage: invoke('package:import', absolutePath).returns<PackageImportReply | Failure>(),
  exportPackage: invoke('package:export', mediaId, absolutePath).returns<Result>(),
  showExportPackageDialog: invoke('package:showExportDialog', mediaId).returns<
    { canceled: boolean; filePath?: string } | Failure
  >(),
  /** Call it right after subscribing to `onOpenPackageFile`: it answers what was opened before that. */
  consumePendingPackageFiles: invoke('package:consumePendingOpenFiles').returns<string[] | Failure>(),
  onOpenPackageFile: push<string>('package:open-file'),
};
