export type Unsubscribe = () => void;

/** Event names, each with the arguments its listeners receive. */
export type EventMap<Events> = Record<keyof Events, unknown[]>;

export interface Emits<Events extends EventMap<Events>> {
  on<Name extends keyof Events>(name: Name, listener: (...args: Events[Name]) => void): Unsubscribe;
  once<Name extends keyof Events>(name: Name, listener: (...args: Events[Name]) => void): Unsubscribe;
}

/** An event whose default action a listener can stop, before it returns. */
export interface CancellableEvent {
  preventDefault(): void;
}
