import { useEffect, useRef, useState } from 'react';
import { useSongEditorStore } from '@/stores/library/songEditorStore';
import { isWorkspaceCovered } from '@/utils/keyboard';

const OPEN_DELAY_MS = 500;
const CLOSE_DELAY_MS = 200;

interface Preview {
  songId: string;
  anchorRect: DOMRect;
}

/** When the lyrics bubble shows: after the pointer has rested on a card, and while it crosses to the bubble. */
export function useSongPreviewHover() {
  const [preview, setPreview] = useState<Preview | null>(null);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);

  // The editor's code loads on first use, so it can be open before it covers anything.
  const isEditing = useSongEditorStore((state) => state.isOpen);
  if (isEditing && preview) setPreview(null);

  const hold = () => clearTimeout(timer.current);

  function after(delayMs: number, next: () => Preview | null): void {
    hold();
    timer.current = setTimeout(() => setPreview(next()), delayMs);
  }

  function close(): void {
    hold();
    setPreview(null);
  }

  return {
    preview,
    close,
    hold,
    leave: () => after(CLOSE_DELAY_MS, () => null),
    enterCard: (songId: string, card: Element) =>
      after(OPEN_DELAY_MS, () =>
        card.matches(':hover') && !isWorkspaceCovered()
          ? { songId, anchorRect: card.getBoundingClientRect() }
          : null,
      ),
  };
}
