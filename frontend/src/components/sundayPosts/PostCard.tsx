/*
 * Shows one post as a card: its picture, its time, its status and at most one main button, with
 * further choices in a menu. What may be done comes from cardLookOf, and the card turns a press
 * into either a saved action or opening the post. Actions and time changes go through run, which
 * lets one work at a time and records which it is, so that the right control shows it and others
 * are held back. When the work succeeds, focus moves to the picture, because the pressed button
 * may no longer exist.
 */
import { Ellipsis, ExternalLink, LoaderCircle, PenLine, SkipForward } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { Button, cn, IconButton, Menu } from '@/components/ui';
import { type CardAction, movePost, runCardAction } from '@/services/sundayPosts/saving/cardActions';
import { arePostsPaused, canPostOnItsOwn, useSundayPostsStore } from '@/stores/sundayPosts/sundayPostsStore';
import type { SundayPost } from '@/utils/sundayPosts/records/sundayPost';
import { type CardButton, cardLookOf } from '@/utils/sundayPosts/wording/cardLook';
import { approveWordOf, postedLinks } from '@/utils/sundayPosts/wording/postActions';
import {
  postStatusLook,
  POST_CARD_TEXTS as TEXTS,
  TONE_TEXT_CLASSES,
} from '@/utils/sundayPosts/wording/postLooks';
import { formatPostDayHour, formatPostDayTime } from '@/utils/sundayPosts/wording/postWording';
import { PostThumbnail } from './PostThumbnail';
import { PostTimeButton } from './PostTimeButton';

/**
 * Approving has three wordings, chosen by approveWordOf from the due time and whether posts go out
 * by themselves. That is why the approve button is left out of the labels below.
 */
const APPROVE_LABELS = { approve: TEXTS.approve, schedule: TEXTS.schedulePost, postNow: TEXTS.postNow };
const LABELS: Record<Exclude<CardButton, 'approve'>, string> = {
  checkIt: TEXTS.checkIt,
  tryAgain: TEXTS.tryAgain,
  undo: TEXTS.undo,
  edit: TEXTS.edit,
  view: TEXTS.view,
};
const TOURS: Record<CardButton, string> = {
  approve: 'sundayposts.card-approve',
  checkIt: 'sundayposts.card-check',
  tryAgain: 'sundayposts.card-try-again',
  undo: 'sundayposts.card-undo',
  edit: 'sundayposts.card-edit',
  view: 'sundayposts.card-view',
};
/**
 * Buttons drawn in the primary style. The others, undo, edit and view, are secondary.
 */
const PRIMARY: readonly CardButton[] = ['approve', 'checkIt', 'tryAgain'];

/**
 * Tells buttons that save something from those that open the post. For checkIt, edit and view it
 * gives null, so the loading test on the button also checks that busy is not null; otherwise an
 * idle edit button would match null with null and spin.
 */
const actionOf = (button: CardButton): CardAction | null =>
  button === 'approve' || button === 'tryAgain' || button === 'undo' ? button : null;

interface PostCardProps {
  post: SundayPost;
  timeZone: string | null;
  onOpen(postId: string): void;
  /** Of a week that is over. */
  readOnly?: boolean;
}

/** One post, with the one thing that it needs next. */
export function PostCard({ post, timeZone, onOpen, readOnly = false }: PostCardProps) {
  // Feeds both the status word and the approve word, so the two agree on whether posts go out by
  // themselves.
  const goesOutByItself = useSundayPostsStore(canPostOnItsOwn);
  const isPaused = useSundayPostsStore(arePostsPaused);
  const accounts = useSundayPostsStore((state) => state.socialAccounts);
  // Names the work under way, or null when idle. During a move the time button stays enabled,
  // unlike the other saving buttons: disabling it would take away the focus that it gets back when
  // its popover closes.
  const [busy, setBusy] = useState<CardAction | 'move' | null>(null);
  // A ref, because state changes show up at the next render. Two quick clicks could both still see
  // busy as null, while the ref already stops the second.
  const isRunning = useRef(false);
  const pictureRef = useRef<HTMLButtonElement>(null);
  const [wantsFocus, setWantsFocus] = useState(false);

  // Decides the note, the button, whether the time can be changed and whether the post can be
  // skipped. A paused state is passed in, since it can alter the look of a post.
  const look = cardLookOf(post, isPaused);
  const { word, tone } = postStatusLook(post, goesOutByItself);
  const when = formatPostDayTime(post.dueAt, timeZone);
  // Measured against the clock at render time, so the wording is as fresh as the last render.
  const approveWord = approveWordOf(post.dueAt, Date.now(), goesOutByItself);

  // Waits until the work is over before moving focus, then clears the wish so that later renders
  // do not pull focus back. The picture button is the target because it is drawn in every state of
  // the card, read-only included.
  useEffect(() => {
    if (!wantsFocus || busy) return;
    setWantsFocus(false);
    pictureRef.current?.focus({ preventScroll: true });
  }, [wantsFocus, busy]);

  // Runs one piece of work and drops a call that comes while another is running. Focus moves when
  // the work resolves to exactly true; with any other result it stays where it is, so the person
  // can try again from there.
  async function run(name: CardAction | 'move', work: () => Promise<unknown>) {
    if (isRunning.current) return;
    isRunning.current = true;
    setBusy(name);
    const isDone = await work();
    isRunning.current = false;
    setBusy(null);
    // The button that was pressed may be gone by now.
    if (isDone === true) setWantsFocus(true);
  }

  const runAction = (action: CardAction) => void run(action, () => runCardAction(post, action));
  const open = () => onOpen(post.id);

  function press(button: CardButton) {
    // With approve, tryAgain or undo the action runs on the card. With checkIt, edit or view there
    // is no action, and the post opens instead.
    const action = actionOf(button);
    if (action) runAction(action);
    else open();
  }

  return (
    <article
      aria-label={when ? `Post for ${when}` : 'Post'}
      className="group/card flex min-w-0 flex-col rounded-lg border border-default bg-surface-1 p-2 shadow-control"
    >
      <div className="relative">
        <button
          ref={pictureRef}
          type="button"
          data-post-id={post.id}
          data-tour="sundayposts.card-open"
          aria-label={`${when ? `Post for ${when}. ` : 'Post. '}${word}.${look.note ? ` ${look.note}` : ''}`}
          onClick={open}
          className="block w-full rounded-sm"
        >
          <PostThumbnail post={post} dimmed={post.status === 'skipped'} />
        </button>
        {!readOnly && (
          <Menu
            ariaLabel={TEXTS.menuLabel(when)}
            align="end"
            items={[
              {
                label: look.kind === 'locked' ? TEXTS.view : TEXTS.edit,
                icon: PenLine,
                dataTour: 'sundayposts.card-menu-edit',
                onSelect: open,
              },
              look.canSkip && {
                label: TEXTS.skipPost,
                icon: SkipForward,
                dataTour: 'sundayposts.card-menu-skip',
                // Skipping has no button of its own on the card, so the menu's trigger shows the
                // spinner while it runs.
                onSelect: () => runAction('skip'),
              },
              ...postedLinks(post, accounts).map(({ label, url, dataTour }) => ({
                label,
                dataTour,
                icon: ExternalLink,
                onSelect: () => void window.appAPI.shell.openExternal(url),
              })),
            ]}
            trigger={(menu) => (
              <IconButton
                {...menu}
                icon={busy === 'skip' ? LoaderCircle : Ellipsis}
                size="xs"
                label={TEXTS.menuLabel(when)}
                title="More"
                data-tour="sundayposts.card-menu"
                disabled={busy !== null}
                aria-busy={busy === 'skip' || undefined}
                className={cn(
                  'absolute top-1.5 right-1.5 bg-raised opacity-0 shadow-popover transition-opacity',
                  'group-focus-within/card:opacity-100 group-hover/card:opacity-100 aria-busy:opacity-100 aria-expanded:opacity-100',
                  'aria-busy:[&_svg]:motion-safe:animate-spin',
                )}
              />
            )}
          />
        )}
      </div>

      <div className="mt-1.5 flex flex-1 flex-col">
        {look.canChangeWhen && !readOnly ? (
          <PostTimeButton
            dueAt={post.dueAt}
            timeZone={timeZone}
            look="card"
            dataTour="sundayposts.card-when"
            disabled={busy !== null && busy !== 'move'}
            onChange={(dueAt) => void run('move', () => movePost(post, dueAt))}
          />
        ) : (
          <p className="truncate px-1.5 py-1 text-control font-medium">
            {formatPostDayHour(post.dueAt, timeZone)}
          </p>
        )}
        <p className={cn('px-1.5 text-caption font-medium', TONE_TEXT_CLASSES[tone])}>{word}</p>
        {look.note && <p className="px-1.5 pt-0.5 text-caption text-tertiary">{look.note}</p>}
        {look.button && !readOnly && (
          <div className="mt-auto pt-2">
            <Button
              size="sm"
              fullWidth
              variant={PRIMARY.includes(look.button) ? 'primary' : 'secondary'}
              data-tour={TOURS[look.button]}
              loading={busy !== null && busy === actionOf(look.button)}
              disabled={busy !== null && look.button !== 'edit' && look.button !== 'view'}
              onClick={() => look.button && press(look.button)}
            >
              {look.button === 'approve' ? APPROVE_LABELS[approveWord] : LABELS[look.button]}
            </Button>
          </div>
        )}
      </div>
    </article>
  );
}
