import type { PushChannel, RequestChannel } from '../contract';

/** The page's side of the messaging with the main process. */
export interface Messaging {
  invoke(channel: string, ...args: unknown[]): Promise<unknown>;
  send(channel: string, ...args: unknown[]): void;
  /** Gives the function that ends this one subscription. */
  on(channel: string, listener: (payload: unknown) => void): () => void;
}

type ChannelList = Record<string, { kind: 'invoke' | 'send' | 'push'; name: string }>;

type Member<Channel> =
  Channel extends PushChannel<infer Payload>
    ? (callback: (payload: Payload) => void) => () => void
    : Channel extends RequestChannel<infer Sent, unknown[], infer Reply>
      ? (...args: Sent) => Channel['kind'] extends 'invoke' ? Promise<Reply> : void
      : never;

export type Members<Channels> = { [Name in keyof Channels]: Member<Channels[Name]> };

/** Makes the page's members for a list of channels. Each is tied to its own channel and can reach no other. */
export function bindChannels<Channels extends ChannelList>(
  messaging: Messaging,
  channels: Channels,
): Members<Channels> {
  const members = Object.entries(channels).map(([member, { kind, name }]) => [
    member,
    kind === 'push'
      ? (callback: (payload: unknown) => void) => messaging.on(name, (payload) => callback(payload))
      : (...args: unknown[]) => messaging[kind](name, ...args),
  ]);

  return Object.fromEntries(members);
}
