/*
 * Lets the posting days and time be left open or set by hand. The schedule prop decides which:
 * null means they are picked for the church, an object brings up the day boxes and the time list.
 * Each change goes out through onChange as a complete schedule or as null, and the last object
 * seen is kept so that switching away and back restores it.
 */
import { useState } from 'react';
import { Checkbox, DropdownSelect, SegmentedControl, SettingsRow } from '@/components/ui';
import { type PostingSchedule, SCHEDULE_DAYS } from '@/utils/sundayPosts/times/postingTimes';
import {
  formatClockTime,
  POSTING_TIME_OPTIONS,
  WEEKDAY_NAMES,
} from '@/utils/sundayPosts/wording/postWording';

type Schedule = NonNullable<PostingSchedule>;

const DEFAULT_SCHEDULE: Schedule = { days: ['mon', 'wed', 'fri'], time: '12:00' };
const CHOICES = [
  { value: 'pick', label: 'Pick for me' },
  { value: 'choose', label: 'Choose' },
] as const;

interface DaysAndTimeRowProps {
  schedule: PostingSchedule;
  onChange(schedule: PostingSchedule): void;
  disabled: boolean;
}

/**
 * Adds a stored time that isn't among the standard options, so that the list has an entry for it.
 * Values are compared as text, which gives clock order as long as they are zero-padded, like
 * '09:30' before '12:00'. toSorted returns a new array, so the shared POSTING_TIME_OPTIONS keeps
 * its order.
 */
function timesWith(time: string) {
  const known = POSTING_TIME_OPTIONS.some(({ value }) => value === time);
  const all = known
    ? POSTING_TIME_OPTIONS
    : [...POSTING_TIME_OPTIONS, { value: time, label: formatClockTime(time) }];
  return all.toSorted((a, b) => (a.value < b.value ? -1 : 1));
}

export function DaysAndTimeRow({ schedule, onChange, disabled }: DaysAndTimeRowProps) {
  /** Comes back when the church chooses again. */
  const [remembered, setRemembered] = useState<Schedule>(schedule ?? DEFAULT_SCHEDULE);
  // Setting state while rendering makes React render again at once, and the comparison by
  // reference ends that loop. Null is skipped so that the last real schedule survives.
  if (schedule && schedule !== remembered) setRemembered(schedule);

  return (
    <SettingsRow
      label="Days and time"
      description="The days and time each post is planned for."
      control={
        <fieldset disabled={disabled} className="min-w-0 disabled:opacity-50">
          <SegmentedControl
            ariaLabel="Days and time"
            options={CHOICES}
            value={schedule ? 'choose' : 'pick'}
            onChange={(choice) => onChange(choice === 'choose' ? remembered : null)}
          />
        </fieldset>
      }
    >
      {schedule && (
        <>
          <div className="grid grid-cols-4 gap-2">
            {SCHEDULE_DAYS.map((day) => {
              // The last ticked day can't be unticked, so days is never emptied here. Filtering
              // SCHEDULE_DAYS keeps its order however the boxes are clicked.
              const isOn = schedule.days.includes(day);
              return (
                <Checkbox
                  key={day}
                  label={WEEKDAY_NAMES[day]}
                  checked={isOn}
                  disabled={disabled || (isOn && schedule.days.length === 1)}
                  onChange={(checked) =>
                    onChange({
                      ...schedule,
                      days: SCHEDULE_DAYS.filter((id) => (id === day ? checked : schedule.days.includes(id))),
                    })
                  }
                />
              );
            })}
          </div>
          <div className="flex items-center justify-between text-control">
            Time
            <DropdownSelect
              ariaLabel="Time"
              size="sm"
              value={schedule.time}
              options={timesWith(schedule.time)}
              onChange={(time) => onChange({ ...schedule, time })}
              disabled={disabled}
            />
          </div>
        </>
      )}
    </SettingsRow>
  );
}
