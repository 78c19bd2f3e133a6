/*
 * Three settings pages for the editor: snapping, what the canvas view shows, and where the toolbar
 * sits. They read the saved preferences through useEditorPreferences and write back just the one
 * field a control stands for through changeEditorPreferences. The long verse preview is the
 * exception, as it is read from and written to the editor store directly. The rows themselves keep
 * no copy of a value, so they show what the hook or the store last delivered.
 */
import type { ToolbarPosition } from '@shared/presets/editorPreferences';
import {
  BookOpenText,
  Grid3x3,
  Magnet,
  PanelBottom,
  PanelRight,
  PanelTop,
  RotateCw,
  Scan,
  SquareDashed,
} from 'lucide-react';
import { useId } from 'react';
import { Icon } from '@/components/ui';
import { useEditorPreferences } from '@/hooks/editor/useEditorPreferences';
import { changeEditorPreferences } from '@/services/editor/editorPreferences';
import { useEditorStore } from '@/stores/editor/editorStore';
import { SettingsChoiceRow, SettingsGroup, SettingsToggleRow } from './rows';

/**
 * Typed as a full record, so a new toolbar position without a label fails to compile.
 */
export const TOOLBAR_POSITION_LABELS: Record<ToolbarPosition, string> = {
  bottom: 'Bottom',
  top: 'Top',
  right: 'Right',
};

/**
 * The array order is the order of the rows on the page. Unlike the labels above, a position left
 * out here raises no type error and simply gets no row.
 */
const TOOLBAR_POSITIONS = [
  ['bottom', PanelBottom],
  ['top', PanelTop],
  ['right', PanelRight],
] as const;

export function SnappingSettingsPage() {
  // Ties the footer text to the rotation switch through describedBy, so both places must use the
  // same id.
  const footerId = useId();
  const { snapToGrid, snapWhenRotating } = useEditorPreferences();
  // Shift does the opposite of the setting, so the hint follows the switch: with snapping on it
  // frees the rotation, with snapping off it snaps to steps such as 15°, 30° and 45°.
  const footer = snapWhenRotating
    ? 'Hold Shift while you turn to rotate freely.'
    : 'Or hold Shift while you turn to snap every 15°.';

  return (
    <SettingsGroup footer={footer} footerId={footerId}>
      <SettingsToggleRow
        icon={Magnet}
        label="Snap to grid"
        checked={snapToGrid}
        onChange={(isOn) => changeEditorPreferences({ snapToGrid: isOn })}
      />
      <SettingsToggleRow
        icon={RotateCw}
        label="Snap when rotating"
        dataTour="preseteditor.snap-when-rotating"
        describedBy={footerId}
        checked={snapWhenRotating}
        onChange={(isOn) => changeEditorPreferences({ snapWhenRotating: isOn })}
      />
    </SettingsGroup>
  );
}

export function ViewSettingsPage() {
  const { showGrid, showSafeArea, showOverflow } = useEditorPreferences();
  const previewLongVerse = useEditorStore((state) => state.previewLongVerse);
  // The selector returns a boolean, so this page renders again only when the answer flips, not on
  // each change of category. Song designs get no verse row.
  const showsVerses = useEditorStore(({ category }) => category !== 'song');

  return (
    <SettingsGroup>
      <SettingsToggleRow
        icon={Grid3x3}
        label="Show grid"
        checked={showGrid}
        onChange={(isOn) => changeEditorPreferences({ showGrid: isOn })}
      />
      <SettingsToggleRow
        icon={Scan}
        label="Safe area"
        checked={showSafeArea}
        onChange={(isOn) => changeEditorPreferences({ showSafeArea: isOn })}
      />
      <SettingsToggleRow
        icon={SquareDashed}
        label="Show overflow"
        tooltip="Show faded preview of content extending beyond canvas"
        checked={showOverflow}
        onChange={(isOn) => changeEditorPreferences({ showOverflow: isOn })}
      />
      {showsVerses && (
        <SettingsToggleRow
          icon={BookOpenText}
          label="Preview a long verse"
          tooltip="See how a long verse shrinks to fit on the screen"
          dataTour="preseteditor.preview-long-verse"
          checked={previewLongVerse}
          onChange={(isOn) => useEditorStore.setState({ previewLongVerse: isOn })}
        />
      )}
    </SettingsGroup>
  );
}

export function ToolbarPositionPage() {
  const { toolbarPosition } = useEditorPreferences();

  return (
    <SettingsGroup>
      {TOOLBAR_POSITIONS.map(([position, glyph]) => (
        <SettingsChoiceRow
          key={position}
          leading={
            <Icon
              icon={glyph}
              size="sm"
              className={position === toolbarPosition ? 'text-accent-text' : 'text-secondary'}
            />
          }
          label={TOOLBAR_POSITION_LABELS[position]}
          checked={position === toolbarPosition}
          onSelect={() => changeEditorPreferences({ toolbarPosition: position })}
        />
      ))}
    </SettingsGroup>
  );
}
