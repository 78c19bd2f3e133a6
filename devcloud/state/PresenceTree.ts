import { EventEmitter } from 'node:events';

export type PresenceValue = null | boolean | number | string | { [key: string]: PresenceValue };

interface PresenceTreeEvents {
  /** Something at or below this path has changed. */
  change: [path: string];
}

const keysOf = (path: string) => path.split('/').filter(Boolean);
const isBranch = (value: PresenceValue | undefined) => typeof value === 'object' && value !== null;

/** `value` with `next` at the end of `keys`. A branch that this empties is gone. */
function replaceAt(value: PresenceValue, [key, ...rest]: string[], next: PresenceValue): PresenceValue {
  if (key === undefined) return isBranch(next) && Object.keys(next).length === 0 ? null : next;

  const { [key]: child = null, ...others } = isBranch(value) ? value : {};
  const changed = replaceAt(child, rest, next);
  const branch = changed === null ? others : { ...others, [key]: changed };
  return Object.keys(branch).length === 0 ? null : branch;
}

/** The realtime database: one tree, in which null means that there is nothing. */
export class PresenceTree extends EventEmitter<PresenceTreeEvents> {
  #root: PresenceValue = null;

  get(path: string): PresenceValue {
    let value: PresenceValue | undefined = this.#root;
    for (const key of keysOf(path)) value = isBranch(value) ? value[key] : null;
    return value ?? null;
  }

  set(path: string, value: PresenceValue): void {
    this.#root = replaceAt(this.#root, keysOf(path), value);
    this.emit('change', path);
  }
}
