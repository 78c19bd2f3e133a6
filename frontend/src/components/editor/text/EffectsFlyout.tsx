/*
 * Toolbar flyout that edits the effects of a text node: opacity, shadow, outline and text bars.
 * Each section derives what it shows from the node and reports a partial node through onChange, so
 * nothing is stored here. Defaults and older data are resolved by the shared style helpers before
 * a control sees them.
 */
import { outlineColorOf, outlineThicknessOf, withOutlineOn } from '@shared/presets/style/outline';
import { normalizeLineBackground, type TextBars, withTextBarsOn } from '@shared/presets/style/textBars';
import { SlidersVertical } from 'lucide-react';
import { SegmentedControl, type SegmentedOption } from '@/components/ui';
import { ColorRow } from '../color/ColorPicker';
import { FlyoutButton } from '../controls/FlyoutButton';
import type { NodeControlProps } from '../controls/nodeControl';
import { PercentSlider, SliderControl } from '../controls/SliderControl';
import { FieldRow, SectionStack, SwitchedSection } from '../controls/sections';
import { type AdvancedState, ShadowSection } from './ShadowSection';

/**
 * The mode type also has 'block', which is left out here on purpose of the type's older style: it
 * can be displayed but not chosen again.
 */
const TEXT_BAR_WIDTH_OPTIONS: SegmentedOption<TextBars['mode']>[] = [
  { value: 'fit', label: 'Fit text', tooltip: 'Each bar is as wide as its line of text.' },
  { value: 'full', label: 'Full width', tooltip: 'Every bar runs the full width of the text box.' },
];

/**
 * Switching on lets withOutlineOn build the changes from the node and its fill. Switching off
 * sends textEffect alone and says nothing about color or padding. Thickness is one number on
 * screen but is written to both axes, so 4 becomes { x: 4, y: 4 }.
 */
function OutlineSection({ node, onChange }: NodeControlProps) {
  return (
    <SwitchedSection
      title="Outline"
      dataTour="preseteditor.effects-outline"
      isOn={node.textEffect === 'solid'}
      onToggle={(isOn) => onChange(isOn ? withOutlineOn(node, node.fill) : { textEffect: 'none' })}
    >
      <ColorRow
        name="Outline"
        value={outlineColorOf(node.effectColor)}
        onChange={(effectColor) => onChange({ effectColor })}
      />
      <SliderControl
        label="Thickness"
        min={1}
        max={20}
        value={outlineThicknessOf(node.effectPadding)}
        onChange={(thickness) => onChange({ effectPadding: { x: thickness, y: thickness } })}
      />
    </SwitchedSection>
  );
}

function TextBarsSection({ node, onChange }: NodeControlProps) {
  const bars = normalizeLineBackground(node.lineBackground);
  // lineBackground is sent as one whole object, so the normalized bars are spread first; sending
  // the bare change would drop the other fields.
  const edit = (changes: Partial<TextBars>) => onChange({ lineBackground: { ...bars, ...changes } });

  // With mode 'block' neither width option matches, so the control shows no choice and the note
  // explains why; picking a width writes the new mode and the note goes away. Roundness is hidden
  // at full width, yet cornerRadius stays in the object and returns with 'fit'.
  return (
    <SwitchedSection
      title="Text bars"
      dataTour="preseteditor.effects-text-background"
      isOn={bars.isEnabled}
      onToggle={(isOn) => edit(isOn ? withTextBarsOn(node.lineBackground) : { isEnabled: false })}
    >
      <FieldRow label="Bar width">
        <SegmentedControl
          ariaLabel="Bar width"
          dataTour="preseteditor.effects-text-bar-width"
          options={TEXT_BAR_WIDTH_OPTIONS}
          value={bars.mode}
          onChange={(mode) => edit({ mode })}
        />
      </FieldRow>
      {bars.mode === 'block' && (
        <p className="text-caption text-tertiary">Older style: one box. Pick a width to update it.</p>
      )}
      <ColorRow name="Text bar" value={bars.color} onChange={(color) => edit({ color })} />
      <PercentSlider label="Opacity" value={bars.opacity} onChange={(opacity) => edit({ opacity })} />
      <SliderControl
        label="Padding"
        max={40}
        unit="px"
        value={bars.height}
        onChange={(height) => edit({ height })}
      />
      {bars.mode !== 'full' && (
        <SliderControl
          label="Roundness"
          max={50}
          unit="px"
          value={bars.cornerRadius}
          onChange={(cornerRadius) => edit({ cornerRadius })}
        />
      )}
    </SwitchedSection>
  );
}

/**
 * The rest props hold the open state of the shadow's advanced part, which the caller owns and this
 * component only hands on. A node without an opacity counts as fully opaque.
 */
export function EffectsFlyout({ node, onChange, ...advanced }: NodeControlProps & AdvancedState) {
  return (
    <FlyoutButton icon={SlidersVertical} ariaLabel="Effects" label="Effects" width={320}>
      <SectionStack>
        <PercentSlider
          label="Opacity"
          value={node.opacity ?? 1}
          onChange={(opacity) => onChange({ opacity })}
        />
        <ShadowSection {...advanced} value={node.shadow} onChange={(shadow) => onChange({ shadow })} />
        <OutlineSection node={node} onChange={onChange} />
        <TextBarsSection node={node} onChange={onChange} />
      </SectionStack>
    </FlyoutButton>
  );
}
