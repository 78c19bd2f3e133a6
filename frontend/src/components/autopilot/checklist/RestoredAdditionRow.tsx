/*
 * Draws one heard verse from its reference and the time it was heard, with a remove button that
 * appears on hover or keyboard focus. Confirming hands the id to serviceLedger; the row does not
 * hide itself.
 */
import { BookOpen } from 'lucide-react';
import { ConfirmRemoveButton } from '@/components/ui';
import { serviceLedger } from '@/services/autopilot/ServiceLedgerClient';

/**
 * Hour and two-digit minute without seconds, so five past nine reads 9:05 and not 9:5. The
 * undefined locale passed along with it means the default of the runtime.
 */
const TIME_OF_DAY: Intl.DateTimeFormatOptions = { hour: 'numeric', minute: '2-digit' };

interface RestoredAdditionRowProps {
  id: string;
  reference: string;
  /**
   * Milliseconds since the epoch, as new Date takes it.
   */
  heardAt: number;
}

/** A verse outside the plan that was heard before the program stopped. */
export function RestoredAdditionRow({ id, reference, heardAt }: RestoredAdditionRowProps) {
  return (
    <div className="group/row flex h-11 items-center gap-1 rounded-md pr-1 pl-4 transition-colors hover:bg-hover">
      <span className="grid size-8 shrink-0 place-items-center text-verse">
        <BookOpen size={18} />
      </span>
      <div className="flex min-w-0 flex-1 flex-col">
        <span className="truncate text-control font-medium">{reference}</span>
        <span className="text-caption text-tertiary">
          Heard at {new Date(heardAt).toLocaleTimeString(undefined, TIME_OF_DAY)}
        </span>
      </div>
      <ConfirmRemoveButton
        label={reference}
        iconSize={14}
        onConfirm={() => serviceLedger.removeAddition(id)}
        className="opacity-0 transition-opacity group-focus-within/row:opacity-100 group-hover/row:opacity-100"
      />
    </div>
  );
}
