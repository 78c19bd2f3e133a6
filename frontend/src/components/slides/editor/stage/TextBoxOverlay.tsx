import type { PresetNode } from '@shared/presets/node';
import { nodeRoleOf, type TextRole } from '@shared/presets/roles/textRole';
import { FittedText } from '@/components/drawing/text/FittedText';
import { nodeBoxStyle } from '@/utils/drawing/nodeBoxStyle';

const NOUNS: Partial<Record<TextRole, string>> = {
  'slide-title': 'title',
  'slide-subtitle': 'subtitle',
  'slide-quote': 'quote',
  verse: 'passage',
  'verse-address': 'reference',
  'passage-text': 'passage',
  'passage-address': 'reference',
};

interface TextBoxOverlayProps {
  /** With its box in canvas pixels. */
  node: PresetNode;
  hint: string | undefined;
  label: string | undefined;
  isEditing: boolean;
  /** While one box is typed into, Tab leads to the next one by itself. */
  isTabStop: boolean;
  onStart(): void;
}

/** Lies over a box that can be typed into: its hint while it is empty, and its way in for the keyboard. */
export function TextBoxOverlay({ node, hint, label, isEditing, isTabStop, onStart }: TextBoxOverlayProps) {
  const noun = NOUNS[nodeRoleOf(node)] ?? 'text';

  return (
    <div style={{ ...nodeBoxStyle(node), pointerEvents: 'none' }}>
      {!isEditing && !node.text?.trim() && (
        <div aria-hidden data-empty-text-hint={node.id} className="opacity-45 select-none">
          <FittedText node={{ ...node, lineBackground: undefined }} text={hint ?? `Click to add ${noun}`} />
        </div>
      )}
      <button
        type="button"
        data-way-in={node.id}
        aria-label={label ?? `Edit ${noun}`}
        tabIndex={isTabStop ? 0 : -1}
        onClick={onStart}
        className="absolute inset-0 focus-visible:outline-4"
      />
    </div>
  );
}
