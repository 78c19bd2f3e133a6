import { isShowUnderWay, type Show, showSchema } from '@shared/live/show';
import { create } from 'zustand';

/** Outlives a reload of the page, as after a crash, and ends with the program. */
const STORAGE_KEY = 'orvane-show';

/** Kept by `keepShow`. Code that decides something asks `isShowUnderWay` of `services/live/show`, which reads the clock. */
export const useShowStore = create<{ show: Show | null; isUnderWay: boolean }>(() => withShow(readShow()));

export function setShow(show: Show | null): void {
  useShowStore.setState(withShow(show));
}

function withShow(show: Show | null) {
  return { show, isUnderWay: isShowUnderWay(show, Date.now()) };
}

function readShow(): Show | null {
  try {
    return showSchema.nullable().parse(JSON.parse(sessionStorage.getItem(STORAGE_KEY) ?? 'null'));
  } catch {
    return null;
  }
}

export function rememberShow(show: Show | null): void {
  try {
    sessionStorage.setItem(STORAGE_KEY, JSON.stringify(show));
  } catch {
    // Without it, a reload in the middle of a show counts as its end until the next slide.
  }
}
