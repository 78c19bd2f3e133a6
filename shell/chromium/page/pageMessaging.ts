import type { PageMessaging, PushListener } from '@shared/shell/pageHost';
import { createCodec } from './codec';
import { type HostMessage, type PageMessage, RECEIVE_GLOBAL, SEND_BINDING } from './wire';

const codec = createCodec({
  encode: (bytes) => bytes.toBase64(),
  decode: (text) => Uint8Array.fromBase64(text),
});

export function connectToHost(): PageMessaging {
  const listeners = new Map<string, PushListener[]>();
  const pending = new Map<number, PromiseWithResolvers<unknown>>();
  let lastId = 0;

  const post = (message: PageMessage) => Reflect.get(globalThis, SEND_BINDING)(codec.encode(message));
  const listenersOf = (channel: string) => listeners.get(channel) ?? [];

  function emit(channel: string, event?: unknown, ...args: unknown[]): void {
    for (const listener of listenersOf(channel)) {
      try {
        listener(event, ...args);
      } catch (error) {
        reportError(error);
      }
    }
  }

  function receive(text: string): void {
    const message = codec.decode(text) as HostMessage;
    if (message.kind === 'push') {
      emit(message.channel, {}, ...message.args);
      return;
    }

    const request = pending.get(message.id);
    pending.delete(message.id);
    if (message.kind === 'reply') request?.resolve(message.value);
    else request?.reject(new Error(message.message));
  }

  Object.defineProperty(globalThis, RECEIVE_GLOBAL, { value: receive, configurable: true });

  return {
    async invoke(channel, ...args) {
      const id = ++lastId;
      post({ id, channel, args });

      const request = Promise.withResolvers<unknown>();
      pending.set(id, request);
      return request.promise;
    },
    send: (channel, ...args) => post({ channel, args }),
    on: (channel, listener) => void listeners.set(channel, [...listenersOf(channel), listener]),
    removeListener(channel, listener) {
      const others = listenersOf(channel).filter((other) => other !== listener);
      listeners.set(channel, others);
    },
    removeAllListeners: (channel) => void listeners.delete(channel),
    emit,
  };
}
