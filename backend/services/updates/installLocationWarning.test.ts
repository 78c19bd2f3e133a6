/*
 * Checks which executable paths are reported as blocking updates on macOS, and that another
 * platform gets no reason for the same path.
 */
import { expect, it } from 'vitest';
import { describeUpdateBlockingLocation } from './installLocationWarning';

// The first path also lies under `/Volumes/`, so its row holds only while the translocation
// pattern is tried first.
it.each([
  ['darwin', '/Volumes/Orvane/AppTranslocation/1/Orvane', 'opened directly from the disk image'],
  ['darwin', '/private/var/folders/x/T/d/Wrapper/Orvane', 'quarantined copy'],
  ['darwin', '/Volumes/Orvane/Orvane', 'mounted disk image'],
  ['darwin', '/Users/ann/Applications/Orvane', undefined],
  ['linux', '/Volumes/Orvane/Orvane', undefined],
])('on %s, %s', (platform, path, reason) => {
  expect(describeUpdateBlockingLocation(path, platform)).toEqual(reason && expect.stringContaining(reason));
});
