import type { PresetDocument, PresetLayout, PresetLayoutSet } from '../document';
import type { PresetNode } from '../node';
import { isLivestreamLayout } from './layoutIds';

type Source = Pick<PresetDocument, 'layouts'> | null | undefined;

/** Reads of a document's layout set. A layout counts only when its main page has nodes. */
export const PresetLayouts = {
  getLayouts(document: Source): PresetLayoutSet | undefined {
    return document?.layouts;
  },

  getLayout(document: Source, layoutId: string): PresetLayout | undefined {
    return document?.layouts?.[layoutId];
  },

  getMainNodes(document: Source, layoutId: string): PresetNode[] {
    return PresetLayouts.getLayout(document, layoutId)?.mainNodes ?? [];
  },

  hasLayout(document: Source, layoutId: string): boolean {
    return PresetLayouts.getMainNodes(document, layoutId).length > 0;
  },

  getAvailableLayouts(document: Source): string[] {
    return Object.keys(document?.layouts ?? {}).filter((layoutId) =>
      PresetLayouts.hasLayout(document, layoutId),
    );
  },

  /** The named layout's nodes, with no fallback; without a name, those of the first main layout. */
  getThumbnailNodes(document: Source, layoutId?: string): PresetNode[] {
    const shown =
      layoutId ?? PresetLayouts.getAvailableLayouts(document).find((id) => !isLivestreamLayout(id));
    return shown === undefined ? [] : PresetLayouts.getMainNodes(document, shown);
  },
};
