/*
 * Checks how a media error becomes a resource error code, and what the operator is told after
 * choosing a file for a lost library item. The network, the media bridge and the notifications are
 * replaced, while the classifying and re-linking code is the real one.
 */
import { describe, expect, test, vi } from 'vitest';
import { notifyError, notifySuccess } from '@/stores/notifications/notify';
import { relinkFromFileDialog } from './relink';
import { classifyVideoError } from './videoErrorUtils';

vi.mock('@/stores/notifications/notify');

// Code 4 is looked into further for library addresses: 404 and 403 then decide, while 206 means
// that the file is there and leaves it unsupported. The speaker's message wins over code 3, which
// would otherwise mean a corrupted file.
test.each([
  [4, 'media://a.mp4', 404, 'NOT_FOUND'],
  [4, 'media://a.mp4', 403, 'PERMISSION_DENIED'],
  [4, 'media://a.mp4', 206, 'UNSUPPORTED'],
  [4, 'app://a.mp4', 404, 'UNSUPPORTED'],
  [2, 'media://a.mp4', 404, 'NETWORK_TIMEOUT'],
  [3, 'media://a.mp4', 206, 'SPEAKER_LOST', 'AUDIO_RENDERER_ERROR: audio render error'],
])('media error %d on %s, answered with %d, is %s', async (code, url, status, expected, message = '') => {
  vi.stubGlobal('fetch', async () => new Response(null, { status }));

  expect(await classifyVideoError({ code, message }, url)).toBe(expected);
});

describe('re-linking', () => {
  // The id to match is `lost`, the folder in the path that is re-linked below.
  test.each([
    ['the lost file', { id: 'lost' }, true],
    ['another file', { id: 'other' }, false],
    ['a file that is refused', { ok: false, success: false, error: 'Unsupported' }, false],
  ])('with %s', async (_name, imported, succeeds) => {
    const onRelinked = vi.fn();
    // The notification mocks are shared by the cases, so calls from an earlier one would be
    // counted too.
    vi.clearAllMocks();
    vi.stubGlobal('mediaAPI', {
      openFileDialog: async () => ({ canceled: false, filePaths: ['/chosen.mp4'] }),
      importMedia: async () => imported,
      listMedia: async () => [],
      consumeLibraryResetNotice: async () => false,
    });

    await relinkFromFileDialog('media-library/lost/original.mp4', onRelinked);

    expect(onRelinked).toHaveBeenCalledTimes(succeeds ? 1 : 0);
    expect(notifySuccess).toHaveBeenCalledTimes(succeeds ? 1 : 0);
    expect(notifyError).toHaveBeenCalledTimes(succeeds ? 0 : 1);
  });
});
