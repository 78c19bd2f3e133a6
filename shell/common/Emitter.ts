import { EventEmitter } from 'node:events';
import type { CancellableEvent, Emits, EventMap, Unsubscribe } from '../events';

// Node gives some names, such as "error", a meaning of their own, and a page chooses the names of channels.
const keyOf = (name: PropertyKey) => `event:${String(name)}`;

export class Emitter<Events extends EventMap<Events>> implements Emits<Events> {
  readonly #events = new EventEmitter().setMaxListeners(0);

  on<Name extends keyof Events>(name: Name, listener: (...args: Events[Name]) => void): Unsubscribe {
    const key = keyOf(name);
    const forward = (args: Events[Name]) => listener(...args);
    this.#events.on(key, forward);
    return () => void this.#events.off(key, forward);
  }

  once<Name extends keyof Events>(name: Name, listener: (...args: Events[Name]) => void): Unsubscribe {
    const unsubscribe = this.on(name, (...args) => {
      unsubscribe();
      listener(...args);
    });
    return unsubscribe;
  }

  emit<Name extends keyof Events>(name: Name, ...args: Events[Name]): void {
    this.#events.emit(keyOf(name), args);
  }

  hasListeners(name: keyof Events): boolean {
    return this.#events.listenerCount(keyOf(name)) > 0;
  }
}

/** Runs `emit` with a fresh event and tells whether a listener prevented its default. */
export function wasPrevented(emit: (event: CancellableEvent) => void): boolean {
  let prevented = false;
  emit({
    preventDefault: () => {
      prevented = true;
    },
  });
  return prevented;
}
