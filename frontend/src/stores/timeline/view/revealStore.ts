import { create } from 'zustand';

/** The item that the service should scroll to. The view takes the request back once it has. */
export const useRevealStore = create<{ itemId: string | null }>(() => ({ itemId: null }));

export function scrollTimelineGridTo(itemId: string): void {
  useRevealStore.setState({ itemId });
}
