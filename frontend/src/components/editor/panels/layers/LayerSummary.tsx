/*
 * Draws the shared look of a node in the Layers panel: a thumbnail, a kind icon with the name, a
 * line of detail and a line of badges. The caller supplies the texts and its own badges as
 * children, while the canvas size and preview setting come from the editor store. One badge is
 * decided here, the warning that a node covers the camera, so rows and offers alike show it.
 */
import { isFullCoverNode } from '@shared/presets/fullCover';
import type { PresetNode } from '@shared/presets/node';
import { EyeOff, Film, ImageIcon, type LucideIcon, Maximize, Shapes, Type } from 'lucide-react';
import type { ReactNode } from 'react';
import { cn, Icon } from '@/components/ui';
import { selectIsStreamContext } from '@/stores/editor/editorSelectors';
import { useEditorStore } from '@/stores/editor/editorStore';
import { nodeSemanticColorClass } from '@/utils/editor/document/nodeLabels';
import { NodeThumbnail } from '../../layer/NodeThumbnail';

/**
 * Looked up by node type, so a new type needs an entry here or its summary has no icon to draw.
 */
const KIND_ICONS = { text: Type, shape: Shapes, image: ImageIcon, video: Film };
const FALLBACK_ICON = <Icon icon={Film} size="sm" />;

interface LayerBadgeProps {
  icon: LucideIcon;
  isWarning?: boolean;
  tooltip?: string;
  dataTour?: string;
  children: string;
}

export function LayerBadge({ icon, isWarning, tooltip, dataTour, children }: LayerBadgeProps) {
  return (
    <span
      data-tooltip={tooltip}
      data-tour={dataTour}
      className={cn(
        'inline-flex items-center gap-1 rounded-xs px-1 text-micro font-medium whitespace-nowrap',
        isWarning ? 'bg-warning/12 text-warning' : 'bg-pressed text-secondary',
      )}
    >
      <Icon icon={icon} size={11} />
      {children}
    </span>
  );
}

interface LayerSummaryProps {
  node: PresetNode;
  label: string;
  detail: string;
  /** Badges. */
  children?: ReactNode;
}

/** A node's picture and name, as every list of the Layers panel shows them. */
export function LayerSummary({ node, label, detail, children }: LayerSummaryProps) {
  const canvasSize = useEditorStore((state) => state.canvasSize);
  const previewLongVerse = useEditorStore((state) => state.previewLongVerse);
  // The hook stands left of && so that it runs on each render. The other way round it would be
  // skipped for nodes that do not cover the canvas, which breaks the order of hooks.
  const hidesCamera = useEditorStore(selectIsStreamContext) && isFullCoverNode(node, canvasSize);

  // A hidden node keeps its thumbnail under a dimming layer with an eye-off icon. The badge line
  // carries empty:hidden, so a node without badges leaves no gap.
  return (
    <>
      <div aria-hidden className="relative h-10 w-14 shrink-0 overflow-hidden rounded-xs bg-sample p-0.5">
        <NodeThumbnail {...{ node, canvasSize, previewLongVerse }} fallbackIcon={FALLBACK_ICON} />
        {node.visible === false && (
          <span className="absolute inset-0 grid place-items-center bg-screen/65 text-on-color">
            <Icon icon={EyeOff} size={14} />
          </span>
        )}
      </div>

      <span className="min-w-0 flex-1">
        <span className="flex items-center gap-1.5 text-control font-medium">
          <Icon icon={KIND_ICONS[node.type]} size={12} className={nodeSemanticColorClass(node)} />
          <span className="truncate">{label}</span>
        </span>
        <span className="block truncate text-caption text-tertiary">{detail}</span>
        <span className="mt-0.5 flex flex-wrap gap-1 empty:hidden">
          {children}
          {hidesCamera && (
            <LayerBadge
              icon={Maximize}
              isWarning
              tooltip="This fills the whole picture, so it hides the camera online."
            >
              Covers camera
            </LayerBadge>
          )}
        </span>
      </span>
    </>
  );
}
