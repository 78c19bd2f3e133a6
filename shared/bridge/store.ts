import type { StorePreset } from '@cloud/store';
import { z } from 'zod';
import type { StoreLibrarySyncResult } from '../store/syncResult';
import { invoke, type Result } from './contract';

export interface StoreCatalog {
  presets: StorePreset[];
  /** The store could not be asked, so an empty list does not mean an empty store. */
  fromCache: boolean;
}

export type StoreInstallErrorCode = 'signed_out' | 'forbidden' | 'unavailable' | 'failed';
export type StoreInstallReply =
  { success: true; localPresetId: string } | { success: false; errorCode: StoreInstallErrorCode };

/** What is installed of one design. */
export interface InstalledStoreCopy {
  localId: string;
  version: number;
  contentHash: string | null;
  /** "gone" when the store has dropped the design. */
  status: 'gone' | null;
}

interface StoreUpdate {
  storeId: string;
  localId: string;
  installedVersion: number;
  latestVersion: number;
  name: string;
}

export const storeChannels = {
  fetchCatalog: invoke('store:fetchCatalog').returns<StoreCatalog>(),
  /** The id is all that is taken from the page: the store says what it stands for. */
  downloadPreset: invoke('store:downloadPreset', z.string().catch('')).returns<StoreInstallReply>(),
  /** By store id. */
  getInstalledStoreIds: invoke('store:getInstalledStoreIds').returns<Record<string, InstalledStoreCopy>>(),
  checkUpdates: invoke('store:checkUpdates').returns<Result<{ updates: StoreUpdate[] }>>(),
  invalidateCache: invoke('store:invalidateCache').returns<Result>(),
  /**
   * Installs the designs that the service names, by these ids, and those that the signed-in person has collected on the
   * web, and brings what is installed up to date.
   */
  syncLibrary: invoke('store:syncLibrary', z.array(z.string()).catch([])).returns<StoreLibrarySyncResult>(),
};
