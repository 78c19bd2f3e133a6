/*
 * Draws the layout tabs and, outside the `confidence` category, a switch between screen and online
 * output. The store holds one `activeLayout` id that carries both choices: a livestream id means
 * online, a main id means screen. Both controls derive their value from that id and write through
 * `open`, which changes one choice and keeps the other. Each tab also bears a mark worked out from
 * the nodes of its two outputs.
 */
import type { PresetLayoutSet } from '@shared/presets/document';
import { isLivestreamLayout, livestreamLayoutOf, mainLayoutOf } from '@shared/presets/layouts/layoutIds';
import { layoutDefinitionsFor } from '@shared/presets/layouts/layoutSeeds';
import { layoutHasRequiredRole } from '@shared/presets/roles/roleCompatibility';
import {
  AlignLeft,
  BookOpen,
  Disc,
  Heading,
  Monitor,
  Music,
  Quote,
  Radio,
  Square,
  TriangleAlert,
} from 'lucide-react';
import { cn, Icon, SegmentedControl, type SegmentedOption } from '@/components/ui';
import { setActiveLayout } from '@/services/editor/commands/selectionCommands';
import { useEditorStore } from '@/stores/editor/editorStore';

/**
 * Looked up by the `icon` string of a layout definition, so these keys have to match the names
 * used there. Renaming an import here would change its key as well.
 */
const LAYOUT_TAB_ICONS = { Music, Disc, Heading, BookOpen, AlignLeft, Quote, Square, Monitor };

const OUTPUT_MODES = [
  { value: 'screen', label: 'Screen', icon: Monitor, tooltip: 'Design for church screen (projector)' },
  { value: 'online', label: 'Online', icon: Radio, tooltip: 'Design for online stream layout' },
];

/** Warns where a layout would not show its content; else a dot says that it holds a design. */
function LayoutMark({ layoutId, layouts }: { layoutId: string; layouts: PresetLayoutSet }) {
  // A layout that has no entry in `layouts` counts as an empty node list, so neither lookup
  // throws.
  const outputs = [
    { place: 'on the screen', nodes: layouts[layoutId]?.mainNodes ?? [] },
    { place: 'online', nodes: layouts[livestreamLayoutOf(layoutId)]?.mainNodes ?? [] },
  ];
  // Both node lists are tested against the main `layoutId`, the online one included; the
  // livestream id serves only to find its nodes.
  const failing = outputs.filter(({ nodes }) => !layoutHasRequiredRole(layoutId, nodes));

  // With no failure, one node in either output is enough for the dot. If both are empty, `some`
  // gives false and React draws nothing.
  if (failing.length === 0) {
    return (
      outputs.some(({ nodes }) => nodes.length > 0) && (
        <span className="size-1 shrink-0 rounded-full bg-focus" />
      )
    );
  }

  // Two failures read "Won't show on the screen or online"; if only the second fails, it is "Won't
  // show online".
  const warning = `Won't show ${failing.map(({ place }) => place).join(' or ')}`;
  return (
    <span data-tooltip={warning} data-tour="preseteditor.layout-missing-content">
      <Icon icon={TriangleAlert} size={13} status="warning" label={warning} />
    </span>
  );
}

export function LayoutTabs() {
  const category = useEditorStore((state) => state.category);
  const layouts = useEditorStore((state) => state.layouts);
  const activeLayout = useEditorStore((state) => state.activeLayout);
  const isOnline = isLivestreamLayout(activeLayout);

  // The tabs pass a new layout with the current output, and the switch passes the current layout
  // with a new output. Converting the id here keeps the half that was not touched.
  const open = (layoutId: string, online: boolean) =>
    setActiveLayout(online ? livestreamLayoutOf(layoutId) : mainLayoutOf(layoutId));

  // Livestream definitions are dropped so that a layout does not get a second tab; its online
  // version is reached through the output switch. For the same reason the selected value below is
  // reduced with `mainLayoutOf`, since an online id would match no option.
  const tabs = layoutDefinitionsFor(category)
    .filter(({ id }) => !isLivestreamLayout(id))
    .map(
      ({ id, label, icon, description }): SegmentedOption<string> => ({
        value: id,
        label,
        icon: LAYOUT_TAB_ICONS[icon],
        tooltip: description,
        trailing: <LayoutMark layoutId={id} layouts={layouts} />,
      }),
    );

  return (
    <div
      className={cn(
        'flex max-w-full items-center gap-1 rounded-lg border bg-raised p-0.5 transition-colors',
        // Without their icons, four layouts and the zoom share one row beside an open panel.
        '@max-[720px]:[&_button]:px-1.5 @max-[720px]:[&_button>svg]:hidden',
        isOnline ? 'border-error/60' : 'border-focus/40',
      )}
    >
      <SegmentedControl<string>
        semantics="tabs"
        surface="plain"
        ariaLabel="Layout"
        dataTour="preseteditor.layout-tabs"
        options={tabs}
        value={mainLayoutOf(activeLayout)}
        onChange={(id) => open(id, isOnline)}
        className="min-w-0"
      />

      {category !== 'confidence' && (
        <>
          <span className="h-5 w-px shrink-0 bg-default" />
          <SegmentedControl
            surface="plain"
            ariaLabel="Output"
            dataTour="preseteditor.output-toggle"
            options={OUTPUT_MODES}
            value={isOnline ? 'online' : 'screen'}
            onChange={(mode) => open(activeLayout, mode === 'online')}
            className={cn(
              'shrink-0 *:aria-pressed:text-on-color',
              isOnline ? '*:aria-pressed:bg-danger' : '*:aria-pressed:bg-accent',
            )}
          />
        </>
      )}
    </div>
  );
}
