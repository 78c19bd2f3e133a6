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

export interface ShellNetwork {
  /** Through the system's proxy where the host has one. Also loads `file:` addresses, with ranges. */
  fetch(url: string, init?: RequestInit): Promise<Response>;
  isOnline(): boolean;
  /** Applies to every response that a page receives from the network. */
  rewriteResponseHeaders(rewrite: (url: string, headers: ResponseHeaders) => ResponseHeaders): void;
}
