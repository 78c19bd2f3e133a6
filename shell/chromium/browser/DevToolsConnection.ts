import type { Readable, Writable } from 'node:stream';
import type { ProtocolMapping } from 'devtools-protocol/types/protocol-mapping';
import { Emitter } from '../../common/Emitter';

type Commands = ProtocolMapping.Commands;
type Events = ProtocolMapping.Events;

interface IncomingMessage {
  id?: number;
  sessionId?: string;
  result: Commands[keyof Commands]['returnType'];
  error?: { message: string };
  method: keyof Events;
  params: never;
}

interface PendingCommand {
  sessionId: string | undefined;
  resolve(result: IncomingMessage['result']): void;
  reject(error: Error): void;
}

/** The command's page, or the whole browser, went away before it answered. */
export class TargetClosedError extends Error {
  override name = 'TargetClosedError';
}

/** The commands and events of one page, or of the browser itself. */
export class Session extends Emitter<Events> {
  readonly #connection: DevToolsConnection;
  readonly #id: string | undefined;

  constructor(connection: DevToolsConnection, id?: string) {
    super();
    this.#connection = connection;
    this.#id = id;
  }

  send<Method extends keyof Commands>(
    method: Method,
    ...[params]: Commands[Method]['paramsType']
  ): Promise<Commands[Method]['returnType']> {
    return this.#connection.send(method, params, this.#id);
  }
}

const MESSAGE_END = 0;

/** The DevTools protocol over the browser's pipe: JSON messages, each ended by a zero byte. */
export class DevToolsConnection {
  readonly browser = new Session(this);
  readonly #output: Writable;
  readonly #sessions = new Map<string | undefined, Session>([[undefined, this.browser]]);
  readonly #pending = new Map<number, PendingCommand>();
  #chunks: Buffer[] = [];
  #lastId = 0;

  constructor(output: Writable, input: Readable) {
    this.#output = output;

    const closeAll = () => {
      for (const id of this.#sessions.keys()) this.closeSession(id);
    };
    input.on('data', (chunk: Buffer) => this.#read(chunk));
    input.on('close', closeAll).on('error', closeAll);
    output.on('error', closeAll);
  }

  openSession(id: string): Session {
    const session = new Session(this, id);
    this.#sessions.set(id, session);
    return session;
  }

  closeSession(sessionId: string | undefined): void {
    this.#sessions.delete(sessionId);

    for (const [id, command] of this.#pending) {
      if (command.sessionId !== sessionId) continue;
      this.#pending.delete(id);
      command.reject(new TargetClosedError('The page has closed'));
    }
  }

  send(method: string, params: unknown, sessionId: string | undefined): Promise<IncomingMessage['result']> {
    if (!this.#sessions.has(sessionId)) return Promise.reject(new TargetClosedError('The page has closed'));

    return new Promise((resolve, reject) => {
      const id = ++this.#lastId;
      this.#pending.set(id, { sessionId, resolve, reject });
      this.#output.write(`${JSON.stringify({ id, method, params, sessionId })}\0`);
    });
  }

  #read(chunk: Buffer): void {
    let rest = chunk;

    for (let end = rest.indexOf(MESSAGE_END); end >= 0; end = rest.indexOf(MESSAGE_END)) {
      const text = Buffer.concat([...this.#chunks, rest.subarray(0, end)]).toString();
      this.#chunks = [];
      rest = rest.subarray(end + 1);
      // Each message gets a turn of its own: a listener that throws must not cost the messages behind it.
      setImmediate(() => this.#dispatch(JSON.parse(text)));
    }

    if (rest.length > 0) this.#chunks.push(rest);
  }

  #dispatch(message: IncomingMessage): void {
    if (message.id === undefined) {
      this.#sessions.get(message.sessionId)?.emit(message.method, message.params);
      return;
    }

    const command = this.#pending.get(message.id);
    this.#pending.delete(message.id);
    if (message.error) command?.reject(new Error(message.error.message));
    else command?.resolve(message.result);
  }
}

/** For a command whose page may close, crash or navigate first, where that leaves nothing to be done. */
export function unawaited(command: Promise<unknown>): void {
  command.catch(() => {});
}
