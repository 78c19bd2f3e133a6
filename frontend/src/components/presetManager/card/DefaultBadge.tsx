/*
 * Marks a preset card with the slots that the preset is the default for, as resolved from the
 * preset store.
 */
import { DEFAULT_SLOT_KINDS } from '@shared/presets/builtIn/builtInIds';
import { resolveEffectivePresetId } from '@shared/presets/library/effectivePreset';
import { Star } from 'lucide-react';
import { CornerBadge, Icon } from '@/components/ui';
import { usePresetStore } from '@/stores/presets/presetStore';
import { SLOT_NAMES } from '../presetKinds';

/** Sits astride the card's top edge, where it covers none of the design's words. */
export function DefaultBadge({ presetId }: { presetId: string }) {
  // Joined inside the selector because strings compare by value: the badge redraws when its text
  // changes, whereas a new array would differ on each store update.
  const kinds = usePresetStore((state) =>
    DEFAULT_SLOT_KINDS.filter((kind) => resolveEffectivePresetId(state, kind) === presetId)
      .map((kind) => SLOT_NAMES[kind])
      .join(', '),
  );
  // A preset that is no slot's default yields an empty string.
  if (!kinds) return null;

  return (
    <CornerBadge
      position="top-right"
      inset="md"
      tone="accent"
      data-tour="presetmgr.default-badge"
      className="mt-0 -translate-y-1/2"
    >
      <Icon icon={Star} size={10} className="fill-current" />
      Default for {kinds}
    </CornerBadge>
  );
}
