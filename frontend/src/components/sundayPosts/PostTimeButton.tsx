/*
 * Shows a post's time as a button that opens a small form for changing it. The form works with a
 * day and a time on the clock of the given time zone, and checkPostTime turns them into a due time
 * or a refusal. A valid change goes to the caller through onChange; this code saves nothing
 * itself. Closing the popover by any of its ways returns focus to the button.
 */
import { addDays } from '@shared/utils/zonedTime';
import { CalendarClock } from 'lucide-react';
import { type FormEvent, useEffect, useId, useRef, useState } from 'react';
import { Button, Popover, TextField } from '@/components/ui';
import { dateOfDay, dayAt, dayOfDate } from '@/utils/sundayPosts/times/calendarDay';
import {
  checkPostTime,
  MOST_DAYS_AHEAD,
  type TimeRefusal,
  type WallTime,
  wallTimeOf,
} from '@/utils/sundayPosts/times/checkPostTime';
import { formatPostDayHour, formatPostDayTime } from '@/utils/sundayPosts/wording/postWording';

const MIN_LEAD_MINUTES = 5;
const TITLE = 'Change when it posts';
const NO_TIME = 'No time yet';

/**
 * A gap is a time that the clock never shows: where it jumps from 02:00 to 03:00, 02:30 does not
 * exist that day.
 */
const refusalText = (refusal: TimeRefusal, minLeadMinutes: number) =>
  ({
    missing: 'Pick a day and a time.',
    gap: 'The clocks go forward then, so that time is skipped. Pick another.',
    tooSoon: `Pick a time at least ${minLeadMinutes} minutes from now.`,
    tooFar: 'Pick a day within the next 400 days.',
  })[refusal];

interface ChangeTimeFormProps {
  initial: WallTime;
  timeZone: string | null;
  minLeadMinutes: number;
  onSave(dueAt: string): void;
  onCancel(): void;
}

/**
 * Mounted while the popover is open, so each opening starts from the post's present time and
 * without an old refusal.
 */
function ChangeTimeForm({ initial, timeZone, minLeadMinutes, onSave, onCancel }: ChangeTimeFormProps) {
  const [wallTime, setWallTime] = useState(initial);
  const [refusal, setRefusal] = useState<TimeRefusal | null>(null);
  // Today in the given time zone, fixed when the form opens. Both limits of the day field are
  // reckoned from it, so they stay put even if midnight passes meanwhile.
  const [earliest] = useState(() => dayAt(Date.now(), timeZone));
  const errorId = useId();
  const invalid = refusal ? ({ 'aria-invalid': true, 'aria-describedby': errorId } as const) : {};

  // A refusal was about the earlier values, so it goes as soon as either field changes. The new
  // values are checked at the next submit.
  function change(changed: Partial<WallTime>) {
    setWallTime({ ...wallTime, ...changed });
    setRefusal(null);
  }

  function submit(event: FormEvent) {
    event.preventDefault();
    // Saving without a change counts as cancelling. A post whose own time is already too near can
    // thus be closed without a refusal, and the caller gets no needless save.
    if (wallTime.date === initial.date && wallTime.time === initial.time) return onCancel();

    // Takes the clock at submit, not at opening. With a lead of 5 minutes, 9:10 is fine at 9:00,
    // but at 9:06 it leaves 4 minutes and is too soon.
    const checked = checkPostTime(wallTime, { timeZone, minLeadMinutes, nowMs: Date.now() });
    if ('dueAt' in checked) onSave(checked.dueAt);
    else setRefusal(checked.refusal);
  }

  return (
    // The form says itself what is wrong with a day or a time.
    <form noValidate onSubmit={submit} className="flex flex-col gap-3 p-3">
      <h3 className="text-small font-semibold">{TITLE}</h3>
      <div className="flex gap-2">
        <TextField
          type="date"
          label="Day"
          autoFocus
          min={earliest}
          max={dayOfDate(addDays(dateOfDay(earliest), MOST_DAYS_AHEAD))}
          value={wallTime.date}
          onChange={(event) => change({ date: event.target.value })}
          {...invalid}
          className="flex-1"
        />
        <TextField
          type="time"
          label="Time"
          value={wallTime.time}
          onChange={(event) => change({ time: event.target.value })}
          {...invalid}
        />
      </div>
      {refusal && (
        <p id={errorId} role="alert" className="text-caption text-error">
          {refusalText(refusal, minLeadMinutes)}
        </p>
      )}
      <div className="flex justify-end gap-2">
        <Button variant="ghost" size="sm" onClick={onCancel}>
          Cancel
        </Button>
        <Button type="submit" size="sm">
          Save time
        </Button>
      </div>
    </form>
  );
}

interface PostTimeButtonProps {
  dueAt: string;
  timeZone: string | null;
  onChange(dueAt: string): void;
  disabled?: boolean;
  minLeadMinutes?: number;
  look?: 'bar' | 'card';
  dataTour?: string;
}

/** Shows when a post goes out, on the church's clock, and lets that be changed. */
export function PostTimeButton({
  dueAt,
  timeZone,
  onChange,
  disabled = false,
  minLeadMinutes = MIN_LEAD_MINUTES,
  look = 'bar',
  dataTour,
}: PostTimeButtonProps) {
  const buttonRef = useRef<HTMLButtonElement>(null);
  const [isOpen, setOpen] = useState(false);
  const when = formatPostDayTime(dueAt, timeZone);
  // An empty text means that there is no time to change, so the button is disabled whatever the
  // caller asks.
  const isDisabled = disabled || !when;

  // The popover is already hidden while disabled. Clearing the state as well keeps it from
  // springing open by itself once the button is enabled again.
  useEffect(() => {
    if (isDisabled) setOpen(false);
  }, [isDisabled]);

  function close() {
    setOpen(false);
    buttonRef.current?.focus({ preventScroll: true });
  }

  return (
    <>
      <Button
        ref={buttonRef}
        variant={look === 'card' ? 'ghost' : 'secondary'}
        size="sm"
        fullWidth={look === 'card'}
        icon={look === 'bar' ? CalendarClock : undefined}
        title={TITLE}
        aria-label={when ? `${when}. ${TITLE}` : NO_TIME}
        aria-expanded={isOpen}
        data-tour={dataTour}
        disabled={isDisabled}
        onClick={() => setOpen(!isOpen)}
        className={look === 'card' ? 'h-[1.75rem] justify-start px-1.5 font-medium' : 'px-2'}
      >
        <span className="truncate">{formatPostDayHour(dueAt, timeZone) || NO_TIME}</span>
      </Button>
      <Popover
        isOpen={isOpen && !isDisabled}
        onClose={close}
        triggerRef={buttonRef}
        minWidth={300}
        ariaLabel={TITLE}
      >
        {isOpen && (
          <ChangeTimeForm
            initial={wallTimeOf(dueAt, timeZone)}
            {...{ timeZone, minLeadMinutes }}
            onCancel={close}
            onSave={(changed) => {
              // Hands over the new time first, then closes and returns focus. A caller that
              // disables this button while it saves would lose that focus.
              onChange(changed);
              close();
            }}
          />
        )}
      </Popover>
    </>
  );
}
