/** The projector, the live stream and the stage monitor, in the order every per-role map is walked. */
export const OUTPUT_ROLES = ['MAIN', 'STREAM', 'CONFIDENCE'] as const;

export type OutputRole = (typeof OUTPUT_ROLES)[number];

export type RoleMap<Value> = Record<OutputRole, Value>;

export function emptyRoleMap<Value>(): RoleMap<Value | null> {
  return { MAIN: null, STREAM: null, CONFIDENCE: null };
}
