import { NotificationHost } from '@/components/notifications/NotificationHost';
import { TooltipLayer } from '@/components/ui';
import { UpdateGateOverlay } from '@/components/updates/UpdateGateOverlay';
import { Overlays } from './Overlays';

const NOTICES = { NotificationHost, TooltipLayer, UpdateGateOverlay };

/** What the operator is told, whether or not the workspace shows. */
export function Notices() {
  return <Overlays overlays={NOTICES} />;
}
