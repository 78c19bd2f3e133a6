/*
 * Offers three exclusive sources for the livestream background and, below them, the controls that
 * belong to the chosen one. The page holds no state of its own: it reads the current background
 * from the hook and sends each edit to a command. Transparent needs no further controls, a solid
 * color adds a color row, and a copy of the main background adds band height, opacity and anchor.
 */
import { Copy } from 'lucide-react';
import { Icon, SegmentedControl, type SegmentedOption } from '@/components/ui';
import { useStreamBackground } from '@/hooks/editor/useEditorDesign';
import {
  setBackgroundColor,
  setBackgroundType,
  setCloneSettings,
} from '@/services/editor/commands/streamBackgroundCommands';
import { type CloneBand, defaultStreamBandColor } from '@/utils/editor/document/streamBackground';
import { ColorRow } from '../../color/ColorPicker';
import { Swatch } from '../../color/Swatch';
import { PercentSlider, SliderControl } from '../../controls/SliderControl';
import { FieldRow } from '../../controls/sections';
import { takeUndoStep } from '../../controls/sliderDrag';
import { SettingsChoiceRow, SettingsGroup } from './rows';

const ANCHORS: SegmentedOption<CloneBand['position']>[] = [
  { value: 'top', label: 'Top' },
  { value: 'bottom', label: 'Bottom' },
];

/**
 * Takes an undo step anew on each call, not once when the module loads, and sends only the fields
 * that changed.
 */
const editBand = (changes: Partial<CloneBand>) => setCloneSettings(changes, takeUndoStep());

export function LivestreamBackgroundPage() {
  const background = useStreamBackground();
  // Only the 'color' type carries a color, so the swatch of an unchosen solid color row shows the
  // default band color.
  const color = background.type === 'color' ? background.color : defaultStreamBandColor;

  const choices = [
    { type: 'transparent', label: 'Transparent', leading: <Swatch fill="transparent" /> },
    { type: 'color', label: 'Solid color', leading: <Swatch fill={color} /> },
    {
      type: 'clone-main',
      label: 'Copy main background',
      leading: <Icon icon={Copy} size={18} color="secondary" />,
    },
  ] as const;

  // The type checks also narrow the union, which is what makes cloneSettings readable in the last
  // block. Height is rounded to a whole percent before it is sent, so 42.6 becomes 43, while
  // opacity goes through as the slider gives it.
  return (
    <>
      <SettingsGroup>
        {choices.map(({ type, ...look }) => (
          <SettingsChoiceRow
            key={type}
            {...look}
            badge="Active"
            checked={type === background.type}
            onSelect={() => setBackgroundType(type)}
          />
        ))}
      </SettingsGroup>

      {background.type === 'color' && (
        <ColorRow name="Background" label="Background color" value={color} onChange={setBackgroundColor} />
      )}

      {background.type === 'clone-main' && (
        <>
          <SliderControl
            label="Band height"
            unit="%"
            min={20}
            value={background.cloneSettings.heightPercentage}
            onChange={(height) => editBand({ heightPercentage: Math.round(height) })}
          />
          <PercentSlider
            label="Opacity"
            value={background.cloneSettings.opacity}
            onChange={(opacity) => editBand({ opacity })}
          />
          <FieldRow label="Anchor:">
            <SegmentedControl
              ariaLabel="Anchor"
              options={ANCHORS}
              value={background.cloneSettings.position}
              onChange={(position) => editBand({ position })}
            />
          </FieldRow>
        </>
      )}
    </>
  );
}
