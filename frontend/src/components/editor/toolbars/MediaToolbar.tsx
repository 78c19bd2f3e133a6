/*
 * Assembles the toolbar for image and video nodes, deciding on each render which buttons the node
 * allows. Colours, looping and sound are edited through onChange. Replacing, cropping and
 * adjusting instead start a mode or a dialog elsewhere, and hand over the node or its id as the
 * target. The middle part depends on the type: playback toggles for a video, SVG colours for
 * anything else.
 */
import { findBackgroundNode } from '@shared/frames/backgroundNode';
import { canAdjustNode } from '@shared/media/adjust/nodeAdjust';
import { designVideoLoops } from '@shared/media/videoLoops';
import { isCroppableNode } from '@shared/presets/style/crop';
import { Crop, ImageUp, Repeat, Volume2, VolumeX } from 'lucide-react';
import { isAdjustSupported } from '@/services/adjust/adjustSupport';
import { enterCrop } from '@/services/editor/cropMode';
import { selectCurrentNodes } from '@/stores/editor/editorSelectors';
import { useEditorStore } from '@/stores/editor/editorStore';
import { SvgColorDots, SvgColorRow } from '../color/SvgColorRow';
import { FlyoutButton } from '../controls/FlyoutButton';
import type { NodeControlProps } from '../controls/nodeControl';
import { ToolbarSeparator } from '../controls/ToolbarFrame';
import { ToolbarIconButton } from '../controls/ToolbarIconButton';
import { useIsToolbarVertical } from '../controls/toolbarDock';
import { AdjustButton } from './AdjustButton';
import { SurfaceControls } from './SurfaceControls';

/**
 * Brings its own closing separator, so a picture without editable colours leaves no stray line
 * behind.
 */
function SvgColors({ node, onChange }: NodeControlProps) {
  const isVertical = useIsToolbarVertical();
  // An SVG with a missing or empty colour list has nothing to edit. The hook above must stay ahead
  // of this return, so that it runs on every render.
  if (!node.isSvg || !node.svgColors?.length) return null;

  // The original colours are only read. An edit replaces svgColorMap, which keeps the originals
  // available to map from.
  const colors = { originalColors: node.svgColors, colorMap: node.svgColorMap };
  // The same row serves both layouts: inline in a horizontal toolbar, and inside a flyout behind
  // the colour dots in a vertical one.
  const row = <SvgColorRow {...colors} onChange={(svgColorMap) => onChange({ svgColorMap })} />;

  return (
    <>
      {isVertical ? (
        <FlyoutButton
          icon={<SvgColorDots {...colors} />}
          ariaLabel="Edit SVG colors"
          tooltip="SVG Colors"
          width={280}
        >
          {row}
        </FlyoutButton>
      ) : (
        row
      )}
      <ToolbarSeparator />
    </>
  );
}

function PlaybackToggles({ node, onChange }: NodeControlProps) {
  // A video that has never had its sound set counts as muted, so the first press stores muted:
  // false.
  const { muted = true } = node;
  // Asks designVideoLoops instead of reading the autoLoop field directly, so the button shows that
  // function's answer. A click then stores the opposite explicitly.
  const autoLoop = designVideoLoops(node);
  // The comparison happens inside the selector, which therefore yields a boolean and rerenders
  // only when the answer flips, not on each edit of the design. Without a background node the id
  // is undefined and the result is false.
  const isBackground = useEditorStore(
    (state) => findBackgroundNode(selectCurrentNodes(state))?.id === node.id,
  );

  return (
    <>
      <ToolbarIconButton
        icon={Repeat}
        label="Loop"
        ariaLabel={autoLoop ? 'Disable loop' : 'Enable loop'}
        tooltip={`Loop: ${autoLoop ? 'On' : 'Off'}`}
        isActive={autoLoop}
        onClick={() => onChange({ autoLoop: !autoLoop })}
      />
      {/* A background plays on from slide to slide, always in silence. */}
      {!isBackground && (
        <ToolbarIconButton
          icon={muted ? VolumeX : Volume2}
          readout={muted ? 'Muted' : 'Sound'}
          ariaLabel={muted ? 'Unmute' : 'Mute'}
          tooltip={`Sound: ${muted ? 'Off' : 'On'}`}
          isActive={!muted}
          onClick={() => onChange({ muted: !muted })}
        />
      )}
      <ToolbarSeparator />
    </>
  );
}

/** The toolbar of a picture or a video. */
export function MediaToolbar(control: NodeControlProps) {
  const { node } = control;
  // Any type but 'video' is treated as an image, for the labels as well as for the media picker.
  const type = node.type === 'video' ? 'video' : 'image';

  // Replacing only records a request in the editor store, with this node as the target and its
  // present kind of media as the type. Adjusting needs two conditions: the node must qualify, and
  // isAdjustSupported must agree.
  return (
    <>
      <ToolbarIconButton
        icon={ImageUp}
        ariaLabel={`Replace ${type}`}
        label="Replace"
        dataTour="preseteditor.replace-media"
        onClick={() => useEditorStore.setState({ mediaPicker: { type, targetNodeId: node.id } })}
      />
      {isCroppableNode(node) && (
        <ToolbarIconButton
          icon={Crop}
          ariaLabel="Crop"
          label="Crop"
          onClick={() => void enterCrop(node.id)}
        />
      )}
      {canAdjustNode(node) && isAdjustSupported() && <AdjustButton node={node} />}
      <ToolbarSeparator />
      {type === 'video' ? <PlaybackToggles {...control} /> : <SvgColors {...control} />}
      <SurfaceControls {...control} />
    </>
  );
}
