import type { Failure, RequestChannel, Result, Success } from '@shared/bridge/contract';
import { errorFields } from '@shared/utils/errorName';
import { failureText } from '../utils/files/findDiskProblem';
import { logger } from '../utils/logger';
import { type ChannelMethod, type HandlerEntry, type HandlerOptions, handle } from './handlerEntry';

/** A named table of channels, which the registry binds once start-up has built every handler. */
export abstract class BaseHandler {
  /** Applies to every channel of the table that does not say otherwise. */
  protected readonly options: HandlerOptions = {};

  abstract getName(): string;
  abstract getHandlers(): HandlerEntry[];

  /** An entry whose failure rejects the page's call. */
  protected handle<Sent extends unknown[], Received extends unknown[], Reply>(
    channel: RequestChannel<Sent, Received, Reply>,
    method: ChannelMethod<Received, Reply>,
    options?: HandlerOptions,
  ): HandlerEntry {
    return handle(channel, method, { ...this.options, ...options });
  }

  /** An entry whose failure is logged and answered as a record, which the channel's reply type must admit. */
  protected wrapHandler<Sent extends unknown[], Received extends unknown[], Reply>(
    channel: RequestChannel<Sent, Received, Reply> & (Failure extends Reply ? unknown : never),
    method: ChannelMethod<Received, Reply>,
    options?: HandlerOptions,
  ): HandlerEntry {
    return {
      ...this.handle<Sent, Received, Reply>(channel, method, options),
      onFailure: (error) => {
        logger.error(`[${this.getName()}] ${channel.name} failed:`, errorFields(error));
        return this.failure(failureText(error));
      },
    };
  }

  /** A wrapped entry whose only answer is that the action is done. */
  protected command<Sent extends unknown[], Received extends unknown[]>(
    channel: RequestChannel<Sent, Received, Result>,
    action: NoInfer<(...args: Received) => unknown>,
  ): HandlerEntry {
    return this.wrapHandler<Sent, Received, Result>(channel, async (_event, ...args) => {
      await action(...args);
      return this.success();
    });
  }

  protected success(): Success;
  protected success<Data extends object>(data: Data): Success<Data>;
  protected success(data?: object): Success {
    return { ok: true, success: true, ...data };
  }

  protected failure(message: string): Failure {
    return { ok: false, success: false, error: message };
  }
}
