import { denormalizeNode } from '@shared/presets/canvas';
import { DEFAULT_FONT_FAMILY, type PresetNode } from '@shared/presets/node';
import { effectiveRoleOf, nodeRoleOf, roleFieldsOf } from '@shared/presets/roles/textRole';
import { Bold, Italic } from 'lucide-react';
import { Fragment, useState } from 'react';
import { useFontLoadTick } from '@/hooks/drawing/useFontLoadTick';
import { selectPresetType } from '@/stores/editor/editorSelectors';
import { useEditorStore } from '@/stores/editor/editorStore';
import { fitTextToBox } from '@/utils/drawing/text/fitTextToBox';
import { editorTextOf } from '@/utils/drawing/text/sampleText';
import { DEFAULT_FONT_SIZE } from '@/utils/drawing/text/textStyle';
import { ColorPickerButton } from '../color/ColorPicker';
import { Swatch } from '../color/Swatch';
import { FlyoutButton } from '../controls/FlyoutButton';
import { FontSizeStepper } from '../controls/FontSizeStepper';
import type { NodeControlProps } from '../controls/nodeControl';
import { ToolbarSeparator } from '../controls/ToolbarFrame';
import { ToolbarIconButton } from '../controls/ToolbarIconButton';
import { useIsToolbarVertical } from '../controls/toolbarDock';
import { EffectsFlyout } from '../text/EffectsFlyout';
import { FontPicker } from '../text/FontPicker';
import { RolePicker } from '../text/RolePicker';
import { TextFormatPopover } from '../text/TextFormatPopover';
import { ArrangeControls } from './ArrangeControls';
import { HardToReadPopover } from './HardToReadPopover';
import { PositionInspector } from './PositionInspector';

/** The size at which the canvas draws a text that had to shrink to fit its box. */
function useShrunkSize(node: PresetNode): number | undefined {
  const canvasSize = useEditorStore((state) => state.canvasSize);
  const previewLongVerse = useEditorStore((state) => state.previewLongVerse);
  // Compared inside the selector, so this yields a plain boolean and moving the edit between two
  // other nodes causes no render here.
  const isBeingTyped = useEditorStore((state) => state.editingNodeId === node.id);
  useFontLoadTick();
  // No shrunk size is reported while this text is being edited. The return has to stay below the
  // hooks, which React needs to run in the same order on every render.
  if (isBeingTyped) return undefined;

  const role = effectiveRoleOf(node);
  // The words to measure depend on the preview setting, so the same node can shrink with a long
  // verse and fit with a short one.
  const text = editorTextOf(node, previewLongVerse);
  // The node is converted for the current canvas size first; text and role come last in the object
  // so that they replace the node's own values.
  const { fontSize } = fitTextToBox({ ...denormalizeNode(node, canvasSize), text, role });

  // Both sides are rounded before comparing, so a difference nobody would see in whole pixels is
  // not reported. With a stored size of 32, a fit of 27.4 gives 27, while 31.6 rounds to 32 and
  // gives undefined. A missing or zero fitted size gives undefined too.
  return fontSize && Math.round(fontSize) < Math.round(node.fontSize ?? DEFAULT_FONT_SIZE)
    ? Math.round(fontSize)
    : undefined;
}

function FontSizeControl({ node, onChange }: NodeControlProps) {
  const size = node.fontSize ?? DEFAULT_FONT_SIZE;
  // Built before the layout is chosen, so useShrunkSize runs on every render in both layouts and
  // the same stepper serves either one.
  const stepper = (
    <FontSizeStepper
      value={size}
      shrunkTo={useShrunkSize(node)}
      onChange={(fontSize) => onChange({ fontSize })}
    />
  );

  // In a vertical toolbar the stepper moves into a flyout, and the size itself acts as the icon.
  // The number is drawn by CSS from data-size, so it is not text content of the button.
  return useIsToolbarVertical() ? (
    <FlyoutButton
      icon={<span data-size={Math.round(size)} className="tabular-nums after:content-[attr(data-size)]" />}
      ariaLabel="Font size"
      tooltip={`Size: ${Math.round(size)}px`}
      width={180}
    >
      {stepper}
    </FlyoutButton>
  ) : (
    stepper
  );
}

export function TextToolbar(control: NodeControlProps) {
  const { node, onChange } = control;
  const presetType = useEditorStore(selectPresetType);
  const isVertical = useIsToolbarVertical();
  // Kept here, outside the keyed fragment below, so the advanced part of the effects stays open
  // when another text is selected and the fields are built anew.
  const [advancedOpen, setAdvancedOpen] = useState(false);

  // White stands in for a missing fill in both the swatch and the picker; it is stored only if it
  // is picked.
  const { fill = '#FFFFFF' } = node;
  // Only the exact value 'bold' counts as on. Any other weight shows as off, and the first click
  // turns it into 'bold'.
  const isBold = node.fontWeight === 'bold';
  const isItalic = node.fontStyle === 'italic';

  // The key keeps what was half typed for one text from being committed to the next.
  return (
    <Fragment key={node.id}>
      <RolePicker
        value={nodeRoleOf(node)}
        presetType={presetType}
        onChange={(role) => onChange(roleFieldsOf(role))}
      />
      <ToolbarSeparator />
      <FontPicker
        value={node.fontFamily ?? DEFAULT_FONT_FAMILY}
        onChange={(fontFamily) => onChange({ fontFamily })}
      />
      <FontSizeControl {...control} />
      <ToolbarSeparator />
      <ToolbarIconButton
        icon={Bold}
        ariaLabel={isVertical ? 'Toggle bold' : 'Bold'}
        tooltip="Bold"
        isActive={isBold}
        onClick={() => onChange({ fontWeight: isBold ? 'normal' : 'bold' })}
      />
      <ToolbarIconButton
        icon={Italic}
        ariaLabel={isVertical ? 'Toggle italic' : 'Italic'}
        tooltip="Italic"
        isActive={isItalic}
        onClick={() => onChange({ fontStyle: isItalic ? 'normal' : 'italic' })}
      />
      <ColorPickerButton
        mode="text"
        value={fill}
        onChange={(color) => onChange({ fill: color })}
        trigger={(trigger) => (
          <ToolbarIconButton
            {...trigger}
            icon={<Swatch fill={fill} />}
            ariaLabel={isVertical ? 'Text color' : 'Pick color'}
            tooltip={`Color: ${fill}`}
            className="px-0"
          />
        )}
      />
      <ToolbarSeparator />
      <TextFormatPopover {...control} />
      <EffectsFlyout {...control} advancedOpen={advancedOpen} onAdvancedOpenChange={setAdvancedOpen} />
      <HardToReadPopover {...control} />
      <ArrangeControls canDelete={nodeRoleOf(node) !== 'verse-copyright'}>
        <PositionInspector {...control} />
      </ArrangeControls>
    </Fragment>
  );
}
