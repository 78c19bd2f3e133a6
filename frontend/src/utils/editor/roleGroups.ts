import { pickerRoles, type RoleGroup, type RoleInfo } from '@shared/presets/roles/roleRegistry';
import type { EditorPresetType } from './document/presetType';

export type GroupedRoles = [group: RoleGroup, roles: RoleInfo[]][];

const byGroup = (roles: RoleInfo[]): GroupedRoles => [...Map.groupBy(roles, (role) => role.group)];

/** The roles on offer: those that suit a design of this type, and the rest. */
export function groupRolesForPresetType(type: EditorPresetType): {
  primary: GroupedRoles;
  other: GroupedRoles;
} {
  const suits = ({ indicatesPresetType }: RoleInfo) =>
    type === 'unknown' || !indicatesPresetType || indicatesPresetType === type;

  return {
    primary: byGroup(pickerRoles.filter(suits)),
    other: byGroup(pickerRoles.filter((role) => !suits(role))),
  };
}
