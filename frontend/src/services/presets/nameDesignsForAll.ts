import { sharedPresetId } from '@shared/presets/library/effectivePreset';
import { usePresetStore } from '@/stores/presets/presetStore';
import { slicePatcher } from '@/stores/slicePatcher';
import { useUnifiedStore } from '@/stores/unifiedStore';

/**
 * Has the service name each design by the id under which every computer of the church finds it. It may be older than this
 * computer's first meeting with another that has the design too.
 */
export function nameDesignsForAll(): void {
  const { catalog } = usePresetStore.getState();
  const ownIds = new Set(catalog.flatMap(({ id, sharedId }) => (sharedId ? id : [])));
  const { slides, groups, isHydrating } = useUnifiedStore.getState().timeline;
  if (ownIds.size === 0 || isHydrating) return;

  const nameOf = (id = '') => (ownIds.has(id) ? sharedPresetId(catalog, id) : id);
  const renamed = { slides: rename(slides, nameOf), groups: rename(groups, nameOf) };
  if (renamed.slides !== slides || renamed.groups !== groups)
    slicePatcher(useUnifiedStore.setState, 'timeline')(renamed);
}

/** The same map when there is nothing to rename. */
function rename<Item extends { presetId?: string }>(
  items: ReadonlyMap<string, Item>,
  nameOf: (presetId?: string) => string,
): ReadonlyMap<string, Item> {
  const renamed = [...items].flatMap(([id, item]): [string, Item][] => {
    const presetId = nameOf(item.presetId);
    return presetId === (item.presetId ?? '') ? [] : [[id, { ...item, presetId }]];
  });
  return renamed.length > 0 ? new Map([...items, ...renamed]) : items;
}
