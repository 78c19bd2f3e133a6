import { renderHook } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import { notify } from '@/services/notifications/notify';
import { replaceCardText, seedLyricEditor, useLyricEditorStore } from '@/stores/songs/lyricEditorStore';
import { useSongSelectNotices } from './useSongSelectNotices';

const DOWNLOAD = 'Doxology\n\nVerse\nPraise God\n\nCCLI Song # 56204\nwww.ccli.com\nCCLI License # 555001';

it('announces every SongSelect paste, and hints at the licence number only once', () => {
  const [success, info] = [vi.spyOn(notify, 'success'), vi.spyOn(notify, 'info')];
  renderHook(useSongSelectNotices);

  for (const text of [DOWNLOAD, 'Praise God', DOWNLOAD]) {
    seedLyricEditor(null);
    replaceCardText(useLyricEditorStore.getState().document.starter.uid, text);
  }

  expect(success).toHaveBeenCalledTimes(2);
  expect(info).toHaveBeenCalledOnce();
});
