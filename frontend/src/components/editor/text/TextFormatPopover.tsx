/*
 * Shows a flyout that edits the alignment, case and spacing of one text node. It keeps no state of
 * its own: each control reads its value from the node, falls back to a default where the field is
 * unset, and hands onChange a patch with just the field it edits. Reset goes through the same
 * onChange with all the defaults at once. The controls therefore move only when the parent passes
 * down an updated node.
 */
import {
  DEFAULT_LINE_HEIGHT,
  type PresetNode,
  type TextAlign,
  type VerticalAlign,
} from '@shared/presets/node';
import {
  AlignCenter,
  AlignLeft,
  AlignRight,
  ArrowDownToLine,
  ArrowUpToLine,
  FoldVertical,
  LetterText,
  X,
} from 'lucide-react';
import { Button, IconButton, SegmentedControl, type SegmentedOption } from '@/components/ui';
import { FlyoutButton } from '../controls/FlyoutButton';
import type { NodeControlProps } from '../controls/nodeControl';
import { PercentSlider, SliderControl } from '../controls/SliderControl';
import { FieldRow, Section, SectionStack } from '../controls/sections';

/**
 * Serves both as the Reset patch and as the fallback for an unset alignment. The undefined
 * textTransform has to stay listed: it is what takes the case back to "As typed", since a patch
 * without that key would say nothing about the case. Using satisfies checks the fields against
 * PresetNode yet keeps them non-optional, so DEFAULT_FORMAT.align can stand as a definite value.
 */
const DEFAULT_FORMAT = {
  align: 'center',
  verticalAlign: 'middle',
  letterSpacing: 0,
  lineHeight: DEFAULT_LINE_HEIGHT,
  textTransform: undefined,
} satisfies Partial<PresetNode>;

const HORIZONTAL: SegmentedOption<TextAlign>[] = [
  { value: 'left', label: 'Left', icon: AlignLeft },
  { value: 'center', label: 'Center', icon: AlignCenter },
  { value: 'right', label: 'Right', icon: AlignRight },
];

const VERTICAL: SegmentedOption<VerticalAlign>[] = [
  { value: 'top', label: 'Top', icon: ArrowUpToLine },
  { value: 'middle', label: 'Middle', icon: FoldVertical },
  { value: 'bottom', label: 'Bottom', icon: ArrowDownToLine },
];

/**
 * The value 'normal' exists only inside this control. The node stores undefined for it, and
 * anything other than 'uppercase' is shown as normal.
 */
const CASES = [
  { value: 'normal', label: 'As typed' },
  { value: 'uppercase', label: 'UPPERCASE' },
];

export function TextFormatPopover({ node, onChange }: NodeControlProps) {
  // Letter spacing is shown at ten times its stored value, so the slider can work in whole
  // numbers: a stored 1.5 appears as 15, and dragging to 20 stores 2. The range of -50 to 200 thus
  // means -5 to 20 on the node. Line height is handed over as stored, while its limits are given
  // in percent.
  return (
    <FlyoutButton
      icon={LetterText}
      ariaLabel="Text formatting"
      tooltip="Text formatting (alignment & spacing)"
      width={256}
    >
      {(close) => (
        <SectionStack>
          <div className="flex h-11 items-center gap-1">
            <h2 className="flex-1 font-semibold">Text Format</h2>
            <Button
              variant="text"
              size="sm"
              title="Reset to defaults"
              onClick={() => onChange(DEFAULT_FORMAT)}
            >
              Reset
            </Button>
            <IconButton icon={X} size="sm" label="Close" onClick={close} className="-mr-1.5" />
          </div>

          <Section title="Alignment">
            <FieldRow label="Horizontal">
              <SegmentedControl
                iconsOnly
                fullWidth
                className="w-36"
                ariaLabel="Horizontal alignment"
                options={HORIZONTAL}
                value={node.align ?? DEFAULT_FORMAT.align}
                onChange={(align) => onChange({ align })}
              />
            </FieldRow>
            <FieldRow label="Vertical">
              <SegmentedControl
                iconsOnly
                fullWidth
                className="w-36"
                ariaLabel="Vertical alignment"
                options={VERTICAL}
                value={node.verticalAlign ?? DEFAULT_FORMAT.verticalAlign}
                onChange={(verticalAlign) => onChange({ verticalAlign })}
              />
            </FieldRow>
          </Section>

          <Section title="Case" dataTour="preseteditor.text-case">
            <SegmentedControl
              fullWidth
              ariaLabel="Case"
              options={CASES}
              value={node.textTransform === 'uppercase' ? 'uppercase' : 'normal'}
              onChange={(choice) => onChange({ textTransform: choice === 'uppercase' ? choice : undefined })}
            />
          </Section>

          <Section title="Spacing">
            <SliderControl
              label="Letter"
              min={-50}
              max={200}
              step={5}
              value={Math.round((node.letterSpacing ?? 0) * 10)}
              onChange={(tenths) => onChange({ letterSpacing: tenths / 10 })}
            />
            <PercentSlider
              label="Line"
              min={50}
              max={250}
              step={10}
              value={node.lineHeight ?? DEFAULT_LINE_HEIGHT}
              onChange={(lineHeight) => onChange({ lineHeight })}
            />
          </Section>
        </SectionStack>
      )}
    </FlyoutButton>
  );
}
