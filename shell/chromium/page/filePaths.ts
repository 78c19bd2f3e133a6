import type { PageMessaging } from '@shared/shell/pageHost';
import { FILE_PATHS_CHANNEL, PENDING_FILES_GLOBAL } from './wire';

function copyOfDrop(event: DragEvent, files: File[]): DragEvent {
  const dataTransfer = new DataTransfer();
  for (const file of files) dataTransfer.items.add(file);

  const { clientX, clientY, screenX, screenY, altKey, ctrlKey, metaKey, shiftKey } = event;
  const pointer = { clientX, clientY, screenX, screenY, altKey, ctrlKey, metaKey, shiftKey };
  return new DragEvent('drop', { ...pointer, dataTransfer, bubbles: true, cancelable: true, composed: true });
}

/**
 * The page expects a file's path at once, and only the host can learn it. So a drop or a pick is held back
 * until its paths are known, and then played again.
 */
export function trackFilePaths(messaging: PageMessaging): (file: File) => string {
  const paths = new WeakMap<File, string>();
  const replayed = new WeakSet<Event>();
  let lastLookup = Promise.resolve();

  async function learnPaths(files: File[]): Promise<void> {
    Reflect.set(globalThis, PENDING_FILES_GLOBAL, files);
    const found = await messaging.invoke(FILE_PATHS_CHANNEL, files.length).catch(() => []);
    Reflect.deleteProperty(globalThis, PENDING_FILES_GLOBAL);

    if (!Array.isArray(found)) return;
    for (const [index, file] of files.entries()) paths.set(file, found[index]);
  }

  function holdBack(event: Event, files: File[], copy: Event): void {
    const [target] = event.composedPath();
    event.preventDefault();
    event.stopImmediatePropagation();

    replayed.add(copy);
    lastLookup = lastLookup.then(async () => {
      await learnPaths(files);
      target?.dispatchEvent(copy);
    });
  }

  function onDrop(event: DragEvent): void {
    const files = [...(event.dataTransfer?.files ?? [])];
    if (files.length > 0 && !replayed.has(event)) holdBack(event, files, copyOfDrop(event, files));
  }

  function onChange(event: Event): void {
    const files = event.target instanceof HTMLInputElement ? [...(event.target.files ?? [])] : [];
    if (files.length > 0 && !replayed.has(event))
      holdBack(event, files, new Event('change', { bubbles: true }));
  }

  addEventListener('drop', onDrop, true);
  addEventListener('change', onChange, true);

  // The events of an input that was never put in the document do not pass the window.
  const { click } = HTMLElement.prototype;
  HTMLInputElement.prototype.click = function (this: HTMLInputElement) {
    if (this.type === 'file') this.addEventListener('change', onChange, true);
    click.call(this);
  };

  return (file) => paths.get(file) ?? '';
}
