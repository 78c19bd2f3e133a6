import type { CanvasSize } from '@shared/presets/canvas';

/** The node whose box holds this element of a content layer. */
export function nodeIdAt(target: EventTarget | null): string | undefined {
  return target instanceof Element ? target.closest<HTMLElement>('.editor-node')?.dataset.nodeId : undefined;
}

export function focusCanvas(): void {
  document.querySelector<HTMLElement>('[data-canvas-slide]')?.focus({ preventScroll: true });
}

/** The box of a node on the design canvas. */
export function findNodeElement(id: string): HTMLElement | null {
  return document.querySelector(`[data-canvas-slide] [role="listbox"] [data-node-id="${CSS.escape(id)}"]`);
}

export function findNodeMedia(id: string): Element | undefined {
  return findNodeElement(id)?.querySelector('[data-node-media]') ?? undefined;
}

/** Nothing until the picture or video has loaded. */
export function naturalSizeOf(media: Element | undefined): CanvasSize | undefined {
  const size =
    (media instanceof HTMLImageElement && { width: media.naturalWidth, height: media.naturalHeight }) ||
    (media instanceof HTMLVideoElement && { width: media.videoWidth, height: media.videoHeight });

  return size && size.width > 0 && size.height > 0 ? size : undefined;
}
