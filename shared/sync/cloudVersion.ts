/** Stands in for the name of a version when nobody who saved the item has seen the one that the save replaced. */
const OVERTAKEN = 'overtaken';

/**
 * An item as it is stored when somebody saves it here, over the one that `stored` is. Only sync gives it another id, and a
 * copy must not pass for its original.
 *
 * Another computer's edit can arrive while an item is being edited here, and a save then replaces what nobody at this
 * computer has read. Every version from the cloud has a name, which an edit carries along; a save that carries another is
 * marked, so that sync takes it for a clash and not for a change of the newer version.
 */
export function asSaved<Item extends object>(stored: object | null, item: Item): Item {
  const saved = { ...item, sharedId: stored && 'sharedId' in stored ? stored.sharedId : undefined };
  const isOvertaken = stored && nameOf(stored) !== undefined && nameOf(stored) !== nameOf(saved);
  return isOvertaken ? { ...saved, cloudVersion: OVERTAKEN } : saved;
}

export function isOvertakenSave(item: object): boolean {
  return nameOf(item) === OVERTAKEN;
}

function nameOf(item: object): unknown {
  return 'cloudVersion' in item ? item.cloudVersion : undefined;
}
