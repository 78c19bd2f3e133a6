/*
 * Lets the service times be changed among the options, and chooses whether each computer or the
 * whole church keeps the list. There is no draft: an edit in the list goes straight to save, and
 * the result returns through useServiceTimes. The same list feeds the editor and the summary below
 * it, so the two agree. Two separate rights apply, canEdit for the list and canChange for who
 * shares it.
 */
import { DropdownSelect, SettingsCard, SettingsRow, SettingsSection } from '@/components/ui';
import { useServiceTimes } from '@/hooks/sundayPosts/useServiceTimes';
import type { PostsOptionsEditing } from '@/hooks/sundayPosts/useSundayPostsOptions';
import { postingSummary, SERVICES_SCOPE_DESCRIPTIONS } from '@/utils/sundayPosts/times/serviceList';
import { serviceTimesInUse } from '@/utils/sundayPosts/times/serviceTimes';
import { ServiceTimesEditor } from './ServiceTimesEditor';

/**
 * The const assertion keeps the values as the literals 'seat' and 'church', so the dropdown's
 * choice has a narrower type than string when it reaches changeScope.
 */
const SCOPES = [
  { value: 'seat', label: 'Each computer' },
  { value: 'church', label: 'Whole church' },
] as const;
/**
 * Looked up by scope, so its keys have to match the values in SCOPES.
 */
const TITLES = { seat: "This computer's services", church: 'Services' };

/** When the church meets, which decides what counts as a service and when its posts go out. */
export function ServicesSection({ editing: { options, canChange } }: { editing: PostsOptionsEditing }) {
  const { scope, services, canEdit, save, changeScope } = useServiceTimes();
  // Fills in for a list that was never saved. The first edit then saves this whole list with the
  // change in it, not only the changed row.
  const inUse = serviceTimesInUse(services);

  // Without the right to change the scope, its label stands as plain text: 'church' reads "Whole
  // church".
  return (
    <SettingsSection
      title={TITLES[scope]}
      description={SERVICES_SCOPE_DESCRIPTIONS[scope]}
      card={false}
      dataTour="sundayposts.options-services"
    >
      <SettingsCard>
        <div className="px-4 py-3">
          <ServiceTimesEditor services={inUse} onChange={save} disabled={!canEdit} />
        </div>
        <div className="px-4 py-3 text-caption text-secondary">
          <p>{postingSummary(inUse, options.postsPerWeek, options.more.schedule)}</p>
          <p className="text-tertiary">
            Slides shown at other times, like a Thursday practice, never make posts.
          </p>
        </div>
        <SettingsRow
          label="Service times"
          description="Each computer can keep its own list, or the whole church can share one."
          control={
            canChange ? (
              <DropdownSelect
                ariaLabel="Service times"
                size="sm"
                value={scope}
                options={SCOPES}
                onChange={changeScope}
                dataTour="sundayposts.options-services-scope"
              />
            ) : (
              <span className="text-control text-secondary">
                {SCOPES.find(({ value }) => value === scope)?.label}
              </span>
            )
          }
        />
      </SettingsCard>
    </SettingsSection>
  );
}
