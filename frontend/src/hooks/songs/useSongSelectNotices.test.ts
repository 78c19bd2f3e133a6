/*
 * Checks which toasts come up when a SongSelect download or plain lyrics are pasted, with three
 * pastes run in order against one mounted hook.
 */
import { renderHook } from '@testing-library/react';
import { expect, it } from 'vitest';
import { useNotificationStore } from '@/stores/notifications/notificationStore';
import { replaceCardText, seedLyricEditor, useLyricEditorStore } from '@/stores/songs/lyricEditorStore';
import { useSongSelectNotices } from './useSongSelectNotices';

const DOWNLOAD = 'Doxology\n\nVerse\nPraise God\n\nCCLI Song # 56204\nwww.ccli.com\nCCLI License # 555001';

/** The toast on screen after a paste, and those that wait behind it. */
function toastsAfterPasting(text: string): string[] {
  // Toasts and editor start afresh for each paste, but dismissed hints do not. The last paste
  // relies on that: the first has dismissed the licence hint, so only the details toast is left.
  useNotificationStore.getState().clearAll();
  seedLyricEditor(null);
  replaceCardText(useLyricEditorStore.getState().document.starter.uid, text);

  const { toasts, toastQueue } = useNotificationStore.getState();
  return [...toasts, ...toastQueue].map(({ message }) => message);
}

it('announces every SongSelect paste, and after the first one hints at the licence number', () => {
  const filledIn = 'Song details filled in from SongSelect.';
  renderHook(useSongSelectNotices);

  expect([DOWNLOAD, 'Praise God', DOWNLOAD].map(toastsAfterPasting)).toEqual([
    [filledIn, expect.stringContaining('Your CCLI license number')],
    [],
    [filledIn],
  ]);
});
