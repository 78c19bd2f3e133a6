import { useState } from 'react';

interface TextEditHost {
  updateNode(id: string, changes: { text: string }): void;
  saveToHistory?(): void;
}

/** Which text of an `EditorContentLayer` is being typed in, for a host that keeps no such state itself. */
export function useEditorTextEdit({ updateNode, saveToHistory }: TextEditHost) {
  const [editingNodeId, setEditingNodeId] = useState<string | null>(null);

  return {
    editingNodeId,
    handleStartEdit(id: string) {
      saveToHistory?.();
      setEditingNodeId(id);
    },
    handleEndEdit(id: string, text: string) {
      updateNode(id, { text });
      setEditingNodeId(null);
    },
    exitTextEdit(id?: string) {
      setEditingNodeId((editing) => (id === undefined || id === editing ? null : editing));
    },
  };
}
