/*
 * Draws a wide dialog with a column of tabs on the left and the active tab's content on the right,
 * inside a bare Modal. The caller owns both the open flag and the active tab. An empty element at
 * the end of the dialog is handed to the content through a context, so a tab can portal an overlay
 * over the whole dialog, sidebar included.
 */
import { X } from 'lucide-react';
import { createContext, type ReactNode, useContext, useState } from 'react';
import { cn } from '../cn';
import { IconButton } from '../controls/IconButton';
import { type Tab, Tabs } from '../controls/Tabs';
import { Heading } from '../display/Text';
import { Modal } from './Modal';

const CoverContext = createContext<HTMLElement | null>(null);

/** The element into which a tab's content can portal an overlay that covers the whole dialog. */
export function useDialogCover(): HTMLElement | null {
  // Null outside a TabbedDialog, and on the first render before the element exists, so callers
  // must wait for it.
  return useContext(CoverContext);
}

interface TabbedDialogProps<Id extends string> {
  open: boolean;
  onClose(): void;
  title: string;
  tabListLabel: string;
  closeLabel: string;
  /**
   * Must be unique on the page. With 'settings' and the tab 'general', the panel's id is
   * 'settings-panel-general' and its name comes from 'settings-tab-general'.
   */
  idPrefix: string;
  tabs: readonly Tab<Id>[];
  activeId: Id;
  onSelect(id: Id): void;
  closeOnEsc?: boolean;
  alwaysShowScrollbar?: boolean;
  /** An overlay lies over the dialog, and the dialog's own controls stand back. */
  covered?: boolean;
  children: ReactNode;
}

export function TabbedDialog<Id extends string>({
  open,
  onClose,
  title,
  tabListLabel,
  closeLabel,
  idPrefix,
  tabs,
  activeId,
  onSelect,
  closeOnEsc = true,
  alwaysShowScrollbar = false,
  covered = false,
  children,
}: TabbedDialogProps<Id>) {
  // State rather than a ref, because attaching the element has to render the content again with
  // it.
  const [cover, setCover] = useState<HTMLElement | null>(null);
  const titleId = `${idPrefix}-dialog-title`;

  // The cover element lies outside the two parts that become inert, so an overlay in it stays
  // usable while covered. The panel is keyed by the active tab, so a switch mounts it anew and its
  // scrolling starts at the top.
  return (
    <Modal
      {...{ open, onClose, closeOnEsc }}
      bare
      size="wide"
      closeOnBackdrop={!covered}
      aria-labelledby={titleId}
      className="h-[85vh] max-h-200 flex-row"
    >
      <div
        inert={covered}
        className="w-52 shrink-0 overflow-y-auto border-r bg-surface-2/60 px-2.5 dark:bg-surface-0/50"
      >
        <h2 id={titleId} className="flex h-14 items-center px-2.5 text-h4 font-semibold">
          {title}
        </h2>
        <Tabs {...{ tabs, activeId, onSelect, idPrefix }} ariaLabel={tabListLabel} orientation="vertical" />
      </div>

      <div className="flex min-w-0 flex-1 flex-col">
        <div className="flex h-14 shrink-0 items-center justify-between border-b pr-3.5 pl-7">
          <Heading level={4} as="h2" weight="semibold" aria-hidden={covered}>
            {tabs.find((tab) => tab.id === activeId)?.label}
          </Heading>
          {!covered && <IconButton icon={X} size="sm" label={closeLabel} title="Close" onClick={onClose} />}
        </div>
        <div
          key={activeId}
          id={`${idPrefix}-panel-${activeId}`}
          role="tabpanel"
          inert={covered}
          aria-labelledby={`${idPrefix}-tab-${activeId}`}
          className={cn('min-h-0 flex-1', alwaysShowScrollbar ? 'overflow-y-scroll' : 'overflow-y-auto')}
        >
          <CoverContext value={cover}>{children}</CoverContext>
        </div>
      </div>

      <div ref={setCover} className="contents" />
    </Modal>
  );
}
