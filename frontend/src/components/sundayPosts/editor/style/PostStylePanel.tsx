/*
 * Gathers the controls for a post picture's style, text colour, font, word position, shadow,
 * credit line and church name. Values come from the draft, and choices go back through the draft's
 * own setters, so the panel holds no copy of the design. The one exception is the credit line,
 * which keeps its text locally until it is committed. Readability of the shadow is found by
 * building the picture's template from the present design. Without a design nothing is drawn.
 */
import { MAX_REFERENCE_CHARS } from '@cloud/sundayPosts';
import { useMemo, useState } from 'react';
import { TextField, ToggleSwitch } from '@/components/ui';
import { type PostEditDraft, tidiedReference } from '@/hooks/sundayPosts/editor/usePostEditDraft';
import {
  backgroundFor,
  listPostStyles,
  styleKeyOf,
} from '@/services/sundayPosts/backgrounds/postBackgrounds';
import { geometryOfDesign } from '@/services/sundayPosts/editor/wordsSpot';
import { templateInputOf } from '@/services/sundayPosts/making/renderPostPicture';
import { usePostBackgroundsStore } from '@/stores/sundayPosts/postBackgroundsStore';
import { EDIT_POST_TEXTS as TEXTS } from '@/utils/sundayPosts/editor/postEditTexts';
import { buildPostTemplateAndLift } from '@/utils/sundayPosts/picture/buildPostTemplate';
import { type PostType, WORDS_COLOURS, type WordsColour } from '@/utils/sundayPosts/picture/postPicture';
import { wordsSpotId } from '@/utils/sundayPosts/picture/postWords';
import { AUTO_LIFT, type TextLift } from '@/utils/sundayPosts/picture/textLift';
import { TextShadowChooser } from '../../TextShadowChooser';
import { FontPicker } from './FontPicker';
import { StylePicker } from './StylePicker';
import { StyleSection } from './StyleSection';
import { WordsPositionPicker } from './WordsPositionPicker';

/**
 * Keyed by the kind of lift, for the value shown in the shadow section's heading.
 */
const SHADOW_NAMES = { none: TEXTS.liftNone, auto: TEXTS.liftAuto, custom: TEXTS.liftCustom };
/** Automatic words are white or charcoal, as the picture needs. */
const AUTO_HALVES = ['#FFFFFF', '#1F1F1F'] as const;

interface TextColourPickerProps {
  value: WordsColour;
  onChange(colour: WordsColour): void;
  disabled: boolean;
}

/**
 * The buttons act as a single choice: the one whose id equals the value is pressed, and pressing
 * it again reports the same id.
 */
function TextColourPicker({ value, onChange, disabled }: TextColourPickerProps) {
  return (
    <div
      role="group"
      aria-label={TEXTS.textColourHeading}
      data-tour="sundayposts.text-colour"
      className="grid grid-cols-5 gap-1"
    >
      {WORDS_COLOURS.map(({ id, name, hex }) => {
        // Both colour stops stand at 50%, which gives a sharp edge instead of a blend. A colour
        // with a hex fills both halves alike; one without shows half white and half charcoal.
        const [left, right] = hex ? [hex, hex] : AUTO_HALVES;
        return (
          <button
            key={id}
            type="button"
            aria-pressed={id === value}
            disabled={disabled}
            onClick={() => onChange(id)}
            className="group flex flex-col items-center gap-1 rounded-sm py-1.5 text-micro text-secondary enabled:hover:bg-hover aria-pressed:font-semibold aria-pressed:text-primary disabled:opacity-50"
          >
            <span
              className="size-6 rounded-full border border-strong outline-offset-2 group-aria-pressed:outline-2 group-aria-pressed:outline-accent"
              style={{ background: `linear-gradient(90deg, ${left} 50%, ${right} 50%)` }}
            />
            {name}
          </button>
        );
      })}
    </div>
  );
}

interface CreditLineInputProps {
  value: string;
  onCommit(text: string): void;
  disabled: boolean;
}

/** Give it another key when the stored line changes. */
function CreditLineInput({ value, onCommit, disabled }: CreditLineInputProps) {
  // The value is read on mount alone, so a later change from outside does not reach the field
  // unless the key changes too.
  const [text, setText] = useState(value);

  // Runs on Enter and again on blur, so onCommit must bear being called twice in a row. It
  // receives the text as typed, while the field then shows the tidied form. If tidying leaves
  // nothing, the field goes back to the stored value.
  function commit() {
    onCommit(text);
    setText(tidiedReference(text) || value);
  }

  return (
    <TextField
      size="sm"
      aria-label={TEXTS.creditLineLabel}
      data-tour="sundayposts.credit-line"
      data-commits-late
      maxLength={MAX_REFERENCE_CHARS}
      value={text}
      disabled={disabled}
      onChange={(event) => setText(event.target.value)}
      onBlur={commit}
      onKeyDown={(event) => event.key === 'Enter' && commit()}
    />
  );
}

interface PostStylePanelProps {
  postId: string;
  postType: PostType;
  draft: PostEditDraft;
  /**
   * Null leaves out the row with the church name switch.
   */
  churchName: string | null;
  disabled: boolean;
}

/** Everything about the look of the picture that can be chosen. */
export function PostStylePanel({ postId, postType, draft, churchName, disabled }: PostStylePanelProps) {
  const { design, words, lift } = draft;
  // Taken without a selector, so any change in this store renders the panel again and refreshes
  // the styles listed below.
  const backgrounds = usePostBackgroundsStore();

  // Memoised because it builds a template, which needn't be repeated on renders that change none
  // of these inputs. The backgrounds value is not read inside; it is a dependency so that the
  // reading is made afresh when the store changes.
  const reading = useMemo(() => {
    if (!design) return null;
    // A design without a background id gives undefined, and the template input is then made
    // without a background.
    const background = design.backgroundId ? backgroundFor(design.backgroundId, design.size) : undefined;
    const input = templateInputOf(
      { type: postType, design, words, churchName: churchName ?? undefined },
      background,
    );
    // Builds the template with the lift being tried and keeps just the resolved lift, so a lift
    // can be tested without changing the draft.
    const liftOf = (tried: TextLift) => buildPostTemplateAndLift({ ...input, lift: tried }).lift;
    // An automatic lift counts as readable without a test; the other kinds are tried against the
    // present picture.
    return {
      isReadable: lift.kind === 'auto' || liftOf(lift).isReadable,
      // Left as a function so that the second template is built only when the chooser asks for a
      // starting amount.
      autoAmount: () => liftOf(AUTO_LIFT).amount,
    };
  }, [design, words, lift, churchName, postType, backgrounds]);

  // Stands after the hooks, since React needs the same hooks to run in every render. The reading
  // is null just when the design is, so the second test serves the type checker.
  if (!design || !reading) return null;

  const styles = listPostStyles();
  // Undefined when the background belongs to no listed style; the section then has no value in its
  // heading.
  const style = styles.find(({ key }) => key === styleKeyOf(design.backgroundId));
  // A design that names no colour counts as automatic.
  const colour = WORDS_COLOURS.find(({ id }) => id === (design.wordsColour ?? 'auto'));
  // Used for the name of the spot as well as by the position picker, so the two agree.
  const geometry = geometryOfDesign(postType, design, words);
  const spot = wordsSpotId({ position: geometry.position, side: geometry.side ?? 'center' });
  // The order matters: a place set by hand wins over the automatic spot, which wins over a named
  // one. With wordsAt set and spotAuto true, the heading still reads as custom.
  const position = design.wordsAt
    ? TEXTS.positionCustom
    : design.spotAuto
      ? TEXTS.positionAuto
      : TEXTS.positionNames[spot];

  // Style and text colour appear only when there are styles to list. The credit line input is
  // keyed by the stored reference, so a new reference mounts a new input holding the new text.
  return (
    <aside
      aria-label={TEXTS.stylePanelLabel}
      data-tour="sundayposts.style-panel"
      className="w-65 shrink-0 overflow-y-auto border-l [scrollbar-gutter:stable]"
    >
      {styles.length > 0 && (
        <>
          <StyleSection
            id="style"
            title={TEXTS.styleHeading}
            value={style?.name}
            dataTour="sundayposts.section-style"
          >
            <StylePicker
              {...{ postId, disabled }}
              backgroundId={design.backgroundId}
              onPick={draft.setBackground}
            />
          </StyleSection>
          <StyleSection
            id="text-colour"
            title={TEXTS.textColourHeading}
            value={colour?.name}
            dataTour="sundayposts.section-text-colour"
          >
            <TextColourPicker
              value={colour?.id ?? 'auto'}
              onChange={draft.setWordsColour}
              disabled={disabled}
            />
          </StyleSection>
        </>
      )}
      <StyleSection
        id="font"
        title={TEXTS.fontHeading}
        value={design.font ?? TEXTS.fontDefault}
        lazy
        dataTour="sundayposts.section-font"
      >
        <FontPicker value={design.font} onPick={draft.setFont} disabled={disabled} />
      </StyleSection>
      <StyleSection
        id="position"
        title={TEXTS.positionHeading}
        value={position}
        dataTour="sundayposts.section-position"
      >
        <WordsPositionPicker
          geometry={geometry}
          isDragged={design.wordsAt !== undefined}
          isAuto={design.spotAuto ?? false}
          disabled={disabled}
          onPick={draft.pickSpot}
          onBest={draft.pickBestSpot}
        />
      </StyleSection>
      <StyleSection
        id="text-shadow"
        title={TEXTS.liftHeading}
        value={SHADOW_NAMES[lift.kind]}
        dataTour="sundayposts.section-shadow"
      >
        <div data-tour="sundayposts.lift">
          <TextShadowChooser
            value={lift}
            onChange={draft.setLift}
            onPreview={draft.previewLift}
            startAmount={reading.autoAmount}
            note={reading.isReadable ? undefined : TEXTS.liftUnreadable}
            ariaLabel={TEXTS.liftHeading}
            amountTour="sundayposts.lift-amount"
            disabled={disabled}
          />
        </div>
      </StyleSection>
      {/* A song's picture names the song in its words. */}
      {postType !== 'song' && (
        <StyleSection
          id="credit-line"
          title={TEXTS.creditLineLabel}
          dataTour="sundayposts.section-credit-line"
        >
          <CreditLineInput
            key={design.reference}
            value={design.reference}
            onCommit={draft.setReference}
            disabled={disabled}
          />
        </StyleSection>
      )}
      {churchName && (
        <div
          data-tour="sundayposts.church-name-line"
          className="flex h-10 items-center justify-between px-3 text-control font-medium"
        >
          {TEXTS.churchNameLabel}
          <ToggleSwitch
            label={TEXTS.churchNameLabel}
            checked={design.churchNameLine}
            onChange={draft.setChurchNameLine}
            disabled={disabled}
          />
        </div>
      )}
    </aside>
  );
}
