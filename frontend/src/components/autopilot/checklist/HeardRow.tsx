/*
 * Draws what was heard outside the planned items, either as a single verse or as a range that
 * folds. A single verse turns into a question while the store's prompt points at it, and its
 * buttons answer that prompt. Otherwise rows show or delete entries through the history actions,
 * by id. Both kinds compare their ids with the current entry in useHeardVersesStore to mark what
 * is live.
 */
import { countOf } from '@shared/utils/countOf';
import { Check, ChevronRight, X } from 'lucide-react';
import { useState } from 'react';
import { cn, IconButton } from '@/components/ui';
import { deleteHistoryEntry, presentHistoryVerse } from '@/services/autopilot/verses/historyActions';
import { answerPrompt } from '@/services/autopilot/verses/versePrompts';
import { useHeardVersesStore } from '@/stores/autopilot/heardVersesStore';
import { heardCaption } from '@/utils/autopilot/heardCaption';
import { timeOfDay } from '@/utils/autopilot/timeOfDay';
import {
  type RangeEntry,
  type VerseEntry,
  type VerseHistoryEntry,
  verseKeyOf,
} from '@/utils/autopilot/verses/verseHistory';
import { AdditionRow } from './AdditionRow';

/** A longer range starts folded, so that it does not push the service out of sight. */
const LONGEST_OPEN_RANGE = 8;

/**
 * The kind is fixed by the entry and picks one of two components, so each can call its own hooks
 * without breaking React's rule on hook order.
 */
export function HeardRow({ entry }: { entry: VerseHistoryEntry }) {
  return entry.kind === 'range' ? <HeardRangeRow range={entry} /> : <HeardVerseRow verse={entry} />;
}

function HeardVerseRow({ verse }: { verse: VerseEntry }) {
  // Selects a boolean rather than the prompt itself, so a new prompt draws again only the rows
  // whose answer changes.
  const isPrompted = useHeardVersesStore((heard) => heard.prompt?.entryId === verse.id);
  const isLive = useHeardVersesStore((heard) => heard.current?.id === verse.id);
  const title = verseKeyOf(verse.reference);
  // Comes before the normal row, so a verse in question offers neither showing nor removal from
  // here. answerPrompt gets only the answer and no id, which is why these buttons appear just on
  // the entry the prompt names.
  if (isPrompted) {
    return (
      <AdditionRow title={title} caption="Was this verse meant?">
        <IconButton size="xs" icon={Check} label={`Show ${title}`} onClick={() => answerPrompt('confirm')} />
        <IconButton size="xs" icon={X} label={`Dismiss ${title}`} onClick={() => answerPrompt('deny')} />
      </AdditionRow>
    );
  }

  // A verse can be mentioned more than once. One mention gives no hint, since the caption already
  // has the time; three mentions give a hint with three times, joined by commas.
  const { mentions, timestamp, version } = verse;
  return (
    <AdditionRow
      title={title}
      caption={heardCaption({ heardAt: timestamp, times: mentions.length, version })}
      captionHint={mentions.length > 1 ? mentions.map(timeOfDay).join(', ') : undefined}
      isLive={isLive}
      onShow={() => presentHistoryVerse(verse.id)}
      onRemove={() => deleteHistoryEntry(verse.id)}
    />
  );
}

/**
 * The heading removes the range as a whole by its groupId and has no action to show it. Showing is
 * done verse by verse, with the member's own id.
 */
function HeardRangeRow({ range }: { range: RangeEntry }) {
  const { groupId, displayText, members, timestamp } = range;
  // Taken as an id, since the live entry may be any member. While folded, the heading carries the
  // live mark for its members; once open, the mark moves to the member's own button.
  const liveId = useHeardVersesStore((heard) => heard.current?.id);
  // Read only when the row mounts: 8 verses start open, 9 start folded. If members are added
  // later, the fold stays as it was, so a list the user has opened does not close by itself.
  const [isOpen, setOpen] = useState(members.length <= LONGEST_OPEN_RANGE);

  return (
    <>
      <AdditionRow
        title={displayText}
        caption={heardCaption({ heardAt: timestamp, version: members[0]?.version })}
        captionHint={countOf(members.length, 'verse')}
        isLive={!isOpen && members.some(({ id }) => id === liveId)}
        onRemove={() => deleteHistoryEntry(groupId)}
      >
        <IconButton
          size="xs"
          icon={ChevronRight}
          label={`${isOpen ? 'Hide' : 'Show'} ${displayText} verses`}
          title={isOpen ? 'Hide verses' : 'Show verses'}
          aria-expanded={isOpen}
          onClick={() => setOpen(!isOpen)}
          className={cn('aria-expanded:bg-transparent', isOpen && 'rotate-90')}
        />
      </AdditionRow>

      {isOpen && (
        <ul className="mt-0.5 mb-1.5 ml-10 border-l pl-2">
          {members.map((member) => (
            <li key={member.id}>
              <button
                type="button"
                aria-label={`Show ${member.displayText}`}
                aria-current={member.id === liveId || undefined}
                onClick={() => presentHistoryVerse(member.id)}
                className={cn(
                  'flex h-7 w-full items-center gap-2 rounded-sm px-1.5 text-left text-control text-secondary transition-colors hover:bg-hover hover:text-primary',
                  member.id === liveId && 'bg-accent-soft text-primary',
                )}
              >
                <span className="w-5 shrink-0 text-right text-caption text-tertiary tabular-nums">
                  {member.verseNumber}
                </span>
                {member.textUnavailable ? (
                  <em className="truncate">Not available right now</em>
                ) : (
                  <span className="truncate">{member.text}</span>
                )}
              </button>
            </li>
          ))}
        </ul>
      )}
    </>
  );
}
