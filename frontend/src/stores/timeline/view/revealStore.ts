import { create } from 'zustand';

interface RevealRequests {
  itemId: string | null;
  /** A group that has just been opened, whose slides may lie beyond the edge. */
  openedGroupId: string | null;
}

/** What the service should scroll to. The view takes a request back once it has. */
export const useRevealStore = create<RevealRequests>(() => ({ itemId: null, openedGroupId: null }));

export function revealOpenedGroup(openedGroupId: string): void {
  useRevealStore.setState({ openedGroupId });
}

export function scrollTimelineGridTo(itemId: string): void {
  useRevealStore.setState({ itemId });
}
