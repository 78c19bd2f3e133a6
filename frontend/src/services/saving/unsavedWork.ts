import { reportLabelledError } from '@/utils/errorReporting';

/** Lets the operator decide about what an editor has not saved. False keeps it open, and calls off what would close it. */
type SettleWork = () => Promise<boolean>;

const openEditors = new Set<SettleWork>();

/** For as long as an editor is open: a quit, an update's restart and the help assistant ask before they close it. */
export function guardUnsavedWork(settle: SettleWork): () => void {
  const tellQuit = () => window.appAPI.notifyPresetEditorDirty(openEditors.size > 0);

  openEditors.add(settle);
  tellQuit();
  return () => {
    openEditors.delete(settle);
    tellQuit();
  };
}

/** Asks each open editor, and answers whether all of them may go. */
export async function settleUnsavedWork(): Promise<boolean> {
  for (const settle of [...openEditors].reverse()) {
    if (!(await settle())) return false;
  }
  return true;
}

export function answerQuits(): () => void {
  return window.appAPI.onQuitEditorGuardCheck(async () => {
    const mayQuit = await settleUnsavedWork().catch((error: unknown) => {
      reportLabelledError('unsavedWork.quit', error);
      return false;
    });
    window.appAPI.respondQuitEditorGuard(mayQuit);
  });
}
