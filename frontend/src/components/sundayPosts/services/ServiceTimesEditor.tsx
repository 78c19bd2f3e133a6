/*
 * Edits a list of services, each a day and a part of the day, without keeping any state: a change
 * goes out through onChange as a new array and shows once the parent passes it back. Choices that
 * would make two rows the same are disabled in the dropdowns and refused again on the way out. The
 * buttons keep the list between one row and SERVICE_TIMES_MAX.
 */
import { SERVICE_PARTS, SERVICE_TIMES_MAX } from '@cloud/sundayPosts';
import { WEEKDAYS } from '@shared/utils/zonedTime';
import { Plus, X } from 'lucide-react';
import { Button, DropdownSelect, IconButton } from '@/components/ui';
import { nextServiceSuggestion, sameService } from '@/utils/sundayPosts/times/serviceList';
import type { ServiceTime } from '@/utils/sundayPosts/times/serviceTimes';
import { PART_OF_DAY_LABELS, serviceLabel, WEEKDAY_NAMES } from '@/utils/sundayPosts/wording/postWording';

interface ServiceTimesEditorProps {
  services: readonly ServiceTime[];
  /**
   * Gets the whole new list, not just the service that changed.
   */
  onChange(services: ServiceTime[]): void;
  disabled?: boolean;
  /** Shows what each column is. */
  showLabels?: boolean;
}

export function ServiceTimesEditor({
  services,
  onChange,
  disabled = false,
  showLabels = false,
}: ServiceTimesEditorProps) {
  // The Set drops repeated days, so it is smaller than the list as soon as two services share one:
  // a morning and an evening service on one day give 1 < 2.
  const sharesDay = new Set(services.map(({ day }) => day)).size < services.length;

  return (
    <div className="flex flex-col items-start gap-2">
      {showLabels && (
        <div aria-hidden className="flex gap-2 text-caption text-tertiary">
          <span className="w-36">Day</span>
          <span className="w-32">Time of day</span>
        </div>
      )}
      {services.map((service, index) => {
        // Serves both as what a change is checked against and as the list that is left when this
        // row is removed.
        const others = services.filter((_, other) => other !== index);
        // Judges the row as it would be after the change, against the other rows only. With a
        // morning and an evening service on one day, the first row can't take the evening, but it
        // can still move to a free day.
        const isTaken = (changed: Partial<ServiceTime>) =>
          others.some((other) => sameService(other, { ...service, ...changed }));
        // Checks once more, so a taken choice leaves the list as it was even if a dropdown reports
        // it. Rows keep their order, and the others are passed on unchanged.
        const replace = (changed: Partial<ServiceTime>) =>
          !isTaken(changed) &&
          onChange(services.map((old, at) => (at === index ? { ...old, ...changed } : old)));

        // The key is the label and not the index, so removing a row doesn't hand its elements to
        // the next one. This relies on no two rows being the same, and a row whose label changes
        // is mounted anew.
        return (
          <fieldset
            key={serviceLabel(service)}
            aria-label={`Service ${index + 1}`}
            className="flex items-center gap-2"
          >
            <DropdownSelect
              ariaLabel="Day"
              size="sm"
              className="w-36"
              value={service.day}
              options={WEEKDAYS.map((day) => ({
                value: day,
                label: WEEKDAY_NAMES[day],
                disabled: isTaken({ day }),
              }))}
              onChange={(day) => replace({ day })}
              disabled={disabled}
            />
            <DropdownSelect
              ariaLabel="Time of day"
              size="sm"
              className="w-32"
              value={service.part}
              options={SERVICE_PARTS.map((part) => ({
                value: part,
                label: PART_OF_DAY_LABELS[part],
                disabled: isTaken({ part }),
              }))}
              onChange={(part) => replace({ part })}
              disabled={disabled}
            />
            {services.length > 1 && (
              <IconButton
                icon={X}
                size="sm"
                label={`Remove ${serviceLabel(service)}`}
                disabled={disabled}
                onClick={() => onChange(others)}
              />
            )}
          </fieldset>
        );
      })}
      {services.length < SERVICE_TIMES_MAX && (
        <Button
          variant="ghost"
          size="sm"
          icon={Plus}
          disabled={disabled}
          onClick={() => onChange([...services, nextServiceSuggestion(services)])}
        >
          Add a service
        </Button>
      )}
      {sharesDay && (
        <p className="text-caption text-tertiary">Two services on the same day share one set of posts.</p>
      )}
    </div>
  );
}
