/*
 * Sorts a card into one of three preset slots, settles the preset id from that slot and the item's
 * own preset, and looks the preset up by that id.
 */
import type { SlotKind } from '@shared/presets/builtIn/builtInIds';
import { useEffectivePresetId } from '@/hooks/presets/useEffectivePresetId';
import { usePresetReady } from '@/hooks/presets/usePresetReady';
import type { BrowserCardItem } from '@/services/library/cardItems';

function slotKindOf({ kind }: BrowserCardItem): SlotKind {
  // Any kind not named here ends up in the slide slot.
  if (kind === 'verse' || kind === 'verse-group') return 'scripture';
  return kind === 'song' ? 'song' : 'slide';
}

/** The preset through which a text card is drawn and added. */
export function useCardPreset(item: BrowserCardItem) {
  const slotKind = slotKindOf(item);
  const presetId = useEffectivePresetId(slotKind, item.ownPresetId);

  return { slotKind, presetId, preset: usePresetReady(presetId).preset };
}
