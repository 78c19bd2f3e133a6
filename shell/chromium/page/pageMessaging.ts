/*
 * Turns one two-way pipe into awaited calls, one-way sends and subscriptions. A call goes out
 * under a fresh number and waits in a map until a reply or a failure with that number settles it,
 * while a push goes to the listeners of its channel.
 */
import type { PageMessaging, PushListener } from '@shared/shell/pageHost';
import { openTransport } from './pageTransport';
import type { HostMessage } from './wire';

export function connectToHost(): PageMessaging {
  const listeners = new Map<string, PushListener[]>();
  const pending = new Map<number, PromiseWithResolvers<unknown>>();
  let lastId = 0;

  const post = openTransport(receive);
  const listenersOf = (channel: string) => listeners.get(channel) ?? [];

  function emit(channel: string, args: unknown[]): void {
    for (const listener of listenersOf(channel)) {
      // A listener that throws is reported and does not keep the later ones from hearing the push.
      try {
        listener({}, ...args);
      } catch (error) {
        reportError(error);
      }
    }
  }

  function receive(message: HostMessage): void {
    if (message.kind === 'push') {
      emit(message.channel, message.args);
      return;
    }

    const request = pending.get(message.id);
    pending.delete(message.id);
    if (message.kind === 'reply') request?.resolve(message.value);
    else request?.reject(new Error(message.message));
  }

  return {
    async invoke(channel, ...args) {
      const id = ++lastId;
      const request = Promise.withResolvers<unknown>();
      post({ id, channel, args }).catch(request.reject);
      pending.set(id, request);
      return request.promise;
    },
    send: (channel, ...args) => void post({ channel, args }),
    // Adding and removing build a new array, so a listener that removes itself during `emit` does
    // not disturb the running loop.
    on: (channel, listener) => void listeners.set(channel, [...listenersOf(channel), listener]),
    removeListener(channel, listener) {
      const others = listenersOf(channel).filter((other) => other !== listener);
      listeners.set(channel, others);
    },
  };
}
