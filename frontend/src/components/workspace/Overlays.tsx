import type { ComponentType } from 'react';
import { OverlayBoundary } from './ErrorBoundaries';

/** Each keeps running when a panel or another one fails. */
export function Overlays({ overlays }: { overlays: Record<string, ComponentType> }) {
  return Object.entries(overlays).map(([name, Overlay]) => (
    <OverlayBoundary key={name} name={name}>
      <Overlay />
    </OverlayBoundary>
  ));
}
