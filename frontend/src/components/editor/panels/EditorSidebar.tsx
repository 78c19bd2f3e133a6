/*
 * Draws a column of buttons, one for each asset tab, beside a panel that shows the chosen tab's
 * component. Which panel is open lives in the editor store as `assetPanel`, so a click only writes
 * an id or null there and the render derives the active tab from it. The tab being shown is
 * tracked apart from the active one, which leaves the panel something to draw while its width
 * shrinks to zero. A ref keeps the last clicked button, and focus can go back to it once the panel
 * closes.
 */
import { countOf } from '@shared/utils/countOf';
import { ImageIcon, Layers, type LucideIcon, Shapes, Type, X } from 'lucide-react';
import { type ComponentType, type KeyboardEvent, useEffect, useRef } from 'react';
import {
  cn,
  Icon,
  IconButton,
  PanelHeader,
  restoreFocus,
  useLastDefined,
  usePresence,
} from '@/components/ui';
import { isCarryingLayer } from '@/services/editor/editorKeys';
import { selectCurrentNodes } from '@/stores/editor/editorSelectors';
import { type AssetPanelId, useEditorStore } from '@/stores/editor/editorStore';
import { isEscapeClaimed } from '@/utils/keyboard';
import { BackgroundsPanel } from './assets/BackgroundsPanel';
import { ShapesPanel } from './assets/ShapesPanel';
import { TextPanel } from './assets/TextPanel';
import { LayersPanel } from './layers/LayersPanel';

/**
 * Handed to `usePresence` for the closing panel. The width transition itself runs on the
 * `--anim-fast` token, so changing one of the two does not change the other.
 */
const SLIDE_MS = 200;

interface AssetTab {
  id: AssetPanelId;
  title: string;
  icon: LucideIcon;
  Panel: ComponentType;
}

const ASSET_TABS: AssetTab[] = [
  { id: 'backgrounds', title: 'Backgrounds', icon: ImageIcon, Panel: BackgroundsPanel },
  { id: 'text', title: 'Text', icon: Type, Panel: TextPanel },
  { id: 'shapes', title: 'Shapes', icon: Shapes, Panel: ShapesPanel },
  { id: 'layers', title: 'Layers', icon: Layers, Panel: LayersPanel },
];

/**
 * Null matches no entry of `ASSET_TABS`, which is what the sidebar reads as closed.
 */
const close = () => useEditorStore.setState({ assetPanel: null });

/** The editor's own keys leave a text field alone, so an Escape in the panel's search is taken here. */
function closeOnEscape(event: KeyboardEvent): void {
  // An Escape that something else has claimed, or one pressed while a layer is being carried,
  // leaves the panel open. Both checks take the native event, not React's wrapper.
  if (event.key === 'Escape' && !isEscapeClaimed(event.nativeEvent) && !isCarryingLayer(event.nativeEvent))
    close();
}

interface SidebarButtonProps {
  tab: AssetTab;
  isActive: boolean;
  /**
   * Zero draws no badge, 99 is shown as it is and 100 becomes `99+`. The number is painted from
   * `data-count` by a CSS pseudo-element, not written as text in the button.
   */
  badge: number;
  /**
   * Receives the button element itself, so that the sidebar can return focus to it later.
   */
  onClick(button: HTMLElement): void;
}

function SidebarButton({ tab, isActive, badge, onClick }: SidebarButtonProps) {
  return (
    <button
      type="button"
      aria-label={tab.title}
      aria-pressed={isActive}
      onClick={(event) => onClick(event.currentTarget)}
      className="relative flex h-14 flex-col items-center justify-center gap-1 rounded-md text-micro font-medium text-secondary transition hover:bg-hover hover:text-primary aria-pressed:bg-accent-soft aria-pressed:text-accent-text motion-safe:hover:scale-105 motion-safe:active:scale-95"
    >
      <Icon icon={tab.icon} />
      {tab.title}
      {badge > 0 && (
        <span
          data-count={badge > 99 ? '99+' : badge}
          className={cn(
            'absolute top-1 right-2.5 min-w-4 rounded-full px-1 tabular-nums after:content-[attr(data-count)]',
            isActive ? 'bg-accent text-on-color' : 'bg-surface-4 text-primary',
          )}
        />
      )}
    </button>
  );
}

/** The rail at the editor's left edge, and the asset panel that slides out of it. */
export function EditorSidebar() {
  // The selector returns a number, so an edit that leaves the layer count unchanged does not
  // rerender the sidebar through this subscription.
  const layerCount = useEditorStore((state) => selectCurrentNodes(state).length);
  const opener = useRef<HTMLElement>(null);
  const panelRef = useRef<HTMLDivElement>(null);
  // `find` returns an object of the module's own array, so the reference stays the same between
  // renders and can be compared with `===` below. A null id gives undefined.
  const activeTab = useEditorStore((state) => ASSET_TABS.find(({ id }) => id === state.assetPanel));

  const isOpen = activeTab !== undefined;
  // Still holds the previous tab after `activeTab` turns undefined, so the title and content
  // remain during the closing slide.
  const shownTab = useLastDefined(activeTab);
  const isMounted = usePresence(isOpen, SLIDE_MS);

  useEffect(() => {
    const focused = document.activeElement;
    // Focus moves only if it was lost to the body or is still inside the panel, which is now
    // inert. If the user has already focused something else, it stays there.
    if (!isOpen && (focused === document.body || panelRef.current?.contains(focused)))
      restoreFocus(opener.current);
  }, [isOpen]);

  return (
    <div className="flex min-h-0 shrink-0">
      <nav aria-label="Design tools" className="flex w-20 flex-col gap-1 border-r p-1">
        {ASSET_TABS.map((tab) => (
          <SidebarButton
            key={tab.title}
            tab={tab}
            isActive={tab === activeTab}
            badge={tab.id === 'layers' ? layerCount : 0}
            onClick={(button) => {
              // Stored before the state changes, so the effect that runs on closing finds the
              // right button.
              opener.current = button;
              // A click on the active tab closes the panel, while another tab replaces it: with
              // `text` open, a click on Shapes writes `shapes`, `isOpen` stays true and the focus
              // effect does not run.
              useEditorStore.setState({ assetPanel: tab === activeTab ? null : tab.id });
            }}
          />
        ))}
      </nav>

      <div
        ref={panelRef}
        inert={!isOpen}
        className={cn('overflow-clip transition-[width] duration-(--anim-fast)', isOpen ? 'w-76' : 'w-0')}
      >
        {isMounted && shownTab && (
          <aside
            aria-label={shownTab.title}
            onKeyDown={closeOnEscape}
            className="flex h-full w-76 flex-col border-r"
          >
            <PanelHeader
              title={shownTab.title}
              detail={shownTab.id === 'layers' && countOf(layerCount, 'layer')}
            >
              <IconButton icon={X} size="sm" label="Close panel" onClick={close} />
            </PanelHeader>
            <div key={shownTab.title} className="flex min-h-0 flex-1 animate-fade-in flex-col">
              <shownTab.Panel />
            </div>
          </aside>
        )}
      </div>
    </div>
  );
}
