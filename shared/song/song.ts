import type { SharedItem } from '../sync/sharedId';
import type { SectionType } from './sections';

/** A mark on one line of a slide: an ad-lib, or a line the operator hid by hand (group "manual"). */
export interface AdLibMark {
  line: number;
  group: string;
  hidden: boolean;
}

export interface LyricSlide {
  /** Unique within its list, and otherwise without meaning. */
  id: string;
  lines: string[];
  section?: SectionType;
  sectionNumber?: number;
  /** A section name that is no recognised type, kept as written. `section` wins over it. */
  customLabel?: string;
  labelUnsure?: true;
  /** A hidden slide shows in the editor and never reaches the timeline. */
  hidden?: boolean;
  adLibs?: AdLibMark[];
  maxLines?: number;
  notes?: string;
  verticalAlign?: string;
}

/** A named arrangement of a song. */
export interface SongVersion {
  id: string;
  name: string;
  /** A full copy of the slides. Absent on Original, whose slides are the song's own. */
  slides?: LyricSlide[];
  /** Made by a merge from the losing half of a clash. */
  madeByClash?: true;
}

export interface SongBackground {
  mediaId?: string;
  mediaType?: string;
  loopVideo?: boolean;
  relPath?: string;
  thumbRelPath?: string;
}

export interface SongData extends SharedItem {
  artist?: string;
  ccli?: string;
  copyright?: string;
  key?: string;
  tempo?: number;
  formatVersion?: string;
  defaultPreset?: string;
  defaultBackground?: SongBackground;
  /** Times are epoch milliseconds; ISO 8601 text is accepted on read. */
  metadata?: {
    createdAt?: number | string;
    updatedAt?: number | string;
    tags?: string[];
    /** The content as an import left it, by which a later import tells whether it was edited. */
    importFingerprint?: string;
  };
  /** The slides of Original, hidden ones included. */
  slides: LyricSlide[];
  /** Names the version that last came from the cloud. An edit keeps it, and so tells what it was made on. */
  cloudVersion?: string;
  hidden?: true;
  hiddenAsDuplicateOf?: string;
  keepBothWith?: string[];
  /** Every version, Original first. Absent when there is only Original. */
  versions?: SongVersion[];
  defaultVersionId?: string;
  smartSplitApplied?: true;
}
