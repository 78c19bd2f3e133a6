import type { Plugin } from 'vite';

const ABSENT = '\0absent-schemas';

/**
 * For scripts that read only the names of the bridge's channels. The main process checks what a page sends, so the
 * schemas, and the library that makes them, would cost every window time and memory for nothing.
 */
export function withoutSchemas(): Plugin {
  return {
    name: 'without-schemas',
    enforce: 'pre',
    resolveId: (source) => (source === 'zod' ? ABSENT : null),
    load: (id) =>
      id === ABSENT
        ? 'export const z = new Proxy(class {}, { get: () => z, apply: () => z, construct: () => z });'
        : null,
  };
}
