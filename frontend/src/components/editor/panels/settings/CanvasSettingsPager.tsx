/*
 * Shows the canvas settings on two levels: a root page with the document size and a list of rows,
 * and a sub-page for the row that was opened. CanvasSettingsPager holds which page is open or was
 * just left, and StepTransition moves between the levels. RootPage and SubPage keep no state of
 * their own and report clicks through onOpen and onBack.
 */
import {
  ChevronLeft,
  ChevronRight,
  Eye,
  Lock,
  type LucideIcon,
  Magnet,
  PanelBottom,
  Proportions,
  Radio,
} from 'lucide-react';
import { type ComponentType, useState } from 'react';
import { Button, cn, Icon, restoreFocus, StepTransition } from '@/components/ui';
import { useEditorPreferences } from '@/hooks/editor/useEditorPreferences';
import { selectIsStreamContext } from '@/stores/editor/editorSelectors';
import { useEditorStore } from '@/stores/editor/editorStore';
import { LivestreamBackgroundPage } from './LivestreamBackgroundPage';
import {
  SnappingSettingsPage,
  TOOLBAR_POSITION_LABELS,
  ToolbarPositionPage,
  ViewSettingsPage,
} from './preferencePages';
import { ROW, SettingsGroup } from './rows';

interface Page {
  /**
   * Also serves as the React key and as part of the data-tour name. RootPage compares it with
   * livestream and toolbar-position, so renaming either id needs a change there too.
   */
  id: string;
  title: string;
  icon: LucideIcon;
  Content: ComponentType;
}

/**
 * Kept at module level so that each page has one identity, which lets RootPage find the page just
 * left with ===. The rows appear in this order.
 */
const PAGES: Page[] = [
  { id: 'snapping', title: 'Snapping', icon: Magnet, Content: SnappingSettingsPage },
  { id: 'view', title: 'View', icon: Eye, Content: ViewSettingsPage },
  { id: 'toolbar-position', title: 'Toolbar position', icon: PanelBottom, Content: ToolbarPositionPage },
  { id: 'livestream', title: 'Livestream background', icon: Radio, Content: LivestreamBackgroundPage },
];

/**
 * Equal outer columns keep the title centred, with or without a back button beside it.
 */
const HEADER = 'grid h-11 grid-cols-[1fr_auto_1fr] items-center border-b px-1';
const BODY = 'flex flex-col gap-3 p-3';

function RootPage({ cameFrom, onOpen }: { cameFrom: Page | undefined; onOpen(page: Page): void }) {
  const { width, height } = useEditorStore((state) => state.canvasSize);
  const isStreamContext = useEditorStore(selectIsStreamContext);
  const { toolbarPosition } = useEditorPreferences();

  // The row of the page just left gets restoreFocus as its ref, so that focus can return to where
  // the user was; on first opening cameFrom is undefined and no row gets it. The livestream row is
  // left out unless the editor is in a stream context.
  return (
    <>
      <div className={HEADER}>
        <h2 className="col-start-2 font-semibold">Canvas settings</h2>
      </div>
      <div className={BODY}>
        <SettingsGroup label="Document" footer="Slides, songs and verses always use the projector size.">
          <div
            role="img"
            aria-label={`Document size ${width} by ${height}, locked`}
            data-tour="preseteditor.settings-document-size"
            className={ROW}
          >
            <Icon icon={Proportions} size="sm" color="secondary" />
            <span className="flex-1">Size</span>
            <span className="text-secondary tabular-nums">
              {width} × {height}
            </span>
            <Icon icon={Lock} size={13} color="tertiary" />
          </div>
        </SettingsGroup>

        <SettingsGroup>
          {PAGES.filter(({ id }) => id !== 'livestream' || isStreamContext).map((page) => (
            <button
              key={page.id}
              ref={page === cameFrom ? restoreFocus : undefined}
              type="button"
              data-tour={`preseteditor.settings-${page.id}`}
              onClick={() => onOpen(page)}
              className={cn(ROW, 'hover:bg-hover')}
            >
              <Icon icon={page.icon} size="sm" color="secondary" />
              <span className="flex-1">{page.title}</span>
              {page.id === 'toolbar-position' && (
                <span className="text-secondary">{TOOLBAR_POSITION_LABELS[toolbarPosition]}</span>
              )}
              <Icon icon={ChevronRight} size={14} color="tertiary" />
            </button>
          ))}
        </SettingsGroup>
      </div>
    </>
  );
}

function SubPage({ page, onBack }: { page: Page; onBack(): void }) {
  // The back button takes the first column, so the title falls into the middle one by itself; the
  // root page has no button and needs col-start-2.
  return (
    <>
      <div className={HEADER}>
        <Button
          ref={restoreFocus}
          variant="text"
          size="sm"
          icon={ChevronLeft}
          aria-label="Back to settings"
          onClick={onBack}
          className="gap-0.5 justify-self-start px-1"
        >
          Settings
        </Button>
        <h2 className="font-semibold">{page.title}</h2>
      </div>
      <div className={BODY}>
        <page.Content />
      </div>
    </>
  );
}

export function CanvasSettingsPager() {
  // An empty object means the root page. Each navigate call replaces the whole object: opening
  // View sets current and drops cameFrom, and going back sets cameFrom to View and drops current,
  // so the two are not set together.
  const [{ current, cameFrom }, navigate] = useState<{ current?: Page; cameFrom?: Page }>({});

  // The root has no page object, so it gets the key root, which no page id may take. With just two
  // levels, current alone tells the direction: set means forward, unset means back.
  return (
    <StepTransition
      step={current}
      stepKey={(page) => page?.id ?? 'root'}
      direction={current ? 'forward' : 'back'}
    >
      {(page) =>
        page ? (
          <SubPage page={page} onBack={() => navigate({ cameFrom: page })} />
        ) : (
          <RootPage cameFrom={cameFrom} onOpen={(opened) => navigate({ current: opened })} />
        )
      }
    </StepTransition>
  );
}
