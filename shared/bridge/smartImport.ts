/*
 * Declares the channels that find other song programs and scan their libraries; the three scanning
 * calls share one result type.
 */
import { z } from 'zod';
import {
  type AutoDetectResult,
  type DetectedApp,
  IMPORT_SOURCE_APPS,
  type ImportScanResult,
} from '../import/importedSong';
import { invoke } from './contract';

const folder = z.object({ libraryPath: z.string() });
/**
 * Adds the program to the folder, so `resolveSource` needs both, whereas `parseFromPath` takes the
 * folder alone and `scanFromPicker` takes nothing.
 */
const source = folder.extend({ app: z.enum(IMPORT_SOURCE_APPS) });

export const smartImportChannels = {
  autoDetect: invoke('smart-import:auto-detect').returns<AutoDetectResult>(),
  /** Opens no song file, so it is cheap enough for a first paint. */
  detectInstalledApps: invoke('smart-import:detect-apps').returns<DetectedApp[]>(),
  resolveSource: invoke('smart-import:resolve-source', source).returns<ImportScanResult>(),
  scanFromPicker: invoke('smart-import:scan-from-picker').returns<ImportScanResult>(),
  parseFromPath: invoke('smart-import:parse-from-path', folder).returns<ImportScanResult>(),
};
