import type { PresetCategory } from '@shared/presets/document';
import { isLivestreamLayout } from '@shared/presets/layouts/layoutIds';
import { isNodeVisible } from '@shared/presets/node';
import { layoutHasRequiredRole } from '@shared/presets/roles/roleCompatibility';
import { isSemanticRole, nodeRoleOf, type TextRole } from '@shared/presets/roles/textRole';
import type { Design } from './design';

const COPYRIGHT_RULES: Partial<Record<PresetCategory, { role: TextRole; advice: string }>> = {
  scripture: {
    role: 'verse-copyright',
    advice: "Add a Bible copyright line so the translation's credit shows with the verses.",
  },
  song: {
    role: 'song-copyright',
    advice: 'Add a song copyright line to the Title layout so the CCLI credit shows.',
  },
};

/** The screen layouts and the online layouts each need the credit, once any of them shows the content. */
function missingCopyright({ category, layouts }: Design): string | undefined {
  const rule = COPYRIGHT_RULES[category];
  if (!rule) return undefined;

  const lacksCredit = (isOnline: boolean) => {
    const group = Object.entries(layouts).filter(([id]) => isLivestreamLayout(id) === isOnline);
    return (
      group.some(([id, { mainNodes }]) => layoutHasRequiredRole(id, mainNodes)) &&
      !group.some(([, { mainNodes }]) => mainNodes.some((node) => nodeRoleOf(node) === rule.role))
    );
  };

  if (lacksCredit(false)) return rule.advice;
  return lacksCredit(true) ? `${rule.advice} The Online layouts need their own.` : undefined;
}

/** A hidden box does not count: the Layers panel itself offers to add another in its place. */
function duplicateRoles({ layouts }: Design): string | undefined {
  for (const [id, { mainNodes }] of Object.entries(layouts)) {
    const roles = mainNodes
      .filter((node) => node.type === 'text' && isNodeVisible(node))
      .map(nodeRoleOf)
      .filter(isSemanticRole);
    const repeated = new Set(roles.filter((role, index) => roles.indexOf(role) < index));

    if (repeated.size > 0) {
      return `Layout "${id}" has duplicate roles: ${[...repeated].join(', ')}. Each role can only appear once per layout.`;
    }
  }
  return undefined;
}

/** Why the design may not be saved; nothing when it may. */
export function saveRefusalOf(design: Design): string | undefined {
  return missingCopyright(design) ?? duplicateRoles(design);
}
