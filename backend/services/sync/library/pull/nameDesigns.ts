import { StaleContextError } from '../../onlyWhileCurrent';
import { type EngineContext, itemKey } from '../engine/EngineContext';
import { noteLocalVersion, openStore } from '../engine/localChanges';

const DESIGN_FIELDS = [
  ['song', 'defaultPreset'],
  ['slide', 'presetId'],
] as const;

/**
 * A design that two computers had before they met has two ids. Has the songs and decks here name it by the one that every
 * computer of the church finds.
 */
export async function nameDesignsForAll(ctx: EngineContext): Promise<void> {
  const sharedIds = readSharedIds(ctx);
  if (sharedIds.size === 0) return;

  const pace = ctx.createPacer();
  for (const [kind, field] of DESIGN_FIELDS) {
    const store = openStore(ctx, kind);
    for (const localId of store?.listLocalIds() ?? []) {
      await pace();
      if (!ctx.isCurrent()) throw new StaleContextError();

      const { title = '', data } = store?.readLocal(localId) ?? {};
      const design = sharedIds.get(data?.[field]);
      if (!store || !data || !design) continue;

      const { id, sharedId = id } = data;
      const body = JSON.stringify({ ...data, id: sharedId, [field]: design });
      await store.writeLocal(localId, body, title, () => true);
      // Nobody's work: where the role refuses it, no copy is kept.
      ctx.ownEdits.add(itemKey({ kind, localId }));
      noteLocalVersion(ctx, kind, localId, { isSave: false });
      ctx.notifier.markChanged(kind);
    }
  }
}

/** By this computer's own ids, where those are others. */
function readSharedIds(ctx: EngineContext): Map<unknown, string> {
  const presets = openStore(ctx, 'preset');
  const localIds = new Set(presets?.listLocalIds());
  const sharedIds = new Map<unknown, string>();
  for (const localId of localIds) {
    const sharedId = presets?.readLocal(localId)?.data.sharedId;
    // By an id that another design here has for its own, that one would be found.
    if (typeof sharedId === 'string' && !localIds.has(sharedId)) sharedIds.set(localId, sharedId);
  }
  return sharedIds;
}
