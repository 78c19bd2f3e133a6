/*
 * Shows the post's picture live and lets its words be typed into, dragged and resized, and its
 * logo moved. The template and the draft's words make the nodes on the canvas; edits go back to
 * the draft, which returns as new props. Over the canvas lie the guides, the logo target, the
 * words overlay and the snap toggle, placed in fractions of the canvas so that they fit at any
 * size. Zones tell which part the user is at, and dragging overrides them.
 */
import { boxToFractions } from '@shared/presets/canvas';
import { TEXT_ROLE_IDS } from '@shared/presets/roles/textRole';
import { useMemo, useRef, useState } from 'react';
import { PresetView } from '@/components/drawing/PresetView';
import { SlideContentCanvas } from '@/components/slides/editor/stage/SlideContentCanvas';
import { cn, Spinner } from '@/components/ui';
import { LAYER_FADE_MS, usePictureLayers } from '@/hooks/sundayPosts/editor/usePictureLayers';
import type { PostEditDraft } from '@/hooks/sundayPosts/editor/usePostEditDraft';
import { useStageZones } from '@/hooks/sundayPosts/editor/useStageZones';
import { useWordsDrag } from '@/hooks/sundayPosts/editor/useWordsDrag';
import { useAccountStore } from '@/stores/account/accountStore';
import { readSnapping, storeSnapping } from '@/utils/sundayPosts/editor/editorPreferences';
import { EDIT_POST_TEXTS } from '@/utils/sundayPosts/editor/postEditTexts';
import { logoBox } from '@/utils/sundayPosts/picture/postLayout';
import { POST_TEXT_ROLE } from '@/utils/sundayPosts/picture/postPicture';
import {
  type PostTemplate,
  showPostTemplate,
  wordsTypedOver,
} from '@/utils/sundayPosts/picture/postTemplate';
import { wordsBoxOf } from '@/utils/sundayPosts/picture/wordsPlace';
import type { PostDesign } from '@/utils/sundayPosts/records/postDesign';
import { LogoTarget } from './LogoTarget';
import { SnapGuide, SnapToggle, StoryCoverMarks } from './SnapGuides';
import { WordsOverlay } from './WordsOverlay';

const ALL_ROLES = new Set(TEXT_ROLE_IDS);
/**
 * Given to the canvas as the roles that cannot be edited, which leaves the words as the only text
 * open to typing. While an action runs, the full set takes its place and nothing can be typed.
 */
const ALL_BUT_WORDS = new Set(TEXT_ROLE_IDS.filter((role) => role !== POST_TEXT_ROLE.words));

interface PictureEditStageProps {
  draft: PostEditDraft;
  design: PostDesign;
  template: PostTemplate;
  churchName: string | null;
  backgroundSrc: string | undefined;
  isBusy: boolean;
  /**
   * In pixels as shown on screen. The overlay and the toggle need it to tell whether a bar or
   * button fits.
   */
  pictureHeight: number;
}

/** The picture as it will be, to be typed into and moved about. */
export function PictureEditStage(props: PictureEditStageProps) {
  const { draft, design, template, churchName, backgroundSrc, isBusy, pictureHeight } = props;
  const { data, geometry } = template;
  const { words, setWords, resize, setLogo } = draft;
  // Covers the whole stage and takes the pointer events for a drag, overlays included.
  const layerRef = useRef<HTMLDivElement>(null);
  // Holds the canvas and the fading layer, but none of the controls.
  const liveRef = useRef<HTMLDivElement>(null);
  // Shared between the words overlay, which attaches it, and the drag. It is empty while the words
  // are blank, because the overlay is then not rendered.
  const overlayRef = useRef<HTMLDivElement>(null);
  // The function itself is passed, so the stored preference is read once, on mounting.
  const [isMagnetic, setMagnetic] = useState(readSnapping);
  // Without a team logo there is nothing to place, so the target is left out whatever the design
  // says.
  const hasLogo = useAccountStore((state) => Boolean(state.currentTeam?.logo));

  // Fills the template with the current texts. The result stays the same object until one of them
  // or the template changes; it feeds both the canvas and the layers below.
  const shown = useMemo(
    () =>
      showPostTemplate(template, { words, reference: design.reference, churchName: churchName ?? undefined }),
    [template, words, design.reference, churchName],
  );
  // The look joins background and words colour into one key, such as "b1|auto" when no colour is
  // chosen. The hook returns an id for the live canvas, used as its key, so a new id mounts a
  // fresh canvas. A previous frame, if there is one, lies on top and fades out, letting pointer
  // events through to the canvas.
  const layers = usePictureLayers(
    { look: `${design.backgroundId}|${design.wordsColour ?? 'auto'}`, frame: shown, backgroundSrc },
    liveRef,
  );
  const zones = useStageZones();
  // Gets the words node by id as well as both refs, so the suffix must match the id the template
  // gives that node.
  const drag = useWordsDrag({
    geometry,
    wordsAt: design.wordsAt,
    isMagnetic,
    isEnabled: !isBusy,
    draft,
    layerRef,
    overlayRef,
    wordsNodeId: `${data.id}-words`,
  });
  // While dragging, the words overlay stays active wherever the pointer is, the logo bar closes,
  // and the stage marks Escape as its own.
  const { isDragging, guides } = drag;

  // Both calls use the value from this render, so what is shown and what is stored are the same.
  function toggleSnapping() {
    setMagnetic(!isMagnetic);
    storeSnapping(!isMagnetic);
  }

  function endTyping(text: string) {
    // Both texts go through the same conversion before they are compared. Leaving the field
    // without a real change therefore sets nothing in the draft, even if the conversion itself
    // alters the text.
    const typed = wordsTypedOver(template, text);
    if (typed !== wordsTypedOver(template, words)) setWords(typed);
  }

  // The size the boxes are measured in; boxToFractions divides by it to place the overlays.
  const canvasSize = data.canvasSize;
  return (
    <div
      ref={layerRef}
      role="none"
      data-owns-escape={isDragging || undefined}
      className={cn('absolute inset-0', isDragging && 'cursor-grabbing select-none')}
      {...zones.zoneProps}
      onPointerDown={drag.onLayerPointerDown}
      onClickCapture={drag.onLayerClickCapture}
    >
      <div ref={liveRef} className="absolute inset-0 overflow-clip [&_.editor-node]:outline-none!">
        <SlideContentCanvas
          key={layers.liveId}
          nodes={shown.nodes}
          canvasBackground={data.canvasBackground}
          canvasSize={canvasSize}
          readOnlyRoles={isBusy ? ALL_ROLES : ALL_BUT_WORDS}
          placeholderText={{ [POST_TEXT_ROLE.words]: EDIT_POST_TEXTS.wordsPlaceholder }}
          boxLabels={{ [POST_TEXT_ROLE.words]: EDIT_POST_TEXTS.wordsOverlay }}
          onTextEdit={({ text }) => endTyping(text)}
        />
        {layers.outgoing && (
          <div
            aria-hidden
            className="pointer-events-none absolute inset-0 transition-opacity"
            style={{ opacity: layers.outgoing.isFading ? 0 : 1, transitionDuration: `${LAYER_FADE_MS}ms` }}
          >
            <PresetView {...layers.outgoing.frame} className="size-full" />
          </div>
        )}
        {layers.isWaiting && (
          <p
            role="status"
            className="absolute inset-x-0 bottom-3 mx-auto flex w-fit items-center gap-2 rounded-full bg-raised px-3 py-1.5 text-caption shadow-popover"
          >
            <Spinner size="sm" /> Loading the picture
          </p>
        )}
      </div>

      {isDragging && <StoryCoverMarks size={design.size} />}
      {guides.map((guide) => (
        <SnapGuide key={guide.line} {...guide} />
      ))}
      {hasLogo && (
        <LogoTarget
          size={design.size}
          corner={design.logoCorner}
          isOn={design.logo}
          box={boxToFractions(logoBox(design.size, design.logoCorner), canvasSize)}
          isActive={!isBusy && !isDragging && zones.isAt('logo')}
          isHinted={!isBusy && zones.isAnywhere}
          setLogo={setLogo}
        />
      )}
      {words.trim() !== '' && (
        <WordsOverlay
          ref={overlayRef}
          box={boxToFractions(wordsBoxOf(geometry, design.wordsAt), canvasSize)}
          pictureHeight={pictureHeight}
          isActive={!isBusy && (isDragging || zones.isAt('words'))}
          textScale={design.textScale}
          resize={resize}
          gripProps={drag.gripProps}
        />
      )}
      <SnapToggle
        isOn={isMagnetic}
        onToggle={toggleSnapping}
        attention={isDragging && isMagnetic ? 'dragging' : zones.isAnywhere ? 'picture' : 'rest'}
        size={design.size}
        pictureHeight={pictureHeight}
      />
    </div>
  );
}
