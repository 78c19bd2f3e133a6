interface CloudMediaSummary {
  /** Its id in the cloud. */
  id: string;
  title: string;
  byteSize: number;
}

/** What the working service still needs. Not enabled while media sync does not run, as are the others here. */
export interface MediaReadiness {
  enabled: boolean;
  missingCount: number;
  missing: CloudMediaSummary[];
  missingBytes: number;
  /** How many of the missing ones don't fit on this computer. */
  withoutRoomCount: number;
  /** Neither on this computer nor in the cloud. */
  unavailableIds: string[];
  /** The cloud's list has not arrived, so nothing is known for sure. */
  cloudListPending: boolean;
}

/** The whole cloud library, and how much of it is not on this computer. */
export interface MediaLibraryTotals {
  enabled: boolean;
  totalBytes: number;
  totalCount: number;
  missingBytes: number;
  missingCount: number;
  /** Of this computer's disk. Null when it does not tell. */
  room: MediaDiskRoom | null;
}

interface MediaDiskRoom {
  freeBytes: number;
  /** What stays free, however many files there are to come. */
  keptFreeBytes: number;
}

export interface CloudOnlyItem extends CloudMediaSummary {
  /** Its id in every computer's library. */
  localId: string;
  isComing: boolean;
}

/** The church's photos and videos that are not on this computer. */
export interface CloudOnlyMedia {
  enabled: boolean;
  items: CloudOnlyItem[];
}
