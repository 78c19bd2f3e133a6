import { useSyncExternalStore } from 'react';

const STORED_AT = 'dev:confidenceEditor';

function subscribe(onChange: () => void): () => void {
  const listening = new AbortController();

  window.addEventListener('confidence-editor-toggled', onChange, listening);
  window.addEventListener('storage', ({ key }) => key === STORED_AT && onChange(), listening);
  return () => listening.abort();
}

/** Whether designs for the stage monitor may be created. It shows none of them yet, so only the developers' keys allow it. */
export function useConfidenceEditorFlag(): boolean {
  return useSyncExternalStore(subscribe, () => localStorage.getItem(STORED_AT) === 'true');
}
