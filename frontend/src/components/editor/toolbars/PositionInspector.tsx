/*
 * Edits the place, size and rotation of a node in pixels and degrees, while the node itself stores
 * fractions of the canvas. The node is turned into a pixel box for display, and what is typed is
 * converted back before it goes to onChange. A new position follows from the typed number alone,
 * but size and rotation start from a snapshot of the node taken when a field gains focus. The
 * switch for keeping proportions lives in the editor store, so it carries over from node to node.
 */
import { denormalizeNode, toFractionX, toFractionY } from '@shared/presets/canvas';
import { Link2, Move, Unlink2, X } from 'lucide-react';
import { useRef } from 'react';
import { Button, IconButton } from '@/components/ui';
import { useEditorStore } from '@/stores/editor/editorStore';
import { keepsProportions, resizedTo, turnedTo } from '@/utils/editor/boxFields';
import { frameOf } from '@/utils/editor/geometry/frame';
import { FlyoutButton } from '../controls/FlyoutButton';
import type { NodeControlProps } from '../controls/nodeControl';
import { PixelInput } from '../controls/PixelInput';
import { FieldRow, SectionStack } from '../controls/sections';
import { useIsToolbarVertical } from '../controls/toolbarDock';

const MIN_SIDE_PX = 10;

function PositionSizeFields({ node, onChange }: NodeControlProps) {
  const canvas = useEditorStore((state) => state.canvasSize);
  const aspectLocked = useEditorStore((state) => state.aspectLocked);
  // Such nodes are locked whatever the switch says, and their button is disabled, so the shared
  // setting keeps its value for nodes that can choose.
  const isAlwaysLocked = keepsProportions(node);
  const isLocked = isAlwaysLocked || aspectLocked;
  const box = denormalizeNode(node, canvas);

  // Every keystroke resizes, so proportions taken from the node itself would be rounded away on the way to 600.
  const beforeTyping = useRef(node);
  // Returns the change handler for one side. With proportions kept, a box of 400 by 100 is
  // measured from those numbers at each keystroke, so a width of 600 ends at a height of 150.
  const resize = (side: 'width' | 'height') => (pixels: number) =>
    onChange(resizedTo(beforeTyping.current, side, pixels, isLocked, canvas));

  // The position may go well beyond the canvas: at a width of 1920, X runs from -1920 to 3840.
  // Sides start at MIN_SIDE_PX and may reach twice the canvas. The angle is rounded to whole
  // degrees for display, and typing 45 by way of 4 turns the box as it was at focus, not one
  // already turned by 4.
  return (
    <div
      className="flex flex-col gap-1.5"
      onFocusCapture={() => {
        // Listening in the capture phase on the wrapper catches focus on any field inside. Moving
        // from width to height takes a new snapshot that includes the edit just made, while typing
        // within one field leaves the snapshot alone.
        beforeTyping.current = node;
      }}
    >
      <FieldRow label="Canvas">
        <span className="text-caption text-tertiary tabular-nums">
          {canvas.width} × {canvas.height}
        </span>
      </FieldRow>

      <FieldRow label="Position" />
      <div className="grid grid-cols-2 gap-2">
        <PixelInput
          label="X"
          ariaLabel="X position"
          min={-canvas.width}
          max={2 * canvas.width}
          value={box.x}
          onChange={(x) => onChange({ x: toFractionX(x, canvas) })}
        />
        <PixelInput
          label="Y"
          ariaLabel="Y position"
          min={-canvas.height}
          max={2 * canvas.height}
          value={box.y}
          onChange={(y) => onChange({ y: toFractionY(y, canvas) })}
        />
      </div>

      <FieldRow label="Size">
        <span
          data-tooltip={
            isAlwaysLocked
              ? 'Photos and videos always keep their proportions'
              : `Keep proportions: ${aspectLocked ? 'on' : 'off'}`
          }
        >
          <Button
            variant="ghost"
            size="sm"
            icon={isLocked ? Link2 : Unlink2}
            aria-label="Keep width and height proportions locked together"
            aria-pressed={isLocked}
            disabled={isAlwaysLocked}
            onClick={() => useEditorStore.setState({ aspectLocked: !aspectLocked })}
            className="h-6 px-1.5 text-caption text-secondary aria-pressed:bg-accent-soft aria-pressed:text-accent-text"
          >
            Keep proportions
          </Button>
        </span>
      </FieldRow>
      <div className="grid grid-cols-2 gap-2">
        <PixelInput
          label="W"
          ariaLabel="Width"
          min={MIN_SIDE_PX}
          max={2 * canvas.width}
          value={box.width}
          onChange={resize('width')}
        />
        <PixelInput
          label="H"
          ariaLabel="Height"
          min={MIN_SIDE_PX}
          max={2 * canvas.height}
          value={box.height}
          onChange={resize('height')}
        />
      </div>

      <FieldRow label="Rotation" />
      <div className="grid grid-cols-2 gap-2">
        <PixelInput
          label="R"
          ariaLabel="Rotation"
          unit="°"
          value={Math.round(frameOf(node, canvas).rotation)}
          onChange={(degrees) => onChange(turnedTo(beforeTyping.current, degrees, canvas))}
        />
      </div>
    </div>
  );
}

export function PositionInspector(fields: NodeControlProps) {
  // A vertical toolbar is docked at the side itself, so the flyout is sent to the window edge only
  // when the toolbar is horizontal.
  const isToolbarAtEdge = useIsToolbarVertical();

  return (
    <FlyoutButton
      icon={Move}
      ariaLabel="Position"
      label="Position"
      dataTour="preseteditor.position"
      width={256}
      atWindowEdge={!isToolbarAtEdge}
    >
      {(close) => (
        <SectionStack>
          <div className="flex h-11 items-center justify-between">
            <h2 className="font-semibold">Position</h2>
            <IconButton
              icon={X}
              size="sm"
              label="Hide position inspector"
              onClick={close}
              className="-mr-1.5"
            />
          </div>
          <PositionSizeFields {...fields} />
        </SectionStack>
      )}
    </FlyoutButton>
  );
}
