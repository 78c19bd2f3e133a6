import type { PresetNode } from '@shared/presets/node';
import { roleDefaultText, roleInfoOf } from '@shared/presets/roles/roleRegistry';
import { effectiveRoleOf, isSemanticRole } from '@shared/presets/roles/textRole';

/** The longest verse of the Bible, which shows how far a design will shrink its text. */
const LONG_VERSE = {
  reference: 'Esther 8:9',
  text:
    "Then were the king's scribes called at that time in the third month, that is, the month Sivan, on the " +
    'three and twentieth day thereof; and it was written according to all that Mordecai commanded unto the ' +
    'Jews, and to the lieutenants, and the deputies and rulers of the provinces which are from India unto ' +
    'Ethiopia, an hundred twenty and seven provinces, unto every province according to the writing thereof, ' +
    'and unto every people after their language, and to the Jews according to their writing, and according ' +
    'to their language.',
};

function longPreviewTextFor(role: string | undefined): string | undefined {
  if (role === 'verse' || role === 'passage-text') return LONG_VERSE.text;
  return role === 'verse-address' || role === 'passage-address' ? LONG_VERSE.reference : undefined;
}

/** What the editor shows in a box. An empty one shows its role's sample or name, so that there is something to style. */
export function editorTextOf(node: PresetNode, previewLongVerse = false): string {
  const role = effectiveRoleOf(node);
  const sample = roleDefaultText(role) || (isSemanticRole(role) ? roleInfoOf(role).label : '');

  return (previewLongVerse && longPreviewTextFor(role)) || node.text || sample;
}

/** A box that is filled by role shows that role's sample; free text stays. */
export function withSampleText(node: PresetNode): PresetNode {
  const role = effectiveRoleOf(node);
  return isSemanticRole(role) ? { ...node, text: roleDefaultText(role) } : node;
}
