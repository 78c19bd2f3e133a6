/*
 * Lays out the service panel: a header bar over the timeline surface, with the delete zone and two
 * pickers mounted beside them. The layout setting picks the scroll axis, and a loading state holds
 * the surface's place until init reports ready.
 */
import { useEffect } from 'react';
import { LoadingState } from '@/components/ui';
import { openQueuedGroups } from '@/services/timeline/view/groupToggle';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { DeleteZone } from './drag/DeleteZone';
import { TimelineHeaderBar } from './header/TimelineHeaderBar';
import { SongVersionPicker } from './menus/SongVersionPicker';
import { TimelinePresetPicker } from './menus/TimelinePresetPicker';
import { TimelineSurface } from './surface/TimelineSurface';

export function TimelinePanel() {
  const isGrid = useUnifiedStore((state) => state.settings.timeline.layout === 'grid');
  const isOpen = useUnifiedStore((state) => state.init.status === 'ready');
  // Doubles as the surface's key, so a change of layout mounts a fresh surface instead of carrying
  // over local state.
  const axis = isGrid ? 'y' : 'x';

  useEffect(openQueuedGroups, []);

  return (
    <section aria-label="Service" className="@container relative flex h-full flex-col">
      <TimelineHeaderBar isGrid={isGrid} />
      {isOpen ? <TimelineSurface key={axis} axis={axis} /> : <LoadingState label="Opening your service" />}
      <DeleteZone isGrid={isGrid} />
      <SongVersionPicker />
      <TimelinePresetPicker />
    </section>
  );
}
