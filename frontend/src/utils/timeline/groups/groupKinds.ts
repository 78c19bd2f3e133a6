/*
 * Holds the fixed settings of each group kind: its name, sizes, timings and the rules for what it
 * may contain. Slide kinds are first reduced to a coarser child type, and the validation lists are
 * written in those types. A kind missing from the table falls back differently in the two lookups:
 * one borrows the mixed settings, the other refuses title editing.
 */
import type { GroupKind } from '@shared/timeline/group';
import type { SlideKind } from '@shared/timeline/slide';
import { isSongKind } from '@shared/timeline/slideKinds';

/**
 * childTypeOfSlideKind yields only 'VERSE', 'Media', 'Songs' and 'PRESET'. A validation list with
 * none of these, like that of SONG or SERMON, therefore admits no selection of slides.
 */
export type ChildType = 'VERSE' | 'Songs' | 'Media' | 'PRESET' | 'SONG_SLIDE' | 'Bible' | 'TEXT';

export interface GroupKindConfig {
  name: string;
  description: string;
  header: { editableTitle: boolean };
  children: { indentation: number };
  /** Milliseconds. */
  animation: { expandDuration: number; collapseDuration: number; staggerDelay: number };
  layout: { gutterSize: number; maxChildrenVisible: number };
  validation: {
    allowedChildTypes: readonly ChildType[];
    minChildren: number;
    /**
     * Left out, as for MEDIA, it sets no upper limit: slidesCanFormGroup reads it as Infinity.
     */
    maxChildren?: number;
    /**
     * Refers to child types, not slide kinds: two slide kinds that both map to 'PRESET' count as
     * one type.
     */
    allowMixedTypes: boolean;
  };
}

/**
 * The Record type makes a new GroupKind a compile error until it has an entry here.
 */
const GROUP_KIND_CONFIGS: Record<GroupKind, GroupKindConfig> = {
  SONG: {
    name: 'Song Group',
    description: 'Groups song title and lyric slides together',
    header: { editableTitle: false },
    children: { indentation: 16 },
    animation: { expandDuration: 300, collapseDuration: 250, staggerDelay: 50 },
    layout: { gutterSize: 12, maxChildrenVisible: 20 },
    validation: {
      allowedChildTypes: ['SONG_SLIDE'],
      minChildren: 1,
      maxChildren: 50,
      allowMixedTypes: false,
    },
  },
  SCRIPTURE: {
    name: 'Scripture Group',
    description: 'Groups Bible verses together by passage or theme',
    header: { editableTitle: true },
    children: { indentation: 16 },
    animation: { expandDuration: 280, collapseDuration: 220, staggerDelay: 40 },
    layout: { gutterSize: 10, maxChildrenVisible: 15 },
    validation: { allowedChildTypes: ['VERSE'], minChildren: 1, maxChildren: 30, allowMixedTypes: false },
  },
  MIXED: {
    name: 'Mixed Content Group',
    description: 'Groups different types of content together',
    header: { editableTitle: true },
    children: { indentation: 12 },
    animation: { expandDuration: 250, collapseDuration: 200, staggerDelay: 30 },
    layout: { gutterSize: 8, maxChildrenVisible: 25 },
    validation: {
      allowedChildTypes: ['VERSE', 'Media', 'Bible', 'PRESET'],
      minChildren: 2,
      maxChildren: 40,
      allowMixedTypes: true,
    },
  },
  MEDIA: {
    name: 'Media Group',
    description: 'Groups media slides together for presentations',
    header: { editableTitle: true },
    children: { indentation: 14 },
    animation: { expandDuration: 320, collapseDuration: 280, staggerDelay: 60 },
    layout: { gutterSize: 14, maxChildrenVisible: 12 },
    validation: { allowedChildTypes: ['Media'], minChildren: 2, allowMixedTypes: false },
  },
  SERMON: {
    name: 'Sermon Notes',
    description: 'Smart-generated sermon slides grouped together',
    header: { editableTitle: true },
    children: { indentation: 16 },
    animation: { expandDuration: 300, collapseDuration: 250, staggerDelay: 50 },
    layout: { gutterSize: 12, maxChildrenVisible: 50 },
    validation: { allowedChildTypes: ['TEXT'], minChildren: 1, maxChildren: 100, allowMixedTypes: true },
  },
};

/** A kind that a newer build stored is drawn as a mixed group. */
export function getGroupKindConfig(kind: GroupKind): GroupKindConfig {
  // The type says that each kind is present, but stored data can hold others at runtime, so the
  // fallback must stay.
  return GROUP_KIND_CONFIGS[kind] ?? GROUP_KIND_CONFIGS.MIXED;
}

export function isGroupTitleEditable(kind: GroupKind): boolean {
  // An unknown kind gives false here, although the mixed settings it is drawn with have an
  // editable title.
  return GROUP_KIND_CONFIGS[kind]?.header.editableTitle ?? false;
}

export function childTypeOfSlideKind(kind: SlideKind): ChildType {
  if (kind === 'verse') return 'VERSE';
  if (kind === 'media') return 'Media';
  // 'PRESET' is the catch-all: a slide kind that is neither verse, media nor song ends up here and
  // can only join a mixed group.
  return isSongKind(kind) ? 'Songs' : 'PRESET';
}
