/*
 * Shows nothing, a sentence or a form, depending on whether service times are loaded, saved and
 * open to change. The form works on a draft of its own, so edits reach save only through the Save
 * button and Cancel merely leaves the draft behind. Until services are saved, the form shows
 * without being asked for and has no Cancel.
 */
import { useState } from 'react';
import { Button, SettingsSection } from '@/components/ui';
import { useServiceTimes } from '@/hooks/sundayPosts/useServiceTimes';
import { SERVICES_SCOPE_DESCRIPTIONS, serviceTimesSentence } from '@/utils/sundayPosts/times/serviceList';
import { serviceTimesInUse } from '@/utils/sundayPosts/times/serviceTimes';
import { ServiceTimesEditor } from './ServiceTimesEditor';

/** Asks when the church meets, and later says so in a line. */
export function ServiceTimesPanel() {
  const { scope, services, isLoaded, canEdit, save } = useServiceTimes();
  // Seen only in the first form, when nothing is saved yet, because Change puts the saved services
  // in its place.
  const [draft, setDraft] = useState(serviceTimesInUse(null));
  const [isEditing, setEditing] = useState(false);
  // Has to stand below the hooks, as React needs the same hooks to run on each render.
  if (!isLoaded || !(services || canEdit)) return null;

  if (services && !isEditing) {
    return (
      <div data-tour="sundayposts.accounts-services" className="flex items-center gap-3">
        <p className="text-control text-secondary">{serviceTimesSentence(scope, services)}</p>
        {canEdit && (
          <Button
            size="sm"
            variant="secondary"
            onClick={() => {
              // Filled at each opening, so edits dropped by an earlier Cancel don't come back.
              setDraft(services);
              setEditing(true);
            }}
          >
            Change
          </Button>
        )}
      </div>
    );
  }

  return (
    <SettingsSection
      title="When are your services?"
      description={SERVICES_SCOPE_DESCRIPTIONS[scope]}
      dataTour="sundayposts.accounts-services"
    >
      <div className="flex flex-col gap-4 px-4 py-3">
        <ServiceTimesEditor services={draft} onChange={setDraft} showLabels />
        <div className="flex items-center gap-2">
          <Button
            size="sm"
            onClick={() => {
              // Hands over a copy, so the array kept as the draft is not shared with the saved
              // list.
              save([...draft]);
              setEditing(false);
            }}
          >
            Save
          </Button>
          {services && (
            <Button size="sm" variant="secondary" onClick={() => setEditing(false)}>
              Cancel
            </Button>
          )}
          <p className="ml-1 text-caption text-tertiary">You can change this later in Options.</p>
        </div>
      </div>
    </SettingsSection>
  );
}
