/*
 * Draws a slide's nodes scaled to the container and lets its unlocked texts be edited in place.
 * Fractional nodes become pixel nodes; the text ones are measured for fit, and those not locked by
 * id or role become boxes that can be entered. A single edit state says which box is being typed
 * into, and clicks, the overlays' buttons and Tab all set it. When typing ends, the words go to
 * the caller with the box's role and id, and nothing is stored here.
 */
import { type CanvasSize, PROJECTOR_CANVAS_SIZE } from '@shared/presets/canvas';
import type { PresetNode } from '@shared/presets/node';
import { nodeRoleOf, type TextRole } from '@shared/presets/roles/textRole';
import { type KeyboardEvent, type MouseEvent, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { placeCaretNear } from '@/components/drawing/editing/caret';
import { canvasBackgroundStyle } from '@/components/editor/layer/canvasBackgroundStyle';
import { EditorContentLayer } from '@/components/editor/layer/EditorContentLayer';
import { type FitReport, isShownText, toPixelNodes, useFitReports } from '@/hooks/slides/useFitReports';
import { useElementSize } from '@/hooks/workspace/useElementSize';
import { markKeyEventHandled } from '@/utils/keyboard';
import { TextBoxOverlay } from './TextBoxOverlay';

interface SlideContentCanvasProps {
  /** The slide's merged nodes, with their boxes as fractions. */
  nodes: readonly PresetNode[];
  canvasBackground?: string;
  canvasSize?: CanvasSize;
  readOnlyNodeIds?: ReadonlySet<string>;
  readOnlyRoles?: ReadonlySet<TextRole>;
  /** Hints for empty boxes, in place of the usual ones. */
  placeholderText?: Partial<Record<TextRole, string>>;
  /** What the keyboard's way into a box is called, in place of the usual names. */
  boxLabels?: Partial<Record<TextRole, string>>;
  onFitChange?(reports: FitReport[]): void;
  /** Called once as an edit ends, which removing the canvas also does. */
  onTextEdit(edit: { role: TextRole; text: string; nodeId: string }): void;
}

/** One slide at the size of its container, to be typed straight into. Give each slide a canvas of its own. */
export function SlideContentCanvas(props: SlideContentCanvasProps) {
  const { nodes, canvasBackground, canvasSize = PROJECTOR_CANVAS_SIZE, onTextEdit, onFitChange } = props;
  const { readOnlyNodeIds, readOnlyRoles, placeholderText, boxLabels } = props;
  const { width, height } = canvasSize;
  const containerRef = useRef<HTMLDivElement>(null);
  const container = useElementSize(containerRef);
  // The click point is set when the mouse began the edit and absent when the keyboard did. On exit
  // the state is cleared just for the box that is leaving, so the old box cannot cancel an edit
  // that Tab has already moved to the next one.
  const [edit, setEdit] = useState<{ nodeId: string; click?: { x: number; y: number } } | null>(null);

  // The tighter side decides, and the slide is not enlarged past its own size. A 1600 by 900
  // canvas in an 800 by 600 container takes the smaller of 0.5 and 0.67, so it is drawn at 800 by
  // 450.
  const scale = Math.min(container.width / width, container.height / height, 1);
  // Depends on the two numbers, so a new canvasSize object with the same values does not convert
  // the nodes again.
  const pixelNodes = useMemo(() => toPixelNodes(nodes, { width, height }), [nodes, width, height]);
  const textNodes = pixelNodes.filter(isShownText);
  // Locked texts drop out here but stay in textNodes, so their fit is still reported.
  const boxes = textNodes.filter(
    (node) => !readOnlyNodeIds?.has(node.id) && !readOnlyRoles?.has(nodeRoleOf(node)),
  );
  const boxOf = (nodeId: string) => boxes.find(({ id }) => id === nodeId);

  useFitReports(textNodes, onFitChange);

  // Waits until the editable field is in the document, then sets the caret before the browser
  // paints.
  useLayoutEffect(() => {
    const field = containerRef.current?.querySelector<HTMLElement>('[contenteditable]');
    if (field && edit?.click) placeCaretNear(field, edit.click.x, edit.click.y);
  }, [edit]);

  // A click inside the box already being edited must not restart it, and locked nodes are ignored.
  function startTyping({ clientX: x, clientY: y }: MouseEvent, nodeId: string) {
    if (nodeId !== edit?.nodeId && boxOf(nodeId)) setEdit({ nodeId, click: { x, y } });
  }

  // Runs in the capture phase, ahead of key handlers inside the text field.
  function goToNextText(event: KeyboardEvent) {
    if (!edit || event.key !== 'Tab') return;

    // Top to bottom, then left to right for equal tops: boxes at (500, 0), (0, 300) and (0, 0) are
    // read third, first, second.
    const inReadingOrder = boxes.toSorted((a, b) => a.y - b.y || a.x - b.x);
    const index = inReadingOrder.findIndex(({ id }) => id === edit.nodeId);
    const next = inReadingOrder[index + (event.shiftKey ? -1 : 1)];
    // Before the first box or after the last, Tab keeps its normal effect and can leave the
    // canvas.
    if (!next) return;

    event.preventDefault();
    setEdit({ nodeId: next.id });
  }

  /** The Escape that ends the typing closes nothing else. */
  function leaveText({ key, nativeEvent }: KeyboardEvent) {
    if (!edit || key !== 'Escape') return;

    // Marks the event before focus moves to the box's button. The id is escaped because it goes
    // into a selector.
    markKeyEventHandled(nativeEvent);
    containerRef.current?.querySelector<HTMLElement>(`[data-way-in="${CSS.escape(edit.nodeId)}"]`)?.focus();
  }

  // Looks the box up again at the end, so text is passed on just for a box that is still present
  // and unlocked.
  function endTyping(nodeId: string, text: string) {
    const box = boxOf(nodeId);
    if (box) onTextEdit({ role: nodeRoleOf(box), text, nodeId });
  }

  return (
    <div
      ref={containerRef}
      role="none"
      className="grid size-full place-items-center"
      onKeyDownCapture={goToNextText}
      onKeyDown={leaveText}
    >
      <div
        className="absolute overflow-clip rounded-md"
        style={{
          width: width * scale,
          height: height * scale,
          ...canvasBackgroundStyle(canvasBackground, 'normal', 'output'),
        }}
      >
        <EditorContentLayer
          nodes={pixelNodes}
          canvasSize={canvasSize}
          scale={scale}
          emphasisEditing
          editingNodeId={edit?.nodeId ?? null}
          isTextEditable={(nodeId) => boxOf(nodeId) !== undefined}
          onNodeClick={startTyping}
          onEndEdit={endTyping}
          onExitEdit={(nodeId) => setEdit((current) => (current?.nodeId === nodeId ? null : current))}
        >
          {boxes.map((box) => (
            <TextBoxOverlay
              key={box.id}
              node={box}
              hint={placeholderText?.[nodeRoleOf(box)]}
              label={boxLabels?.[nodeRoleOf(box)]}
              isEditing={box.id === edit?.nodeId}
              isTabStop={edit === null}
              onStart={() => setEdit({ nodeId: box.id })}
            />
          ))}
        </EditorContentLayer>
      </div>
    </div>
  );
}
