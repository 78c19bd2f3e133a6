/**
 * Copies the page's style elements into another document and keeps adding new ones until stopped.
 * `update` does both the first pass and the later ones, and the map from source to copy keeps it
 * from adding a sheet twice.
 */
const STYLE_SOURCES = 'link[rel="stylesheet"], style';

interface StyleMirror {
  count: number;
  /** Settles once the style sheets of this moment have loaded or failed. */
  loaded: Promise<unknown>;
  stop(): void;
}

function copyFor(target: Document, source: Element): HTMLElement {
  if (source instanceof HTMLLinkElement) {
    // The `href` property is the resolved address, so it does not depend on the target's own base.
    return Object.assign(target.createElement('link'), { rel: 'stylesheet', href: source.href });
  }
  return Object.assign(target.createElement('style'), { textContent: source.textContent });
}

function whenLoaded(link: Element): Promise<unknown> {
  return new Promise((resolve) => {
    link.addEventListener('load', resolve);
    // A failed sheet resolves too, or `loaded` would wait for it forever.
    link.addEventListener('error', resolve);
  });
}

/** Gives an output window the page's style sheets and font faces, those that arrive later included. */
export function mirrorStyles(target: Document): StyleMirror {
  const copies = new Map<Element, HTMLElement>();

  function update() {
    for (const source of document.head.querySelectorAll(STYLE_SOURCES)) {
      const copy = copies.get(source) ?? target.head.appendChild(copyFor(target, source));
      copies.set(source, copy);
      if (copy.textContent !== source.textContent) copy.textContent = source.textContent;
    }
  }

  const observer = new MutationObserver(update);
  observer.observe(document.head, { childList: true, subtree: true });
  // The observer reports only later changes, so the sheets already present are copied here, before
  // they are counted.
  update();

  return {
    count: copies.size,
    loaded: Promise.all([...copies.values()].filter(({ localName }) => localName === 'link').map(whenLoaded)),
    stop: () => observer.disconnect(),
  };
}
