import { notifyInfo } from '@/stores/notifications/notify';

/** Only the library takes files. Dropped on the service or the preview, they would be refused without a word. Answers its clean-up. */
export function answerStrayFiles(): () => void {
  const listening = new AbortController();

  const ifStray = (handle: () => void) => (event: DragEvent) => {
    if (event.defaultPrevented || !event.dataTransfer?.types.includes('Files')) return;
    event.preventDefault();
    handle();
  };

  // Without this the browser would never tell of the drop.
  window.addEventListener(
    'dragover',
    ifStray(() => {}),
    listening,
  );
  window.addEventListener(
    'drop',
    ifStray(() =>
      notifyInfo('Drop files on the library', {
        id: 'stray-files',
        description: 'From there, drag them to their place in the service.',
      }),
    ),
    listening,
  );
  return () => listening.abort();
}
