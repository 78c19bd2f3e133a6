/*
 * Edits the corner rounding of one node, through a flyout whose button reads out the radius or
 * "Mixed". On every render the button derives four whole-pixel radii from the node and its pixel
 * size, and hands them to the panel with a limit of half the shorter side. The panel holds no
 * radii of its own: a change goes out through onChange and comes back as a changed node. It writes
 * either one radius for the whole node or a list of four.
 */
import type { CornerRadii } from '@shared/presets/node';
import { clampedCornerRadius, cornerRadiiOf, fullRoundCornerRadius } from '@shared/presets/style/shapes';
import { SquareRoundCorner } from 'lucide-react';
import { useState } from 'react';
import { Icon, ToggleSwitch } from '@/components/ui';
import { useEditorStore } from '@/stores/editor/editorStore';
import { nodePixelSize } from '@/utils/editor/document/nodeLabels';
import { FlyoutButton } from '../controls/FlyoutButton';
import type { NodeControlProps } from '../controls/nodeControl';
import { PixelInput } from '../controls/PixelInput';
import { SliderControl } from '../controls/SliderControl';
import { FieldRow, Section } from '../controls/sections';

/** In the order of the grid, each with its place in the stored list. */
const CORNERS = [
  { index: 0, name: 'Top left', turn: '-rotate-90' },
  { index: 1, name: 'Top right', turn: '' },
  { index: 3, name: 'Bottom left', turn: 'rotate-180' },
  { index: 2, name: 'Bottom right', turn: 'rotate-90' },
] as const;

interface PanelProps extends Pick<NodeControlProps, 'onChange'> {
  radii: CornerRadii;
  isMixed: boolean;
  max: number;
}

function RoundedCornersPanel({ radii, isMixed, max, onChange }: PanelProps) {
  // Starts from the node's state, then remembers the switch, since four equal radii alone could
  // not keep the four fields open.
  const [wantsEachCorner, setWantsEachCorner] = useState(isMixed);
  // Unequal radii force the four fields, whatever the switch last said.
  const isPerCorner = wantsEachCorner || isMixed;

  function setAll(radius: number) {
    // At the limit the node gets the full-round constant instead of a pixel count. For a 100 by 40
    // node the limit is 20, so 20 stores the constant and 19 stores 19. Without the test for max >
    // 0, a node with no size would count 0 as fully round.
    const isFullyRound = max > 0 && radius >= max;
    // The list is cleared in the same change, because the button above prefers cornerRadii to
    // cornerRadius whenever it is set.
    onChange({
      cornerRadius: isFullyRound ? fullRoundCornerRadius : Math.round(radius),
      cornerRadii: undefined,
    });
  }

  function setCorner(index: number, radius: number) {
    // A copy, so that the array passed in as a prop stays as it was.
    const cornerRadii: CornerRadii = [...radii];
    cornerRadii[index] = Math.round(radius);
    // The single radius follows the top left corner, index 0, which is also the value the slider
    // shows.
    onChange({ cornerRadius: cornerRadii[0], cornerRadii });
  }

  function setSameForAll(isSame: boolean) {
    setWantsEachCorner(!isSame);
    // Turning the switch on overwrites the other corners with the top left one, which also ends
    // the mixed state. Turning it off changes only the panel, not the node.
    if (isSame) setAll(radii[0]);
  }

  return (
    <Section title="Rounded corners">
      {isPerCorner ? (
        <div className="grid grid-cols-2 gap-2">
          {CORNERS.map(({ index, name, turn }) => (
            <PixelInput
              key={name}
              label={<Icon icon={SquareRoundCorner} size={13} className={turn} />}
              ariaLabel={name}
              min={0}
              max={max}
              value={radii[index]}
              onChange={(radius) => setCorner(index, radius)}
            />
          ))}
        </div>
      ) : (
        <SliderControl
          label="Rounded corners"
          showLabel={false}
          showTooltip={false}
          unit="px"
          max={max}
          value={radii[0]}
          onChange={setAll}
        />
      )}
      <FieldRow label="Same for all corners">
        <ToggleSwitch
          label="Same for all corners"
          dataTour="preseteditor.corner-rounding-each"
          checked={!isPerCorner}
          onChange={setSameForAll}
        />
      </FieldRow>
      {isPerCorner && (
        <p className="text-caption text-tertiary">Turn on to use the top left value for every corner.</p>
      )}
    </Section>
  );
}

export function RoundedCornersButton({ node, onChange }: NodeControlProps) {
  const { width, height } = nodePixelSize(
    node,
    useEditorStore((state) => state.canvasSize),
  );
  const radius = clampedCornerRadius(node.cornerRadius, width, height);
  // A node without a list is treated as four equal corners, so the rest of the code handles one
  // shape of data.
  const [a, b, c, d] = cornerRadiiOf(node.cornerRadii ?? [radius, radius, radius, radius], width, height);
  const radii: CornerRadii = [Math.round(a), Math.round(b), Math.round(c), Math.round(d)];
  // Compared after rounding: 4.2 and 4.4 both become 4 and do not count as mixed.
  const isMixed = new Set(radii).size > 1;

  return (
    <FlyoutButton
      icon={SquareRoundCorner}
      ariaLabel="Rounded corners"
      readout={isMixed ? 'Mixed' : String(radii[0])}
      tooltip={`Rounded corners: ${isMixed ? 'Mixed' : `${radii[0]}px`}`}
      dataTour="preseteditor.corner-rounding"
      width={224}
    >
      <RoundedCornersPanel {...{ radii, isMixed, onChange }} max={Math.round(Math.min(width, height) / 2)} />
    </FlyoutButton>
  );
}
