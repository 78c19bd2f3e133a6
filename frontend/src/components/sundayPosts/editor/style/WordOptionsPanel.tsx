/*
 * Draws a side column where a wording is picked: the present one first, then the offered ones,
 * with a button for more at the foot. It holds no state of its own. The choices and the calls that
 * pick or close come in through wordOptions, while words and caption tell what the post says now
 * and so which card is marked. With showPictureWords off, the words on the picture are neither
 * shown nor compared.
 */
import { X } from 'lucide-react';
import { Button, IconButton } from '@/components/ui';
import type { OtherWords } from '@/hooks/sundayPosts/editor/useOtherWords';
import { EDIT_POST_TEXTS as TEXTS } from '@/utils/sundayPosts/editor/postEditTexts';

interface WordOptionProps {
  isCurrent?: boolean;
  /** The words on the picture, where they are part of the choice. */
  words?: string;
  caption: string;
  isSelected: boolean;
  disabled: boolean;
  onPick(): void;
}

/**
 * Leaving words undefined drops both small labels and shows the caption alone. An empty string
 * still counts as words and keeps the labels. Line breaks in the texts survive through
 * whitespace-pre-wrap.
 */
function WordOption({ isCurrent = false, words, caption, isSelected, disabled, onPick }: WordOptionProps) {
  return (
    <button
      type="button"
      aria-pressed={isSelected}
      disabled={disabled}
      onClick={onPick}
      className="flex flex-col gap-2 rounded-md border border-default bg-surface-2 p-3 text-left text-control whitespace-pre-wrap enabled:hover:border-strong aria-pressed:border-accent aria-pressed:bg-accent-soft disabled:opacity-60"
    >
      {isCurrent && <span className="eyebrow">{TEXTS.currentWords}</span>}
      {words !== undefined && (
        <span>
          <span className="block text-caption text-tertiary">{TEXTS.onThePicture}</span>
          {words}
        </span>
      )}
      <span>
        {words !== undefined && (
          <span className="block text-caption text-tertiary">{TEXTS.captionLabel}</span>
        )}
        {caption}
      </span>
    </button>
  );
}

interface WordOptionsPanelProps {
  wordOptions: OtherWords;
  words: string;
  caption: string;
  showPictureWords: boolean;
  isAsking: boolean;
  disabled: boolean;
  onShowMore(): void;
}

/** Other wordings of the post, in place of the style panel. */
export function WordOptionsPanel(props: WordOptionsPanelProps) {
  const { wordOptions, words, caption, showPictureWords, isAsking, disabled, onShowMore } = props;
  const { current, options, pick, pickCurrent, close } = wordOptions;
  // Without a current wording there is nothing to go back to and nothing to fill an option's gaps
  // from, so the panel draws nothing.
  if (!current) return null;

  // Compares texts, not a remembered choice, so a caption edited to something else leaves no card
  // pressed, and two cards with equal texts would both be pressed.
  const isChosen = (picked: { words: string; caption: string }) =>
    picked.caption === caption && (!showPictureWords || picked.words === words);

  return (
    <aside aria-label={TEXTS.wordOptionsLabel} className="flex w-65 shrink-0 flex-col border-l">
      <div className="flex h-11 shrink-0 items-center justify-between pr-2 pl-3">
        <h3 className="text-small font-semibold">{TEXTS.wordOptionsHeading}</h3>
        <IconButton icon={X} size="sm" label={TEXTS.wordOptionsClose} onClick={close} />
      </div>
      <p className="px-3 pb-2 text-caption text-tertiary">{TEXTS.wordOptionsHint}</p>
      <div
        role="group"
        aria-label={TEXTS.wordOptionsLabel}
        data-tour="sundayposts.word-options"
        className="flex min-h-0 flex-1 flex-col gap-2 overflow-y-auto px-3 pb-3"
      >
        <WordOption
          isCurrent
          words={showPictureWords ? current.words : undefined}
          caption={current.caption}
          isSelected={isChosen(current)}
          disabled={disabled}
          onPick={pickCurrent}
        />
        {options.map((option) => {
          // An option without pictureText borrows the words of current, not the words prop, which
          // may have changed since. With current words 'Hope' and an option that has just the
          // caption 'Join us', the card stands for 'Hope' with 'Join us'. pick still gets the
          // option itself, not this filled-in pair.
          const offered = { words: option.pictureText ?? current.words, caption: option.caption };
          return (
            <WordOption
              key={`${offered.words} ${offered.caption}`}
              words={showPictureWords ? offered.words : undefined}
              caption={offered.caption}
              isSelected={isChosen(offered)}
              disabled={disabled}
              onPick={() => pick(option)}
            />
          );
        })}
      </div>
      <div className="border-t p-3">
        <Button
          variant="secondary"
          size="sm"
          fullWidth
          loading={isAsking}
          disabled={disabled}
          onClick={onShowMore}
        >
          {TEXTS.showThreeMore}
        </Button>
      </div>
    </aside>
  );
}
