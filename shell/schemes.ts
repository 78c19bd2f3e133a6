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

/** `request.url` is in scheme form on every host. The response's body is streamed, and cancelled if the page lets go. */
export type SchemeHandler = (request: Request) => Response | Promise<Response>;

export interface ShellSchemes {
  /** Only before the shell is ready. */
  registerPrivileged(schemes: PrivilegedScheme[]): void;
  /** Throws when the scheme has a handler already. */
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
