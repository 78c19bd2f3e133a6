/**
 * An item of the library has the id with which it was made on every computer of the church, since services name it so.
 * Where two computers had the same item before they met, one of them keeps its own id and notes the other's.
 */
export interface SharedItem {
  id: string;
  title: string;
  /** Null for an item that the cloud holds without any id. */
  sharedId?: string | null;
}

type Ids = Pick<SharedItem, 'id' | 'sharedId'>;

export function sharedIdOf({ id, sharedId }: Ids): string {
  return sharedId ?? id;
}

/**
 * The id by which songs, decks, services and seats name an item, so that every computer finds it. Where another item here has
 * that id for its own, only the id of this computer tells the two apart.
 */
export function nameForAll<Item extends Ids>(
  item: Item,
  find: (id: string) => Item | null | undefined,
): string {
  const sharedId = sharedIdOf(item);
  return find(sharedId) === item ? sharedId : item.id;
}

/** What an item with this id here notes of the one under which it came from the cloud. */
export function noteSharedId(localId: string, pulledId: unknown): Pick<SharedItem, 'sharedId'> {
  return { sharedId: pulledId === localId ? undefined : typeof pulledId === 'string' ? pulledId : null };
}
