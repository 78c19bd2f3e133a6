/** The projector, the live stream and the stage monitor, in the order every per-role map is walked. */
export const OUTPUT_ROLES = ['MAIN', 'STREAM', 'CONFIDENCE'] as const;

export type OutputRole = (typeof OUTPUT_ROLES)[number];

export type RoleMap<Value> = Record<OutputRole, Value>;

const ROLE_BY_NAME = new Map<string, OutputRole>([
  ['MAIN', 'MAIN'],
  ['PROJECTOR', 'MAIN'],
  ['STREAM', 'STREAM'],
  ['LOWER_THIRDS', 'STREAM'],
  ['LOWER-THIRDS', 'STREAM'],
  ['LOWERTHIRDS', 'STREAM'],
  ['CONFIDENCE', 'CONFIDENCE'],
  ['STAGE', 'CONFIDENCE'],
]);

/** The role that a name from outside stands for, in any case and under its older aliases. */
export function normalizeOutputRole(name: string): OutputRole | null {
  return ROLE_BY_NAME.get(name.toUpperCase()) ?? null;
}

export function emptyRoleMap<Value>(): RoleMap<Value | null> {
  return { MAIN: null, STREAM: null, CONFIDENCE: null };
}
