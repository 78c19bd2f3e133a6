/*
 * Collects broken references and missing fields as texts, without stopping at the first; an empty
 * list means that nothing was found. References come first, from the order and then from the
 * groups, followed by the fields of slides and groups.
 */
import type { TimelineV3 } from './timeline';

/** Everything that keeps a timeline from being saved. The texts carry ids only, never slide text. */
export function timelineErrors({ timelineOrder, slides, groups }: TimelineV3): string[] {
  const errors = timelineOrder
    .filter((id) => !slides.has(id) && !groups.has(id))
    .map((id) => `Timeline references missing item: ${id}`);

  for (const [groupId, { childIds }] of groups) {
    for (const childId of childIds) {
      const child = slides.get(childId);
      if (!child) {
        errors.push(`Group ${groupId} references missing child: ${childId}`);
      } else if (child.parentId !== groupId) {
        // A child listed in two groups is reported for at least one, since it has a single
        // parentId.
        errors.push(`Child ${childId} has parentId mismatch (expected ${groupId}, got ${child.parentId})`);
      }
    }
  }

  return [...errors, ...missingFields('Slide', slides), ...missingFields('Group', groups)];
}

function missingFields(noun: string, records: TimelineV3['slides' | 'groups']): string[] {
  return [...records].flatMap(([id, record]) =>
    (['kind', 'presetId'] as const)
      .filter((field) => !record[field])
      .map((field) => `${noun} ${id} missing required field: ${field}`),
  );
}
