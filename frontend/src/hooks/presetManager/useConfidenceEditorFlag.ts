import { useSyncExternalStore } from 'react';

let isEnabled = true;

function subscribe(onChange: () => void): () => void {
  const listening = new AbortController();
  const take = (enabled: boolean) => {
    isEnabled = enabled;
    onChange();
  };

  window.addEventListener(
    'confidence-editor-toggled',
    (event) => take(!(event instanceof CustomEvent) || event.detail?.enabled !== false),
    listening,
  );
  window.addEventListener(
    'storage',
    ({ key, newValue }) => key === 'dev:confidenceEditor' && take(newValue === 'true'),
    listening,
  );
  return () => listening.abort();
}

/** Whether designs for the stage monitor may be created. */
export function useConfidenceEditorFlag(): boolean {
  return useSyncExternalStore(subscribe, () => isEnabled);
}
