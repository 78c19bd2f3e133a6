import { type DerivedMediaFacts, isDerivedVideoMasterPending } from './derivedMedia';

/** Media that arrived inside a design from the preset store: the program's own, not the church's. */
export function isStoreOrigin(origin: unknown): origin is 'store' {
  return origin === 'store';
}

/** Media that the program installs on every computer by itself, and so never uploads. */
export function isAppSuppliedOrigin(origin: unknown): origin is 'store' | 'sample' {
  return isStoreOrigin(origin) || origin === 'sample';
}

/** The origin worth carrying on a record; "user" is said by leaving it out. */
export function explicitOrigin(origin: unknown): 'store' | 'sample' | undefined {
  return isAppSuppliedOrigin(origin) ? origin : undefined;
}

export function isUploadableMedia(item: DerivedMediaFacts & { origin?: string | null }): boolean {
  if (isAppSuppliedOrigin(item.origin) || item.derivedFrom?.localOnly) return false;

  return !isDerivedVideoMasterPending(item);
}

/** Store media and edited copies are found by id, but appear in no list. */
export function isHiddenFromChurch(item: { origin?: string | null; derivedFrom?: object | null }): boolean {
  return isStoreOrigin(item.origin) || Boolean(item.derivedFrom);
}
