/*
 * Lists the content roles a text can have, grouped under headings, with the less fitting groups
 * folded away behind a button. groupRolesForPresetType decides which groups are primary for the
 * preset type. The same rows serve as list box options when a selected role is given and as plain
 * buttons when not. The tile and the hidden mark are exported so that a trigger can show a role
 * the same way.
 */
import { ROLE_GROUPS, type RoleIcon, type RoleInfo } from '@shared/presets/roles/roleRegistry';
import type { TextRole } from '@shared/presets/roles/textRole';
import {
  AlignLeft,
  Bookmark,
  BookOpen,
  ChevronDown,
  ChevronUp,
  Copyright,
  EyeOff,
  Hash,
  Heading,
  Languages,
  type LucideIcon,
  Music,
  Quote,
  StickyNote,
  Tag,
  Type,
} from 'lucide-react';
import { useState } from 'react';
import { cn, Icon, MenuHeader, MenuItem } from '@/components/ui';
import type { EditorPresetType } from '@/utils/editor/document/presetType';
import { type GroupedRoles, groupRolesForPresetType } from '@/utils/editor/roleGroups';

/**
 * Maps the icon names used by the role registry to components; a name without an entry fails to
 * compile.
 */
const ROLE_ICONS: Record<RoleIcon, LucideIcon> = {
  AlignLeft,
  Bookmark,
  BookOpen,
  Copyright,
  Hash,
  Heading,
  Languages,
  Music,
  Quote,
  StickyNote,
  Tag,
  Type,
};

export function RoleTile({ role, className }: { role: RoleInfo; className?: string }) {
  return (
    <span
      className={cn(
        'grid size-7 shrink-0 place-items-center rounded-sm',
        role.bgColorClass,
        role.colorClass,
        className,
      )}
    >
      <Icon icon={ROLE_ICONS[role.icon]} size={14} />
    </span>
  );
}

/**
 * Yields false for a role that is shown on the stream, and React renders nothing for it.
 */
export function HiddenOnStreamMark({ role }: { role: RoleInfo }) {
  return (
    role.streamBehavior.hiddenByDefault && (
      <span data-tooltip="Hidden on Live Stream">
        <Icon icon={EyeOff} size={12} label="Hidden on Live Stream" />
      </span>
    )
  );
}

interface RoleListProps {
  presetType: EditorPresetType;
  /** Makes the rows the options of a list box. */
  selectedRole?: TextRole;
  onSelect(role: TextRole): void;
  moreRolesTour?: string;
}

/** The roles that suit a design, by group, with the others one click away. */
export function RoleList({ presetType, selectedRole, onSelect, moreRolesTour }: RoleListProps) {
  // Starts folded whatever role is selected, and opens only by a click.
  const [showsOther, setShowsOther] = useState(false);
  const { primary, other } = groupRolesForPresetType(presetType);
  // A selected role, not a separate flag, is what switches the rows to options.
  const rowRole = selectedRole ? 'option' : 'button';

  // Used for both the primary and the other groups. Without a selected role, checked is undefined
  // rather than false, so plain buttons carry no checked state. The stream flag is tested before
  // the mark is created, since an element would count as trailing content even if it rendered
  // nothing.
  const rowsOf = (groups: GroupedRoles) =>
    groups.map(([group, roles]) => (
      <div key={group} role="group" aria-label={group}>
        <MenuHeader>
          <span className="flex items-center gap-1.5">
            <Icon
              icon={ROLE_ICONS[ROLE_GROUPS[group].icon]}
              size={11}
              className={ROLE_GROUPS[group].colorClass}
            />
            {group}
          </span>
        </MenuHeader>
        {roles.map((role) => (
          <MenuItem
            key={role.value}
            role={rowRole}
            icon={<RoleTile role={role} />}
            subtitle={role.description}
            trailing={role.streamBehavior.hiddenByDefault && <HiddenOnStreamMark role={role} />}
            checked={selectedRole && role.value === selectedRole}
            onClick={() => onSelect(role.value)}
          >
            {role.label}
          </MenuItem>
        ))}
      </div>
    ));

  // The toggle appears only if there are other groups. It drops aria-expanded in list box mode,
  // where it takes the option role like the rows around it.
  return (
    <>
      {rowsOf(primary)}
      {other.length > 0 && (
        <MenuItem
          role={rowRole}
          aria-expanded={selectedRole ? undefined : showsOther}
          data-tour={moreRolesTour}
          trailing={<Icon icon={showsOther ? ChevronUp : ChevronDown} size={14} />}
          onClick={() => setShowsOther(!showsOther)}
          className="mt-1 text-secondary"
        >
          {showsOther ? 'Hide other roles' : 'More roles'}
        </MenuItem>
      )}
      {showsOther && rowsOf(other)}
    </>
  );
}
