/*
 * Pins the type and confidence for a page's text roles: verse wins over song roles on a mixed
 * page, and plain text alone or an empty page stays unknown.
 */
import type { TextRole } from '@shared/presets/roles/textRole';
import { textNode } from '@shared/presets/testing/presetOf';
import { expect, it } from 'vitest';
import { detectPresetType } from './presetType';

it.each<[TextRole[], string, string]>([
  [['song-lyrics', 'song-title', 'song-copyright', 'verse', 'verse-address'], 'verse', 'high'],
  [['slide-body', 'plain-text'], 'slide', 'medium'],
  [['plain-text'], 'unknown', 'low'],
  [[], 'unknown', 'low'],
])('takes a page of %j for %s, with %s confidence', (roles, type, confidence) => {
  expect(detectPresetType(roles.map((role) => textNode(role)))).toMatchObject({ type, confidence });
});
