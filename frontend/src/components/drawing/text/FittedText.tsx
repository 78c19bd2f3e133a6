import type { PresetNode } from '@shared/presets/node';
import { effectiveRoleOf } from '@shared/presets/roles/textRole';
import { useFontLoadTick } from '@/hooks/drawing/useFontLoadTick';
import { fitTextToBox } from '@/utils/drawing/text/fitTextToBox';
import { TextNodeView, type TextNodeViewProps } from './TextNodeView';

type EditingProps = Pick<
  TextNodeViewProps,
  'editable' | 'isSelected' | 'emphasisEditing' | 'onTextChange' | 'onEditEnd'
>;

interface FittedTextProps extends EditingProps {
  /** With its box in canvas pixels. */
  node: PresetNode;
  text: string;
}

/** A text node shrunk to fit its box, and fitted again when its font arrives. */
export function FittedText({ node, text, ...editing }: FittedTextProps) {
  useFontLoadTick();

  const role = effectiveRoleOf(node);
  const { scale: _scale, overflows: _overflows, ...fitted } = fitTextToBox({ ...node, text, role });

  return (
    <TextNodeView
      {...node}
      {...fitted}
      {...editing}
      x={0}
      y={0}
      text={text}
      textType={role}
      nodeId={node.id}
    />
  );
}
