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

/** By this a service names the item. */
export function sharedIdOf({ id, sharedId }: Pick<SharedItem, 'id' | 'sharedId'>): string {
  return sharedId ?? id;
}

/** What an item with this id here notes of the one under which it came from the cloud. */
export function noteSharedId(localId: string, pulledId: unknown): Pick<SharedItem, 'sharedId'> {
  return { sharedId: pulledId === localId ? undefined : typeof pulledId === 'string' ? pulledId : null };
}
