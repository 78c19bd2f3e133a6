/*
 * Holds at most one open question as a promise with its resolvers. Closing the editor and the
 * outside guard both wait on it through settle, and answer hides the question and releases them.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { hasUnsavedChanges } from '@/services/editor/editorDocument';
import { guardUnsavedWork } from '@/services/saving/unsavedWork';

/** Asks before closing the editor, or quitting the program, throws unsaved changes away. */
export function useUnsavedChangesGuard(onClose: () => void) {
  const [question, setQuestion] = useState<PromiseWithResolvers<boolean> | null>(null);

  async function settle(): Promise<boolean> {
    if (!hasUnsavedChanges()) return true;

    // A request that finds a question already showing joins its promise, so one answer serves
    // both.
    const asked = question ?? Promise.withResolvers<boolean>();
    setQuestion(asked);
    return asked.promise;
  }

  // The guard is registered once, on mount, yet through the effect event it sees the latest
  // question.
  const onOtherClose = useEffectEvent(settle);
  useEffect(() => guardUnsavedWork(() => onOtherClose()), []);

  return {
    isAsking: question !== null,
    async requestClose() {
      if (await settle()) onClose();
    },
    answer(discards: boolean) {
      setQuestion(null);
      question?.resolve(discards);
    },
  };
}
