/*
 * Switches the border of a node on and off and edits its colour and thickness. A border counts as
 * on only when the node has both a stroke and a width other than 0. Switching off writes a width
 * of 0 and leaves the stroke alone, so the colour comes back from the node itself, while the
 * thickness comes back from local state.
 */
import { contrastColorFor, gradientDisplayColor, isGradientFill } from '@shared/presets/style/fill';
import { clamp } from '@shared/utils/clamp';
import { useState } from 'react';
import { cn } from '@/components/ui';
import { useEditorStore } from '@/stores/editor/editorStore';
import { nodePixelSize } from '@/utils/editor/document/nodeLabels';
import { ColorRow } from '../color/ColorPicker';
import { FlyoutButton } from '../controls/FlyoutButton';
import type { NodeControlProps } from '../controls/nodeControl';
import { SliderControl } from '../controls/SliderControl';
import { SwitchedSection } from '../controls/sections';

const DEFAULT_THICKNESS = 4;
const MAX_THICKNESS = 40;

/**
 * Proposes a colour for a node that has no stroke yet. A gradient lends its display colour, or
 * black if it yields none; a plain fill gets a contrasting colour, and a missing fill is treated
 * as white.
 */
function defaultBorderColor(fill = '#FFFFFF'): string {
  return isGradientFill(fill) ? (gradientDisplayColor(fill) ?? '#000000') : contrastColorFor(fill);
}

function BorderSection({ node, onChange, isOn }: NodeControlProps & { isOn: boolean }) {
  const { width, height } = nodePixelSize(
    node,
    useEditorStore((state) => state.canvasSize),
  );
  // A border may take up at most half the shorter side. A box of 50 by 30 allows 15, one of 200 by
  // 100 would allow 50 but is held to 40, and a side of 1 pixel gives 0, which is raised to 1 so
  // that the maximum stays at or above the slider's minimum.
  const max = clamp(Math.floor(Math.min(width, height) / 2), 1, MAX_THICKNESS);
  // Lasts only while this section is mounted. After a fresh mount, a border that is off starts
  // again from the default.
  const [rememberedThickness, setRememberedThickness] = useState(DEFAULT_THICKNESS);
  // Uses || because a width of 0 means off and must fall through to the remembered thickness,
  // which ?? would not do.
  const thickness = clamp(node.strokeWidth || rememberedThickness, 1, max);
  const stroke = node.stroke || defaultBorderColor(node.fill);

  function toggle(turnOn: boolean) {
    // The node loses its thickness once 0 is written, so it is kept here first: 12 is remembered,
    // the width goes to 0, and switching on sends 12 again.
    setRememberedThickness(thickness);
    onChange(turnOn ? { stroke, strokeWidth: thickness } : { strokeWidth: 0 });
  }

  return (
    <SwitchedSection title="Border" isOn={isOn} onToggle={toggle}>
      <ColorRow name="Border" value={stroke} onChange={(color) => onChange({ stroke: color })} />
      <SliderControl
        label="Thickness"
        unit="px"
        min={1}
        max={max}
        value={thickness}
        onChange={(strokeWidth) => onChange({ strokeWidth })}
      />
    </SwitchedSection>
  );
}

export function BorderButton({ node, onChange }: NodeControlProps) {
  const isOn = Boolean(node.stroke && node.strokeWidth);

  return (
    <FlyoutButton
      icon={
        <span
          style={{ borderColor: isOn ? node.stroke : 'currentColor' }}
          className={cn(
            'size-3.5 rounded-[3px] border-[1.5px]',
            isOn && 'ring-1 ring-strong inset-ring inset-ring-strong',
          )}
        />
      }
      ariaLabel="Border"
      label="Border"
      keepsLabel
      dataTour="preseteditor.shape-border"
      width={240}
    >
      <BorderSection {...{ node, onChange, isOn }} />
    </FlyoutButton>
  );
}
