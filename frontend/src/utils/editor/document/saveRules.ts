import type { PresetCategory } from '@shared/presets/document';
import { isLivestreamLayout, primaryLayoutFor } from '@shared/presets/layouts/layoutIds';
import { isNodeVisible } from '@shared/presets/node';
import { layoutHasRequiredRole, roleFitsLayout } from '@shared/presets/roles/roleCompatibility';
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

export interface SaveRefusal {
  reason: string;
  /** The node that has to change. */
  culprit?: { layout: string; nodeId: string };
}

/** The screen layouts and the online layouts each need the credit, once any of them shows the content. */
function missingCopyright({ category, layouts }: Design): SaveRefusal | undefined {
  const rule = COPYRIGHT_RULES[category];
  if (!rule) return undefined;

  const lacksCredit = (isOnline: boolean) => {
    const group = Object.entries(layouts).filter(([id]) => isLivestreamLayout(id) === isOnline);
    return (
      group.some(([id, { mainNodes }]) => layoutHasRequiredRole(id, mainNodes)) &&
      !group.some(
        ([id, { mainNodes }]) =>
          roleFitsLayout(rule.role, id) && mainNodes.some((node) => nodeRoleOf(node) === rule.role),
      )
    );
  };

  if (lacksCredit(false)) return { reason: rule.advice };
  return lacksCredit(true) ? { reason: `${rule.advice} The Online layouts need their own.` } : undefined;
}

/** A hidden box does not count: the Layers panel itself offers to add another in its place. */
function duplicateRoles({ layouts }: Design): SaveRefusal | undefined {
  for (const [layout, { mainNodes }] of Object.entries(layouts)) {
    const boxes = mainNodes.filter(
      (node) => node.type === 'text' && isNodeVisible(node) && isSemanticRole(nodeRoleOf(node)),
    );
    const roles = boxes.map(nodeRoleOf);
    const repeated = boxes.filter((_, index) => roles.indexOf(roles[index] ?? 'plain-text') < index);
    const [second] = repeated;

    if (second) {
      const names = [...new Set(repeated.map(nodeRoleOf))].join(', ');
      return {
        reason: `Layout "${layout}" has duplicate roles: ${names}. Each role can only appear once per layout.`,
        culprit: { layout, nodeId: second.id },
      };
    }
  }
  return undefined;
}

/** Why the design may not be saved; nothing when it may. */
export function saveRefusalOf(design: Design): SaveRefusal | undefined {
  return missingCopyright(design) ?? duplicateRoles(design);
}

/** Whether a song or a Bible passage would show nothing but the scenery on the screens. */
export function lacksMainText({ category, layouts }: Design): boolean {
  const layout = primaryLayoutFor(category);
  const carriesText = category === 'song' || category === 'scripture';

  return carriesText && !layoutHasRequiredRole(layout, layouts[layout]?.mainNodes ?? []);
}
