import type { DisplayInfo } from '@shared/screens/displayInfo';
import { type ReactNode, type RefObject, useEffect, useEffectEvent, useState } from 'react';
import { createPortal } from 'react-dom';
import { OwnerDocumentContext } from '@/hooks/outputs/ownerDocumentContext';
import { openChildWindow, whenShellLoaded } from '@/services/outputs/windows/childWindow';
import { mirrorStyles } from '@/services/outputs/windows/mirrorStyles';
import { shareFontsWith } from '@/utils/drawing/fonts/fontLoader';
import { createRendererLogger } from '@/utils/logger';

const logger = createRendererLogger('Portal:Window');

interface PortalWindowProps {
  title: string;
  display: DisplayInfo;
  windowRef: RefObject<Window | null>;
  /** The operator or the system closed the window. Not called when this component closes it. */
  onClose(): void;
  children: ReactNode;
}

/**
 * A child window that lives as long as this component, with `children` drawn in it through a portal. The main process keeps it
 * on its display.
 */
export function PortalWindow({ title, display, windowRef, onClose, children }: PortalWindowProps) {
  const [root, setRoot] = useState<HTMLElement | null>(null);

  const open = useEffectEvent(() => openChildWindow(display));
  const handleUnload = useEffectEvent(() => {
    logger.info(`Child window "${title}" closed externally`);
    setRoot(null);
    onClose();
  });

  useEffect(() => {
    const child = open();
    if (!child) {
      logger.error('Failed to open child window — popup may be blocked');
      return;
    }

    const teardown = new AbortController();
    const { signal } = teardown;
    windowRef.current = child;

    async function furnish({ document: childDocument }: Window) {
      child?.addEventListener('beforeunload', () => handleUnload(), { signal });

      const styles = mirrorStyles(childDocument);
      signal.addEventListener('abort', styles.stop);
      logger.debug(`Injected ${styles.count} style nodes into child window`);

      // Nothing is drawn unstyled: the gate's hidden layer would show.
      await styles.loaded;
      if (signal.aborted) return;
      signal.addEventListener('abort', shareFontsWith(childDocument));

      const portalRoot = childDocument.getElementById('portal-root');
      if (!portalRoot) logger.error('Shell HTML missing #portal-root element');
      setRoot(portalRoot);
    }

    whenShellLoaded(child, signal, () => furnish(child));

    return () => {
      teardown.abort();

      // The portal's content is removed first, and the window goes after it.
      queueMicrotask(() => {
        if (!child.closed) child.close();
        if (windowRef.current === child) windowRef.current = null;
      });
    };
  }, [windowRef]);

  useEffect(() => {
    if (!root) return;

    root.ownerDocument.title = title;
    logger.info(`Portal window "${title}" ready (${root.clientWidth}x${root.clientHeight})`);
  }, [root, title]);

  return (
    root &&
    createPortal(<OwnerDocumentContext value={root.ownerDocument}>{children}</OwnerDocumentContext>, root)
  );
}
