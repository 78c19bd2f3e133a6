import type { Failure, RequestChannel } from '@shared/bridge/contract';
import type { IpcEvent } from '@shell/messaging';

export interface HandlerOptions {
  /** Refuses every other window, and everyone while there is no main window. */
  mainWindowOnly?: boolean;
  /** The message of that refusal, where it is not "Unauthorized request". */
  refusal?: string;
}

export const MAIN_WINDOW_ONLY: HandlerOptions = { mainWindowOnly: true };

/** One channel with the code that serves it. */
export interface HandlerEntry extends HandlerOptions {
  kind: 'invoke' | 'send';
  channel: string;
  /** Checks the arguments against the contract, then runs the method. */
  handler(event: IpcEvent, args: unknown[]): unknown;
  /** When given, a failure becomes the reply instead of rejecting the page's call. */
  onFailure?(error: unknown): Failure;
}

/** The arguments broke the contract. The message says how, and never quotes them. */
export class InvalidArgumentsError extends Error {
  override name = 'InvalidArgumentsError';
}

export type ChannelMethod<Received extends unknown[], Reply> = NoInfer<
  (event: IpcEvent, ...args: Received) => Reply | Promise<Reply>
>;

export function handle<Sent extends unknown[], Received extends unknown[], Reply>(
  channel: RequestChannel<Sent, Received, Reply>,
  method: ChannelMethod<Received, Reply>,
  options?: HandlerOptions,
): HandlerEntry {
  return {
    kind: channel.kind,
    channel: channel.name,
    handler(event, args) {
      const parsed = channel.args.safeParse(args);
      if (parsed.success) return method(event, ...parsed.data);

      // A check that the contract wrote by hand brings its own wording.
      const [first] = parsed.error.issues;
      if (first?.code === 'custom') throw new InvalidArgumentsError(first.message);

      const problems = parsed.error.issues.map(({ path, message }) => `${path.join('.')}: ${message}`);
      throw new InvalidArgumentsError(`Invalid arguments for ${channel.name} (${problems.join('; ')})`);
    },
    ...options,
  };
}
