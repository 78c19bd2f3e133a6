/*
 * Shows one slide large, with a switch between the main and online screens, step buttons and a
 * status bar. The slide is merged with its preset into nodes for both screens; the chosen ones go
 * to the canvas, while the texts of the other are measured out of sight. Edits come back by text
 * role and are saved under the slide's key. Canvas and fit reports are both tied to a key of slide
 * and screen, so neither carries over to the next view. Typing is possible on the main screen of
 * an editable card.
 */
import { PROJECTOR_CANVAS_SIZE } from '@shared/presets/canvas';
import { TEXT_ROLE_IDS, type TextRole } from '@shared/presets/roles/textRole';
import { ChevronLeft, ChevronRight } from 'lucide-react';
import { useEffect, useMemo, useRef, useState } from 'react';
import { Button, cn, IconButton, SegmentedControl } from '@/components/ui';
import { type FitReport, isShownText, toPixelNodes, useFitReports } from '@/hooks/slides/useFitReports';
import { useSlidePreset } from '@/hooks/slides/useSlidePreset';
import { useSlideWords } from '@/hooks/slides/useSlideWords';
import { useStageMotion } from '@/hooks/slides/useStageMotion';
import { useStepKeys } from '@/hooks/slides/useStepKeys';
import { boxRoleOf } from '@/services/slides/editor/boxRoles';
import { someWordsHidden } from '@/services/slides/editor/cardTexts';
import type { DeckEditing } from '@/services/slides/editor/DeckEditing';
import { allowedSlideOps } from '@/services/slides/editor/deckOps';
import type { SlideCard, SlideDeckView } from '@/services/slides/editor/deckView';
import { buildMergedData } from '@/stores/presets/slideMerge';
import { DeckSlidePicture } from '../DeckSlidePicture';
import { endInlineEdit, findCardPicture } from '../editorDom';
import { LayoutControl } from '../layouts/LayoutControl';
import { SlideActions } from './SlideActions';
import { SlideContentCanvas } from './SlideContentCanvas';
import { StatusLines } from './StatusLines';

const SCREENS = [
  { value: 'main', label: 'Main screen' },
  { value: 'online', label: 'Online screen' },
] as const;

/**
 * Text roles without a matching box. They are locked on the canvas because saveText would have
 * nowhere to store their words.
 */
const READ_ONLY_ROLES = new Set(TEXT_ROLE_IDS.filter((role) => !boxRoleOf(role)));

const BAR = 'flex h-14 shrink-0 items-center gap-3 px-5';
/** The largest 16:9 box that leaves room for the two round buttons. */
const STAGE_WIDTH = 'max(280px, min(100cqw - 136px, 100cqh * 16 / 9))';

/**
 * The card must be the very object held in deck.cards, since its position is found by identity.
 */
interface OpenSlideViewProps {
  editing: DeckEditing;
  deck: SlideDeckView;
  card: SlideCard;
  isClosing: boolean;
  growsFromCard: boolean;
  onDone(): void;
}

/** One slide, large, to be typed into. */
export function OpenSlideView({ editing, deck, card, isClosing, growsFromCard, onDone }: OpenSlideViewProps) {
  const { key } = card;
  const slide = useSlideWords(card.slide);
  const viewRef = useRef<HTMLElement>(null);
  const stageRef = useRef<HTMLDivElement>(null);
  const [screen, setScreen] = useState<'main' | 'online'>('main');
  // Reports are stored with the canvas they came from. After a step or a screen change the old
  // ones no longer match and count as none until the new canvas reports.
  const [fitted, setFitted] = useState<{ canvasKey: string; reports: FitReport[] }>();
  // Also the React key of the canvas: going from "a:main" to "a:online" or "b:main" mounts a new
  // one, so an edit in progress does not live on in another slide.
  const canvasKey = `${key}:${screen}`;

  const preset = useSlidePreset(slide);
  // The online screen is a preview, even for a card that can be edited.
  const isTypeable = card.editable && screen === 'main';
  const merged = useMemo(
    () => preset && buildMergedData(preset, slide, isTypeable),
    [preset, slide, isTypeable],
  );
  // An online screen without nodes of its own shows the main ones. Until the merge exists the list
  // is empty.
  const nodes = (screen === 'online' && merged?.online.length ? merged.online : merged?.main) ?? [];
  // Unlike the line above, this has no fallback: an empty online list yields no texts and so no
  // second report about the same words.
  const unseenNodes = merged?.[screen === 'online' ? 'main' : 'online'];
  // Kept stable between renders, and measured at the projector's canvas size, which is also the
  // canvas component's default.
  const unseenTexts = useMemo(
    () => toPixelNodes(unseenNodes ?? [], PROJECTOR_CANVAS_SIZE).filter(isShownText),
    [unseenNodes],
  );
  const [unseenFits, setUnseenFits] = useState<FitReport[]>([]);

  const index = deck.cards.indexOf(card);
  const counter = `Slide ${index + 1} of ${deck.cards.length}${card.hidden ? ' · Hidden' : ''}`;
  const fade = isClosing ? 'animate-fade-out' : 'animate-fade-in';

  // Ends the inline edit before the selection moves, while the slide being typed into is still the
  // selected one. Past either end there is no card, so the edit ends and the selection stays.
  function step(by: number) {
    const next = deck.cards[index + by];
    endInlineEdit();
    if (next) editing.select(next.key);
  }

  // Translates the canvas's text role into the deck's box role. The key is the one of the render
  // that made this function, not whichever slide is selected later.
  function saveText({ role, text }: { role: TextRole; text: string }) {
    const box = boxRoleOf(role);
    if (box) void editing.runOp({ type: 'setText', key, role: box, text });
  }

  useFitReports(unseenTexts, setUnseenFits);
  // The card's picture is passed as a function, so it is looked up when the motion needs it and
  // for the slide shown by then.
  useStageMotion(stageRef, { isClosing, growsFromCard, findCard: () => findCardPicture(key) });
  useStepKeys(!isClosing, step);

  // Moves focus into the view when it opens, and again if a closing is called off. Stepping to
  // another slide does not trigger it.
  useEffect(() => {
    if (!isClosing) viewRef.current?.focus({ preventScroll: true });
  }, [isClosing]);

  // The row around the stage ignores the pointer, so clicks beside the slide reach the backdrop
  // and close the view. The step buttons therefore have to turn pointer events back on.
  const stepButton = {
    variant: 'outlined',
    className: cn('pointer-events-auto rounded-full bg-surface-2', fade),
  } as const;

  return (
    <section
      ref={viewRef}
      aria-label={counter}
      tabIndex={-1}
      inert={isClosing}
      className="absolute inset-0 z-(--z-raised) flex flex-col outline-none"
    >
      {/* A click needs its press and its release here, so a selection dragged off the slide closes nothing. */}
      <div aria-hidden onClick={onDone} className={cn('absolute inset-0 -z-1 bg-surface-0', fade)} />

      <div className={cn(BAR, fade)}>
        <h3 className="flex-1 text-small font-semibold">{counter}</h3>
        <LayoutControl
          key={key}
          editing={editing}
          card={card}
          look="button"
          disabled={!allowedSlideOps(deck, card).setLayout}
        />
        <SegmentedControl
          ariaLabel="Screen"
          options={SCREENS}
          value={screen}
          onChange={(chosen) => setScreen(chosen)}
        />
      </div>

      <div className="pointer-events-none flex min-h-0 flex-1 items-center justify-center gap-3.5 [container-type:size]">
        <IconButton
          {...stepButton}
          icon={ChevronLeft}
          label="Previous slide"
          data-tour="slideeditor.prev-slide"
          disabled={index === 0}
          onClick={() => step(-1)}
        />
        <div
          ref={stageRef}
          data-tour="slideeditor.slide"
          style={{ width: STAGE_WIDTH }}
          className="pointer-events-auto relative aspect-video rounded-md bg-screen shadow-popover"
        >
          {slide.kind === 'media' && <DeckSlidePicture slide={slide} />}
          {merged && (
            <SlideContentCanvas
              key={canvasKey}
              nodes={nodes}
              canvasBackground={merged.canvas}
              readOnlyNodeIds={isTypeable ? undefined : new Set(nodes.map(({ id }) => id))}
              readOnlyRoles={READ_ONLY_ROLES}
              onFitChange={(reports) => setFitted({ canvasKey, reports })}
              onTextEdit={saveText}
            />
          )}
        </div>
        <IconButton
          {...stepButton}
          icon={ChevronRight}
          label="Next slide"
          data-tour="slideeditor.next-slide"
          disabled={index === deck.cards.length - 1}
          onClick={() => step(1)}
        />
      </div>

      <div className={cn(BAR, 'h-16', fade)}>
        <SlideActions editing={editing} deck={deck} card={card} />
        <StatusLines
          card={card}
          fits={fitted?.canvasKey === canvasKey ? fitted.reports : []}
          unseenFits={unseenFits}
          isOnline={screen === 'online'}
          wordsHidden={merged !== undefined && someWordsHidden(slide, merged.main)}
        />
        <Button data-tour="slideeditor.slide-done" onClick={onDone}>
          Done
        </Button>
      </div>
    </section>
  );
}
