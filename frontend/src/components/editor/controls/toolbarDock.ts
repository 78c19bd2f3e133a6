import type { ToolbarPosition } from '@shared/presets/editorPreferences';
import { createContext, use } from 'react';

/** The edge of the canvas at which the surrounding toolbar sits; null outside a toolbar. */
export const ToolbarPositionContext = createContext<ToolbarPosition | null>(null);

export function useIsToolbarVertical(): boolean {
  return use(ToolbarPositionContext) === 'right';
}
