/*
 * Draws one node of a stage layout by picking the component that fits its role or type. The checks
 * run in order and the first match wins; a node that none of them takes is drawn as text, either
 * its own or looked up in the content by role.
 */
import { fillCss } from '@shared/presets/style/fill';
import { useClockText } from '@/hooks/stage/useClockText';
import { type ConfidenceContent, getContentForRole, playedPercentage } from '@/utils/stage/confidenceContent';
import {
  type ConfidenceNode,
  DEFAULT_CLOCK_CONFIG,
  isProgressBar,
  placeNode,
  STAGE_PALETTE,
} from '@/utils/stage/confidenceNode';
import { ConfidenceMediaPreview } from './ConfidenceMediaPreview';
import { ConfidenceText } from './ConfidenceText';

interface ConfidenceElementProps {
  node: ConfidenceNode;
  content: ConfidenceContent;
  isPreview: boolean;
}

export function ConfidenceElement({ node, content, isPreview }: ConfidenceElementProps) {
  const { role, type } = node;
  // Undefined unless media is active; a preview thumbnail is still drawn then, just without media.
  const media = content.activeType === 'media' ? content : undefined;

  // A picture has no running time.
  if (media?.type === 'image' && role?.startsWith('media-')) return null;

  if (role === 'clock' || type === 'clock') return <ConfidenceClock node={node} />;
  if (isProgressBar(node))
    return <ConfidenceProgressBar node={node} percentage={playedPercentage(content)} />;
  if (role === 'divider') {
    return (
      <div
        style={{ ...placeNode(node), height: 1, background: fillCss(node.fill) ?? STAGE_PALETTE.dividerLine }}
      />
    );
  }
  if (type === 'preview-thumbnail') {
    // The key mounts a fresh preview for each new url, so no state carries over from the media
    // before.
    return <ConfidenceMediaPreview key={media?.url} node={node} media={media} showStatusText={isPreview} />;
  }

  // `media-separator` is fixed text, yet it also starts with "media-", so it disappears with the
  // times when a picture is shown.
  const isStatic = !role || role === 'label' || role === 'media-separator';
  return (
    <ConfidenceText
      node={node}
      text={isStatic ? (node.staticText ?? '') : getContentForRole(content, role)}
    />
  );
}

/**
 * A component of its own, because a hook may not be called after the early returns of
 * ConfidenceElement.
 */
function ConfidenceClock({ node }: { node: ConfidenceNode }) {
  return <ConfidenceText node={node} text={useClockText(node.clockConfig ?? DEFAULT_CLOCK_CONFIG)} />;
}

function ConfidenceProgressBar({ node, percentage }: { node: ConfidenceNode; percentage: number }) {
  // The defaults apply field by field, so a config with only a `barColor` keeps the other values.
  const {
    barColor = STAGE_PALETTE.progressBar,
    backgroundColor = STAGE_PALETTE.progressTrack,
    height = 8,
    borderRadius = 4,
    showPercentage = false,
  } = node.progressBarConfig ?? {};

  // `height` stands after the spread and so wins over any height from `placeNode`. The bar uses
  // the exact share and the text a rounded one: 41.6 reads as 42%.
  return (
    <div className="overflow-hidden" style={{ ...placeNode(node), height, backgroundColor, borderRadius }}>
      <div
        className="h-full transition-[width] duration-(--anim-normal)"
        style={{ width: `${percentage}%`, backgroundColor: barColor, borderRadius }}
      />
      {showPercentage && (
        <span className="-translate-y-1/2 absolute top-1/2 right-2 text-caption text-on-color">
          {Math.round(percentage)}%
        </span>
      )}
    </div>
  );
}
