interface PrivilegedScheme {
  scheme: string;
  privileges: {
    standard?: boolean;
    secure?: boolean;
    supportFetchAPI?: boolean;
    corsEnabled?: boolean;
    stream?: boolean;
    bypassCSP?: boolean;
  };
}

/** A `Request` is one too. */
export interface SchemeRequest {
  /** In scheme form on every host. */
  url: string;
  method: string;
  headers: Pick<Headers, 'get'>;
}

/** Not a `Response`: Node's own comes with a whole network client, which costs each start 60 ms and 5 MB. */
export interface SchemeReply {
  status: number;
  statusText?: string;
  headers?: Record<string, string>;
  /** Read only as the page takes it, and ended early if the page lets go. */
  body?: string | Uint8Array<ArrayBuffer> | AsyncIterable<Uint8Array> | null;
}

export type SchemeHandler = (request: SchemeRequest) => SchemeReply | Promise<SchemeReply>;

export interface ShellSchemes {
  /** Only before the shell is ready. */
  registerPrivileged(schemes: PrivilegedScheme[]): void;
  /** Before a page that uses the scheme is loaded: it may never know of a later one. Throws when there is a handler. */
  handle(scheme: string, handler: SchemeHandler): void;
}

export type ResponseHeaders = Record<string, string[]>;

/** The web's `WebSocket`, as far as every host has it. */
export interface ShellSocket {
  readonly readyState: number;
  addEventListener(type: 'open', listener: () => void): void;
  addEventListener(type: 'message', listener: (event: Event & { data?: unknown }) => void): void;
  addEventListener(type: 'error', listener: (event: Event & { error?: unknown }) => void): void;
  addEventListener(type: 'close', listener: (event: Event & { code?: number }) => void): void;
  send(data: string | Uint8Array<ArrayBuffer>): void;
  close(code?: number, reason?: string): void;
}

/** Both kinds of connection trust what the computer trusts, and go through the system's proxy where the host has one. */
export interface ShellNetwork {
  /** Also loads `file:` addresses, with ranges. */
  fetch(url: string, init?: RequestInit): Promise<Response>;
  openSocket(url: string): Promise<ShellSocket>;
  isOnline(): boolean;
  /** Applies to every response that a page receives from the network. */
  rewriteResponseHeaders(rewrite: (url: string, headers: ResponseHeaders) => ResponseHeaders): void;
}
