import type { SchemeHandler } from '../../schemes';

const withoutFragment = (address: string) => address.replace(/#.*/s, '');

/** The program's schemes. A page knows only those that were there before it was first loaded, as on every other host. */
export class SchemeHandlers {
  readonly #handlers = new Map<string, SchemeHandler>();
  readonly #knownByPage = new Map<string, ReadonlySet<string>>();

  add(scheme: string, handler: SchemeHandler): void {
    if (this.#handlers.has(scheme)) throw new Error(`The scheme '${scheme}' has already been registered`);
    this.#handlers.set(scheme, handler);
  }

  noteLoad(page: string): void {
    const address = withoutFragment(page);
    if (!this.#knownByPage.has(address)) this.#knownByPage.set(address, new Set(this.#handlers.keys()));
  }

  /** `page` is the address of the page that asks, where it is known. */
  find(scheme: string, page: string | null): SchemeHandler | undefined {
    const isKnown = this.#knownByPage.get(withoutFragment(page ?? ''))?.has(scheme) ?? true;
    return isKnown ? this.#handlers.get(scheme) : undefined;
  }
}
