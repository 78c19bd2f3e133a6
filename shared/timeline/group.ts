const GROUP_KINDS = ['SONG', 'SCRIPTURE', 'SERMON', 'MEDIA', 'MIXED'] as const;

export type GroupKind = (typeof GROUP_KINDS)[number];

const ANIMATION_PHASES = ['collapsed', 'expanded', 'expanding', 'collapsing'] as const;

export type AnimationPhase = (typeof ANIMATION_PHASES)[number];

/** The library song that a song group came from. */
export interface SongMetadata {
  songId?: string;
  songNumber?: string;
  copyright?: string;
  artist?: string;
  ccli?: string;
  /** Set, with `versionName`, when the song has more than one version. */
  versionId?: string;
  versionName?: string;
  /** Decided once, when the group is built. */
  needsLabelWarning?: boolean;
}

interface GroupFontCalculation {
  maxFontSize: number;
  calculatedSize: number;
  calculatedAt: number;
  presetId: string;
}

/** The automatic advance of a group. */
export interface GroupLoopSettings {
  enabled: boolean;
  /** Time per slide. */
  durationMs: number;
  /** "wait" holds the advance until a video ends. */
  videoBehavior?: string;
  childOverrides?: Record<string, { durationMs?: number; skip?: boolean }>;
  wasPlaying?: boolean;
}

export interface GroupV3 {
  id: string;
  type: 'GROUP';
  kind: GroupKind;
  title: string;
  /** The title the operator gave. It wins over `title`, and is stored in its place. */
  customTitle?: string;
  presetId: string;
  childIds: string[];
  isExpanded: boolean;
  renderChildren: boolean;
  animationPhase: AnimationPhase;
  totalSlides: number;
  songMetadata?: SongMetadata;
  fontCalculation?: GroupFontCalculation;
  loopSettings?: GroupLoopSettings;
  /** The library deck the group was placed from. */
  sourceDeckId?: string;
  /** A locked group refuses drags and preset changes. Never stored. */
  isLocked?: boolean;
}
