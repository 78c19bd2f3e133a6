/*
 * Builds the Layers panel, with offers of things to add on top and the layers of the current
 * layout below. The offers are a hint about missing content, seeded roles that the layout lacks,
 * and nodes of other layouts that can be brought over. Accepting one calls addText or
 * bringOverNode, and the panel works its lists out again from the nodes that the hooks return.
 */
import { roleFitsLayout } from '@shared/presets/roles/roleCompatibility';
import { roleInfoOf } from '@shared/presets/roles/roleRegistry';
import { nodeRoleOf } from '@shared/presets/roles/textRole';
import { Layers, Plus } from 'lucide-react';
import { type ComponentProps, useMemo } from 'react';
import { Button, EmptyState, Icon, InlineNotice } from '@/components/ui';
import { useCurrentNodes, useLayoutNodePool } from '@/hooks/editor/useEditorDesign';
import { bringOverNode } from '@/services/editor/commands/linkCommands';
import { addText } from '@/services/editor/commands/nodeCommands';
import { useEditorStore } from '@/stores/editor/editorStore';
import { layoutNamesOf } from '@/utils/editor/document/links';
import { nodeDisplayLabel } from '@/utils/editor/document/nodeLabels';
import { bringOverCandidates, missingContentHint, seededRoles } from '@/utils/editor/layerLists';
import { AssetGroup, AssetScroller } from '../assets/AssetGroup';
import { LayerList } from './LayerList';
import { LayerSummary } from './LayerSummary';

/**
 * The tooltip and click handler are used here and the remaining props pass straight to
 * LayerSummary, so an offer looks like a layer row and takes on new summary props by itself.
 */
function Offer({
  tooltip,
  onAccept,
  ...summary
}: ComponentProps<typeof LayerSummary> & { tooltip: string; onAccept(): void }) {
  return (
    <button
      type="button"
      data-tooltip={tooltip}
      onClick={onAccept}
      className="group -mx-1 -my-0.5 flex items-center gap-2 rounded-md p-1 text-left hover:bg-hover"
    >
      <LayerSummary {...summary} />
      <span className="grid size-6 shrink-0 place-items-center rounded-full bg-pressed text-secondary transition-colors group-hover:bg-accent group-hover:text-on-color">
        <Icon icon={Plus} size={14} />
      </span>
    </button>
  );
}

export function LayersPanel() {
  const category = useEditorStore((state) => state.category);
  const activeLayout = useEditorStore((state) => state.activeLayout);
  const canvasSize = useEditorStore((state) => state.canvasSize);
  const nodes = useCurrentNodes();
  // pool feeds the offers from other layouts; partners maps a node id to the pool nodes linked
  // with it, from which LayerList names the layouts in a row's badge.
  const { pool, partners } = useLayoutNodePool();

  // Falsy when there is nothing to hint at; otherwise it carries the message and the role that the
  // Add button passes to addText.
  const hint = missingContentHint(activeLayout, nodes);
  // Depends on the category alone, so an edit of a node does not work it out again.
  const seeded = useMemo(() => seededRoles(category), [category]);
  // A role is offered when it fits the active layout and no node there has it yet. If roles A and
  // B are seeded, both fit and a node of role A is on the canvas, B alone remains; deleting that
  // node brings A back.
  const recommended = seeded.filter(
    ({ role }) => roleFitsLayout(role, activeLayout) && !nodes.some((node) => nodeRoleOf(node) === role),
  );
  const candidates = bringOverCandidates(pool, activeLayout);

  return (
    <div data-tour="preseteditor.layers-panel" className="flex min-h-0 flex-1 flex-col">
      {/* A design of many layouts has so much to offer that it would push the layers themselves out of sight. */}
      <AssetScroller className="max-h-[45%] flex-none border-b border-default empty:hidden">
        {hint && (
          <InlineNotice tone="warning" role="status" data-tour="preseteditor.layers-missing-content">
            <div className="flex items-center gap-2">
              {hint.message}
              <Button size="sm" variant="secondary" onClick={() => addText(hint.role)}>
                Add
              </Button>
            </div>
          </InlineNotice>
        )}

        {recommended.length > 0 && (
          <AssetGroup title="Recommended">
            {recommended.map(({ role, seed, layoutLabel }) => {
              const { label } = roleInfoOf(role);
              return (
                <Offer
                  key={role}
                  node={seed}
                  label={label}
                  detail={`Used in: ${layoutLabel}`}
                  tooltip={`Add ${label}`}
                  onAccept={() => addText(role)}
                />
              );
            })}
          </AssetGroup>
        )}

        {candidates.length > 0 && (
          <AssetGroup title="From other layouts" dataTour="preseteditor.layers-bring-over">
            {candidates.map(({ node, copies }) => {
              const label = nodeDisplayLabel(node, canvasSize);
              // copies can span several layouts, so the detail line and the tooltip name them
              // together.
              const sources = layoutNamesOf(copies, category);

              // The key joins layout and id, so equal ids from two layouts stay apart.
              return (
                <Offer
                  key={`${node.sourceLayout}:${node.id}`}
                  node={node}
                  label={label}
                  detail={`From: ${sources}`}
                  tooltip={`Bring "${label}" over from ${sources}. It stays linked, so editing it here also changes it there.`}
                  onAccept={() => bringOverNode(node)}
                />
              );
            })}
          </AssetGroup>
        )}
      </AssetScroller>

      <AssetScroller>
        <AssetGroup title="On Canvas" note="(top = front)">
          {nodes.length === 0 ? (
            <EmptyState icon={Layers} title="No layers yet" description="Add backgrounds, text, or shapes" />
          ) : (
            <LayerList nodes={nodes} partners={partners} />
          )}
        </AssetGroup>
      </AssetScroller>

      <p className="border-t px-3 py-2 text-center text-micro text-tertiary">
        Drag to reorder · click to select · eye/lock per layer
      </p>
    </div>
  );
}
