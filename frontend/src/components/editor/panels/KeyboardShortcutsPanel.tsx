/*
 * Lists the editor's shortcuts in a modal, grouped by tier, while `showShortcutsPanel` is true in
 * the store. The rows come from `EDITOR_SHORTCUTS`, and each lands in the section whose tier
 * equals the result of `shortcutTierOf`, so the list follows that table without edits here. The
 * modal's own closing and the X button both clear the same store flag.
 */
import { Keyboard, X } from 'lucide-react';
import { Icon, IconButton, Kbd, Modal } from '@/components/ui';
import { useEditorStore } from '@/stores/editor/editorStore';
import { EDITOR_SHORTCUTS, formatShortcutKeys, shortcutTierOf } from '@/utils/editor/shortcuts';

/**
 * Serves as both the visible heading and the dialog's `aria-label`, so the two cannot drift apart.
 */
const TITLE = 'Keyboard Shortcuts';

/**
 * The order here is the order on screen. A shortcut whose tier matches none of these entries is
 * not drawn, so a new tier needs an entry of its own.
 */
const SECTIONS = [
  { tier: 'essential', title: 'Essential', description: 'Must-know shortcuts for everyday use' },
  { tier: 'expected', title: 'Standard', description: 'Common editing shortcuts' },
  { tier: 'power', title: 'Power User', description: 'Advanced shortcuts for efficiency' },
];

const close = () => useEditorStore.setState({ showShortcutsPanel: false });

export function KeyboardShortcutsPanel() {
  // The component has no open state of its own and returns the modal even when closed, leaving the
  // showing and hiding to `Modal` through `open`.
  const isOpen = useEditorStore((state) => state.showShortcutsPanel);

  return (
    <Modal
      bare
      open={isOpen}
      onClose={close}
      size="sm"
      layer="high"
      aria-label={TITLE}
      className="max-h-[80vh]"
    >
      <div className="flex h-13 shrink-0 items-center gap-2 border-b pr-2.5 pl-4">
        <Icon icon={Keyboard} size={18} color="secondary" />
        <h2 className="flex-1 text-small font-semibold">{TITLE}</h2>
        <IconButton icon={X} size="sm" label="Close shortcuts panel" onClick={close} />
      </div>

      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: the list holds no control, and the keyboard must be able to scroll it */}
      <div tabIndex={0} className="flex flex-col gap-5 overflow-y-auto p-4 -outline-offset-2">
        {SECTIONS.map(({ tier, title, description }) => (
          <section key={tier}>
            <h3 className="text-control font-semibold">{title}</h3>
            <p className="mb-1 text-caption text-tertiary">{description}</p>
            <dl className="divide-y">
              {EDITOR_SHORTCUTS.filter((shortcut) => shortcutTierOf(shortcut) === tier).map((shortcut) => (
                <div
                  key={shortcut.id}
                  data-tooltip={shortcut.description}
                  className="flex h-8 items-center justify-between text-control"
                >
                  <dt className="text-secondary">{shortcut.label}</dt>
                  <dd>
                    <Kbd>{formatShortcutKeys(shortcut)}</Kbd>
                  </dd>
                </div>
              ))}
            </dl>
          </section>
        ))}
      </div>

      <p className="border-t p-3 text-center text-caption text-tertiary">
        Press <Kbd>?</Kbd> anytime to see this panel
      </p>
    </Modal>
  );
}
