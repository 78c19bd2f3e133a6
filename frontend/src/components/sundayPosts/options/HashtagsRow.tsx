/*
 * Switches hashtags on or off and edits the church's own list. The list belongs to the parent,
 * which gets a new hashtags object on each change; the text being typed and the reason it was
 * refused live here. Switching off changes enabled alone, so the own tags are still there when it
 * is switched on again. Tags are kept without their '#', which is put back for display.
 */
import { SOCIAL_HASHTAG_RE, SOCIAL_POST_REQUEST_LIMITS } from '@cloud/postWriter';
import { type KeyboardEvent, useState } from 'react';
import { Button, Disclosure, SettingsRow, TextField, ToggleSwitch } from '@/components/ui';
import type { SundayPostsOptions } from '@/utils/sundayPosts/records/postOptions';

/**
 * At this many tags the field and the Add button go away, which is how the limit is kept here.
 */
const MOST_TAGS = SOCIAL_POST_REQUEST_LIMITS.ownHashtags;
const FIELD_CHARS = 31;
const REFUSALS = {
  notAllowed: 'Use letters, numbers and _ only, without spaces.',
  alreadyAdded: 'You already have that one.',
};

type Hashtags = SundayPostsOptions['more']['hashtags'];

interface HashtagsRowProps {
  hashtags: Hashtags;
  onChange(hashtags: Hashtags): void;
  disabled: boolean;
}

export function HashtagsRow({ hashtags, onChange, disabled }: HashtagsRowProps) {
  const { enabled, own } = hashtags;
  const [entry, setEntry] = useState('');
  const [refusal, setRefusal] = useState<keyof typeof REFUSALS | null>(null);

  // Checks the entry step by step. ' #Grace ' becomes typed '#Grace' and tag 'Grace'; if own holds
  // 'grace' it is refused, as case is ignored. A blank entry or a lone '#' is dropped without a
  // message. A refused entry stays in the field to be corrected.
  function add() {
    const typed = entry.trim();
    const tag = typed.replace(/^#/, '');
    if (!tag) return;
    // The pattern sees the text with its '#', if one was typed, not the bare tag.
    if (!SOCIAL_HASHTAG_RE.test(typed)) return setRefusal('notAllowed');
    if (own.some((known) => known.toLowerCase() === tag.toLowerCase())) return setRefusal('alreadyAdded');

    setEntry('');
    onChange({ ...hashtags, own: [...own, tag] });
  }

  function onKeyDown(event: KeyboardEvent) {
    if (event.key !== 'Enter') return;
    // Keeps Enter from submitting a form that may surround the field.
    event.preventDefault();
    add();
  }

  return (
    <SettingsRow
      label="Hashtags"
      description={`Add your church's own, up to ${MOST_TAGS}.`}
      control={
        <ToggleSwitch
          label="Hashtags"
          checked={enabled}
          onChange={(isOn) => onChange({ ...hashtags, enabled: isOn })}
          disabled={disabled}
        />
      }
    >
      <Disclosure id="sundayposts-hashtags" open={enabled}>
        {own.length > 0 && (
          <ul aria-label="Your hashtags" className="mb-2 flex flex-col">
            {own.map((tag) => (
              <li key={tag} className="flex items-center justify-between text-control">
                #{tag}
                <Button
                  variant="text"
                  size="sm"
                  aria-label={`Remove #${tag}`}
                  disabled={disabled}
                  onClick={() => onChange({ ...hashtags, own: own.filter((other) => other !== tag) })}
                >
                  Remove
                </Button>
              </li>
            ))}
          </ul>
        )}
        {own.length < MOST_TAGS && (
          <div className="flex items-start gap-2">
            <TextField
              size="sm"
              aria-label="Add a hashtag"
              placeholder="#YourChurch"
              maxLength={FIELD_CHARS}
              value={entry}
              error={refusal && REFUSALS[refusal]}
              disabled={disabled}
              onKeyDown={onKeyDown}
              onChange={(event) => {
                setEntry(event.target.value);
                // The refusal spoke of the previous text, so any edit takes it away.
                setRefusal(null);
              }}
            />
            <Button variant="secondary" size="sm" disabled={disabled} onClick={add}>
              Add
            </Button>
          </div>
        )}
      </Disclosure>
    </SettingsRow>
  );
}
