import type { PresetCategory } from '@shared/presets/document';
import {
  pickerRoles,
  type RoleGroup,
  type RoleInfo,
  type RolePresetType,
} from '@shared/presets/roles/roleRegistry';

export type GroupedRoles = [group: RoleGroup, roles: RoleInfo[]][];

const PRESET_TYPES: Partial<Record<PresetCategory, RolePresetType>> = {
  scripture: 'verse',
  song: 'song',
  slide: 'slide',
};

const byGroup = (roles: RoleInfo[]): GroupedRoles => [...Map.groupBy(roles, (role) => role.group)];

/** The roles on offer: those that suit a design of this category, and the rest. */
export function groupRolesForCategory(category: PresetCategory): {
  primary: GroupedRoles;
  other: GroupedRoles;
} {
  const type = PRESET_TYPES[category];
  const suits = ({ indicatesPresetType }: RoleInfo) =>
    !type || !indicatesPresetType || indicatesPresetType === type;

  return {
    primary: byGroup(pickerRoles.filter(suits)),
    other: byGroup(pickerRoles.filter((role) => !suits(role))),
  };
}
