export interface CloudOnlyItem {
  id: string;
  title?: string;
  byteSize: number;
}

export interface MediaLibraryTotals {
  enabled: boolean;
  totalBytes: number;
  totalCount: number;
  missingBytes: number;
  missingCount: number;
}

export interface LibrarySyncApi {
  /** The church's media that this computer lacks. */
  getCloudOnlyMedia(): Promise<{ enabled: boolean; items: CloudOnlyItem[] }>;
  downloadMediaNow(): Promise<unknown>;
  getMediaLibraryTotals(): Promise<MediaLibraryTotals>;
  getDownloadEverything(): Promise<{ enabled: boolean; downloadEverything: boolean }>;
  setDownloadEverything(wanted: boolean): Promise<{ ok: boolean }>;
  onLibraryStatusChanged(listener: () => void): () => void;
}

/** The page's way to library sync. There is none without a cloud. */
export function librarySyncApi(): LibrarySyncApi | undefined {
  return undefined;
}
