/*
 * Publishes one frame to three fake windows, of which one throws on send, one is destroyed and one
 * works. It shows that neither bad window keeps the frame from the good one.
 */
import { FakeWindow } from '@shell/testing/FakeWindow';
import { expect, test } from 'vitest';
import { publishFrameToEngine } from './publishFrameToEngine';

const FRAME = { frameId: 'one', output: 'STREAM', layers: [{ type: 'BACKGROUND' }] };

test('a frame reaches every window that can take it, and an invalid one reaches none', () => {
  const [failing, gone, working] = [new FakeWindow(), new FakeWindow(), new FakeWindow()];
  const windows = [failing, gone, working];
  gone.webContents.destroyed = true;
  failing.webContents.send.mockImplementation(() => {
    throw new Error('The page is not ready');
  });

  expect(publishFrameToEngine({ ...FRAME, layers: [] }, windows)).toEqual({
    ok: false,
    error: 'Validation failed: layers must be a non-empty array',
  });
  // The total counts windows reached, not windows given: 1 of 3. The failing window comes first in
  // the list, so the loop has to get past its error.
  expect(publishFrameToEngine(FRAME, windows)).toMatchObject({ ok: true, totalWindows: 1 });
  expect(working.webContents.send).toHaveBeenCalledExactlyOnceWith(
    'engine.output_frame_batch',
    expect.objectContaining({ frameId: 'one', outputType: 'STREAM' }),
  );
});
