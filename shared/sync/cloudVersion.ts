/** Stands in for the name of a version when nobody who saved the item has seen the one that the save replaced. */
const OVERTAKEN = 'overtaken';

/**
 * Another computer's edit can arrive while an item is being edited here, and a save then replaces what nobody at this
 * computer has read. Every version from the cloud has a name, which an edit carries along; a save that carries another is
 * marked, so that sync takes it for a clash and not for a change of the newer version.
 */
export function markOvertakenSave<Item extends object>(stored: object | null, saved: Item): Item {
  const isOvertaken = stored && nameOf(stored) !== undefined && nameOf(stored) !== nameOf(saved);
  return isOvertaken ? { ...saved, cloudVersion: OVERTAKEN } : saved;
}

export function isOvertakenSave(item: object): boolean {
  return nameOf(item) === OVERTAKEN;
}

function nameOf(item: object): unknown {
  return 'cloudVersion' in item ? item.cloudVersion : undefined;
}
