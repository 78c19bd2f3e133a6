export type OutputWindowDisplayMap = ReturnType<typeof createOutputWindowDisplayMap>;

/**
 * The display that each output window was placed on. It cannot be worked out later: by the time a removal
 * is reported, the operating system may have moved the window already.
 */
export function createOutputWindowDisplayMap() {
  const homeDisplayByWindowId = new Map<number, number | null>();
  const hiddenWindowIds = new Set<number>();

  return {
    /** Null for one whose display had gone before it was placed. */
    remember(windowId: number, displayId: number | null): void {
      homeDisplayByWindowId.set(windowId, displayId);
    },
    forget(windowId: number): void {
      homeDisplayByWindowId.delete(windowId);
      hiddenWindowIds.delete(windowId);
    },
    markHidden(windowId: number): void {
      if (homeDisplayByWindowId.has(windowId)) hiddenWindowIds.add(windowId);
    },
    markShown: (windowId: number) => void hiddenWindowIds.delete(windowId),
    getDisplay: (windowId: number) => homeDisplayByWindowId.get(windowId),
    isHidden: (windowId: number) => hiddenWindowIds.has(windowId),
  };
}
