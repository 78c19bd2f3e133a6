/*
 * Fixed words, icons and colours for the types of presets and the slots they fill. Both tables are
 * typed as a `Record`, so a new type or slot doesn't compile until it has an entry here.
 */
import type { SlotKind } from '@shared/presets/builtIn/builtInIds';
import type { PresetType } from '@shared/presets/library/presetMetadata';
import { BookOpen, type LucideIcon, Monitor, Music, Presentation, Shapes } from 'lucide-react';

/**
 * The colour classes are written out whole because Tailwind finds classes by scanning the source
 * text, and would miss names put together at run time.
 */
export const TYPE_LOOKS: Record<PresetType, { label: string; icon: LucideIcon; colorClass: string }> = {
  song: { label: 'Song', icon: Music, colorClass: 'text-song' },
  verse: { label: 'Scripture', icon: BookOpen, colorClass: 'text-scripture' },
  slide: { label: 'Slide', icon: Presentation, colorClass: 'text-slide' },
  confidence: { label: 'Confidence', icon: Monitor, colorClass: 'text-warning' },
  unknown: { label: 'Preset', icon: Shapes, colorClass: 'text-mixed' },
};

/** As in "Default for songs". */
export const SLOT_NAMES: Record<SlotKind, string> = {
  song: 'songs',
  slide: 'slides',
  scripture: 'scripture',
};
