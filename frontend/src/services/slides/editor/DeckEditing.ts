import { createStore } from 'zustand';
import { notifyError } from '@/stores/notifications/notify';
import type { SlideEditorTarget } from '@/stores/workspace/modalsSlice';
import { createRendererLogger } from '@/utils/logger';
import type { SlideDeckOp } from './deckOps';
import { readLibraryDeck, readTimelineDeck, type SlideDeckView } from './deckView';
import { runDeckOp, type SlideOpOutcome } from './runDeckOp';

const log = createRendererLogger('SlideEditor');

const FAILURES = {
  save: { id: 'slide-editor-save-failed', title: "Couldn't save your changes." },
  change: { id: 'slide-editor-change-failed', title: "Couldn't change the slides." },
  library: {
    id: 'slide-editor-save-failed',
    title: "Your service has the change, but the library copy couldn't be saved.",
  },
};

interface HistoryEntry {
  op: SlideDeckOp;
  outcome: SlideOpOutcome;
}

interface EditingState {
  status: 'idle' | 'saving' | 'saved' | 'error';
  undo: HistoryEntry[];
  redo: HistoryEntry[];
  /** It may name a card that has left the deck. */
  selectedKey: string | undefined;
}

const failureKindOf = (op: SlideDeckOp) => (op.type === 'setText' ? 'save' : 'change');

function whatIsGone({ source, cards }: SlideDeckView, op: SlideDeckOp): string {
  if (cards.length > 0) return 'that slide is no longer in the deck.';
  if (source === 'timeline') return 'that slide is no longer on the timeline.';
  return op.type === 'setText'
    ? 'that slide is no longer in the library. Nothing was saved.'
    : 'that deck is no longer in the library.';
}

/**
 * One opening of the slide editor. Its changes run one at a time, each on the deck as it is by then, and go on
 * to their end after the editor has closed. Its history is apart from the timeline's.
 */
export class DeckEditing {
  readonly store = createStore<EditingState>(() => ({
    status: 'idle',
    undo: [],
    redo: [],
    selectedKey: undefined,
  }));

  private knownKeys: string[] = [];
  private lastTask: Promise<void> = Promise.resolve();
  private pendingCount = 0;
  private hasFailed = false;

  constructor(readonly target: SlideEditorTarget) {
    if (target.kind === 'timeline') this.select(target.slideId);
  }

  /** A timeline deck is still found by its other slides when the one it was opened on has gone. */
  readDeck(): SlideDeckView {
    if (this.target.kind === 'library') return readLibraryDeck(this.target.deckId);

    const deck = readTimelineDeck([this.target.slideId, ...this.knownKeys]);
    if (deck.cards.length > 0) this.knownKeys = deck.cards.map(({ key }) => key);
    return deck;
  }

  select(selectedKey: string): void {
    this.store.setState({ selectedKey });
  }

  runOp(op: SlideDeckOp): Promise<void> {
    return this.enqueue(async () => {
      const deck = this.readDeck();
      const card = deck.cards.find(({ key }) => key === op.key);

      if (!card && op.type === 'setText' && deck.cards.length > 0) {
        log.warn('Slide editor skipped a text change: that slide is no longer in the deck', {
          cardKey: op.key,
        });
        return;
      }

      try {
        if (!card) throw new Error(`Slide editor: ${whatIsGone(deck, op)}`);
        const outcome = await runDeckOp(deck, card, op);
        if (outcome) this.record({ op, outcome });
      } catch (error) {
        const kind = failureKindOf(op);
        log.error(
          `Slide editor ${kind} failed`,
          { type: op.type, cardKey: op.key, source: this.target.kind },
          error,
        );
        this.report(kind);
      }
    });
  }

  /** For the deck's name and preset, which are no part of the history. */
  saveDeckSetting(save: () => Promise<void>): Promise<void> {
    return this.enqueue(() =>
      save().catch((error: unknown) => {
        log.error('Slide editor deck setting save failed', { source: this.target.kind }, error);
        this.report('save');
      }),
    );
  }

  undo(): Promise<void> {
    return this.step('undo', 'redo');
  }

  redo(): Promise<void> {
    return this.step('redo', 'undo');
  }

  private record(entry: HistoryEntry): void {
    const { op, outcome } = entry;
    this.store.setState(({ undo }) => ({ undo: [...undo, entry], redo: [] }));

    // Only a new card is gone to: by now the operator may have moved on from any other.
    if (outcome.selectKey !== op.key) this.select(outcome.selectKey);
    if (!outcome.libraryFailure) return;

    log.error('Slide editor library copy save failed', { type: op.type }, outcome.libraryFailure.error);
    this.report('library');
  }

  /** A step that fails stays where it is, to be tried again. */
  private step(from: 'undo' | 'redo', to: 'undo' | 'redo'): Promise<void> {
    if (this.pendingCount === 0 && this.store.getState()[from].length === 0) return Promise.resolve();

    return this.enqueue(async () => {
      const entry = this.store.getState()[from].at(-1);
      if (!entry) return;

      try {
        await entry.outcome[from]();
        this.store.setState((state) => ({ [from]: state[from].slice(0, -1), [to]: [...state[to], entry] }));
        this.select(from === 'undo' ? entry.op.key : entry.outcome.selectKey);
      } catch (error) {
        log.error('Slide editor undo/redo failed', { kind: entry.op.type, direction: from }, error);
        this.report(failureKindOf(entry.op));
      }
    });
  }

  /** The first task starts at once, so that its change shows in the very next frame. Tasks never reject. */
  private enqueue(task: () => Promise<void>): Promise<void> {
    const isIdle = this.pendingCount++ === 0;
    this.store.setState({ status: 'saving' });

    this.lastTask = (isIdle ? task() : this.lastTask.then(task)).then(() => {
      if (--this.pendingCount > 0) return;

      this.store.setState({ status: this.hasFailed ? 'error' : 'saved' });
      this.hasFailed = false;
    });
    return this.lastTask;
  }

  private report(kind: keyof typeof FAILURES): void {
    const { id, title } = FAILURES[kind];
    notifyError(title, { id, description: 'Try again.' });
    this.hasFailed = true;
  }
}
