import { useUnifiedStore } from '@/stores/unifiedStore';

/** Tells the publishers of licensed Bibles of each showing of their text on the main output. Answers its clean-up. */
export function reportShownScripture(): () => void {
  return useUnifiedStore.subscribe(
    ({ outputs }) => (outputs.registeredLocalOutputs.has('MAIN') ? outputs.frames.MAIN : null),
    (shown, before) => {
      // A frame with the same id is the same picture.
      if (!shown?.fumsToken || shown.frameId === before?.frameId) return;
      void window.appAPI.bible.reportFums(shown.fumsToken);
    },
  );
}
