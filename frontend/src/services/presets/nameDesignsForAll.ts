import { usePresetStore } from '@/stores/presets/presetStore';
import { slicePatcher } from '@/stores/slicePatcher';
import { useUnifiedStore } from '@/stores/unifiedStore';

/**
 * Has the service name each design by the id under which every computer of the church finds it. It may be older than this
 * computer's first meeting with another that has the design too.
 */
export function nameDesignsForAll(): void {
  const { catalog } = usePresetStore.getState();
  const sharedIds = new Map(catalog.flatMap(({ id, sharedId }) => (sharedId ? [[id, sharedId]] : [])));
  const { slides, groups, isHydrating } = useUnifiedStore.getState().timeline;
  if (sharedIds.size === 0 || isHydrating) return;

  const renamed = { slides: rename(slides, sharedIds), groups: rename(groups, sharedIds) };
  if (renamed.slides !== slides || renamed.groups !== groups)
    slicePatcher(useUnifiedStore.setState, 'timeline')(renamed);
}

/** The same map when there is nothing to rename. */
function rename<Item extends { presetId?: string }>(
  items: ReadonlyMap<string, Item>,
  sharedIds: ReadonlyMap<string, string>,
): ReadonlyMap<string, Item> {
  const renamed = [...items].flatMap(([id, item]): [string, Item][] => {
    const presetId = sharedIds.get(item.presetId ?? '');
    return presetId ? [[id, { ...item, presetId }]] : [];
  });
  return renamed.length > 0 ? new Map([...items, ...renamed]) : items;
}
