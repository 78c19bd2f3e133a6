/*
 * Toolbar button that shows the role of a text and opens a list box to change it. The trigger
 * borrows its tile and mark from RoleList, and the list reports the chosen role back.
 */
import { isRoleHiddenOnLiveStream, roleInfoOf } from '@shared/presets/roles/roleRegistry';
import { roleAllowsAutoHeight, type TextRole } from '@shared/presets/roles/textRole';
import type { EditorPresetType } from '@/utils/editor/document/presetType';
import { Flyout } from '../controls/Flyout';
import { Chevron } from '../controls/SelectTrigger';
import { ToolbarIconButton } from '../controls/ToolbarIconButton';
import { HiddenOnStreamMark, RoleList, RoleTile } from './RoleList';

/**
 * Builds the button's label from up to three parts. A hidden role without auto height reads
 * "Content Role: Verse (Hidden on Live Stream). Long text shrinks to fit this box." if its label
 * is Verse.
 */
function describeRole(role: TextRole): string {
  const hidden = isRoleHiddenOnLiveStream(role) ? ' (Hidden on Live Stream)' : '';
  const fitted = roleAllowsAutoHeight({ role }) ? '' : '. Long text shrinks to fit this box.';
  return `Content Role: ${roleInfoOf(role).label}${hidden}${fitted}`;
}

interface RolePickerProps {
  value: TextRole;
  presetType: EditorPresetType;
  onChange(role: TextRole): void;
}

export function RolePicker({ value, presetType, onChange }: RolePickerProps) {
  const role = roleInfoOf(value);

  return (
    <Flyout
      role="listbox"
      ariaLabel="Content role"
      width={300}
      maxHeight={380}
      trigger={(trigger) => (
        <ToolbarIconButton
          {...trigger}
          icon={<RoleTile role={role} className="size-6" />}
          ariaLabel={describeRole(value)}
          className="gap-1 px-1"
        >
          <HiddenOnStreamMark role={role} />
          <Chevron />
        </ToolbarIconButton>
      )}
    >
      {(close) => (
        <RoleList
          presetType={presetType}
          selectedRole={value}
          onSelect={(chosen) => {
            // Picking the current role again is reported too, and the flyout closes either way.
            onChange(chosen);
            close();
          }}
        />
      )}
    </Flyout>
  );
}
