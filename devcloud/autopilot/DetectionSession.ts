/*
 * Takes the client's frames and typed speech, and emits what a detection service would:
 * transcripts, verses, slide commands and the progress of songs. Frames set the context; hear then
 * runs each piece of speech through the verse, slide and song rules in turn. Slides and songs are
 * compared as codes made with the program's key, not as plain words. The song rules need a
 * follower_context first, and commit is the one place where the current item changes.
 */
import { randomUUID } from 'node:crypto';
import type { ClientFrame } from '@cloud/autopilot/clientFrames';
import type { ServerFrames, ServerFrameType } from '@cloud/autopilot/serverFrames';
import { slideWordCodes, sungTrigramCodes, sungWordCodes } from './heardCodes';
import { findSpokenReferences } from './spokenReferences';

type FollowerContext = Extract<ClientFrame, { type: 'follower_context' }>;
type ItemState = FollowerContext['snapshot']['states'][number];
type Context = Pick<Extract<ClientFrame, { type: 'session_start' }>, 'slides' | 'hints'>;
type Verse = ServerFrames['verse'];

/** How the next verse is treated. */
export interface HearingMode {
  confidence?: number;
  /** Asks the operator before a verse is shown. */
  asksFirst?: boolean;
}

const SURE = 0.95;
/** Nobody is asked about a verse that was heard well. */
const UNSURE = 0.5;

export type Emit = <Type extends ServerFrameType>(type: Type, frame: ServerFrames[Type]) => void;

const PROVIDER = 'typed words';
/**
 * An unanswered question counts as denied after this time.
 */
const PROMPT_MS = 20_000;
/** Of a slide's keywords, and how many at least. */
const SLIDE_MATCH = { share: 0.6, words: 3 };
/**
 * Fewer shared trigrams than this are taken for chance.
 */
const SONG_MATCH_TRIGRAMS = 2;

/** What follows a service in the place of speech recognition: simple rules over typed words. */
export class DetectionSession {
  private context: Context = { slides: [], hints: [] };
  private follower: FollowerContext | null = null;
  private itemStates: ItemState[] = [];
  /**
   * The item that is under way and when it began, from which commit works out the time spent on
   * it.
   */
  private committed: { itemIdx: number; at: number } | null = null;
  /**
   * Keeps a slide from being presented again with each further line sung from it.
   */
  private lastSlideKey: string | null = null;
  private readonly prompts = new Map<string, Verse>();
  private readonly startedAt = Date.now();

  /** `getKey` answers what the program codes its words with. */
  constructor(
    private readonly emit: Emit,
    private readonly getKey: () => string,
  ) {}

  receive(frame: ClientFrame): void {
    // The new context replaces the old one whole; nothing is merged.
    if (frame.type === 'session_start' || frame.type === 'update_context') this.context = frame;
    else if (frame.type === 'follower_context') this.takeSongs(frame);
    else if (frame.type === 'follower_manual' && frame.itemIdx !== null) this.commit(frame.itemIdx);
    else if (frame.type === 'follower_stop') this.follower = null;
    else if (frame.type === 'verse_confirm_resolve') this.resolve(frame.promptId, frame.decision);
  }

  /**
   * Confidence follows from asksFirst unless it is given: 0.5 when the operator is asked, 0.95
   * otherwise.
   */
  hear(
    speech: string,
    { asksFirst = false, confidence = asksFirst ? UNSURE : SURE }: HearingMode = {},
  ): void {
    const said = { confidence, provider: PROVIDER };
    const words = speech.split(/\s+/);
    // Longer speech first gives an interim transcript: "For God so loved" sends "For God", then
    // the whole line as final.
    if (words.length > 2) {
      this.emit('transcript', { ...said, text: words.slice(0, 2).join(' '), isFinal: false });
    }
    this.emit('transcript', { ...said, text: speech, isFinal: true });

    for (const reference of findSpokenReferences(speech)) {
      const verse = { ...reference, confidence };
      if (asksFirst) this.askToConfirm(verse);
      else this.emit('verse', verse);
    }
    this.matchSlide(speech);
    this.followSong(speech);
  }

  private askToConfirm(verse: Verse): void {
    const promptId = randomUUID();
    this.prompts.set(promptId, verse);
    this.emit('verse_confirm', { ...verse, promptId, timeoutMs: PROMPT_MS });
    // The timer does not keep the process alive. If the operator has answered by then, resolve
    // finds no prompt and does nothing.
    setTimeout(() => this.resolve(promptId, 'deny'), PROMPT_MS).unref();
  }

  /** The first answer counts. */
  private resolve(promptId: string, decision: 'confirm' | 'deny'): void {
    const verse = this.prompts.get(promptId);
    if (!verse) return;

    // Removed before anything is emitted, so a second answer to the same prompt has no effect.
    this.prompts.delete(promptId);
    this.emit('verse_confirm_resolved', { promptId, decision, by: 'desktop' });
    if (decision === 'confirm') this.emit('verse', verse);
  }

  private matchSlide(speech: string): void {
    // The key is asked for at each speech, so a changed one applies from the next words on.
    const heard = slideWordCodes(speech, this.getKey());
    const match = this.context.slides.find((slide) => {
      if (!('keywordCodes' in slide)) return false;
      const hits = slide.keywordCodes.filter((code) => heard.has(code)).length;
      // Both limits must hold: 3 of 5 keywords match, 4 of 7 do not (0.57), and a slide with two
      // keywords cannot match. The first slide that passes wins, even if a later one fits better.
      return hits >= SLIDE_MATCH.words && hits / slide.keywordCodes.length >= SLIDE_MATCH.share;
    });
    if (match) this.emit('slide_command', { action: 'go_to', slideKey: match.key, confidence: 0.9 });
  }

  private takeSongs(context: FollowerContext): void {
    this.follower = context;
    this.itemStates = context.snapshot.states;
    // Forgetting the old item lets the seat's item be committed even at the same index, and keeps
    // time from the old service out of the new ledger.
    this.committed = null;
    if (context.seat) this.commit(context.seat.itemIdx);
  }

  /** Says that an item of the service has begun, and how far the one before it had come. */
  private commit(itemIdx: number): void {
    const item = this.follower?.items[itemIdx];
    // Repeating the current item changes nothing, so its clock runs on.
    if (!this.follower || !item || itemIdx === this.committed?.itemIdx) return;

    const { items, contextEpoch } = this.follower;
    const seconds = this.committed ? (Date.now() - this.committed.at) / 1000 : 0;
    this.itemStates = this.itemStates.map((state, index) => {
      if (index === itemIdx) return 'ACTIVE';
      if (state !== 'ACTIVE') return state;
      // Half the expected time is enough: of 240 seconds, 120 give DONE and 119 give PARTIAL. An
      // item without an expected time counts as done.
      return seconds >= (items[index]?.expectedS ?? 0) / 2 ? 'DONE' : 'PARTIAL';
    });
    // Built before committed is replaced, because the time belongs to the item that has just
    // ended; the others report 0.
    const ledger = {
      items: this.itemStates.map((state, index) => ({
        state,
        timeInS: index === this.committed?.itemIdx ? seconds : 0,
      })),
    };
    this.committed = { itemIdx, at: Date.now() };
    // A new item may present its first slide even if that has the key of the last one shown.
    this.lastSlideKey = null;
    const mode = item.kind === 'song' ? 'MUSIC' : 'SPEECH';
    this.emit('follower_state', { mode, committedItem: itemIdx, contextEpoch, manualHold: false, ledger });
  }

  private followSong(speech: string): void {
    if (!this.follower) return;
    const { items, decks, stopCodes, contextEpoch } = this.follower;

    const sung = new Set(sungTrigramCodes(speech, this.getKey()));
    const hits = items.map(({ trigramCodes = [] }) => trigramCodes.filter((code) => sung.has(code)).length);
    // In a tie the earliest item wins. With no items the index is -1, and the check below returns.
    const itemIdx = hits.indexOf(Math.max(...hits));
    const item = items[itemIdx];
    if (!item || (hits[itemIdx] ?? 0) < SONG_MATCH_TRIGRAMS) return;

    const common = {
      songId: item.songId,
      itemIdx,
      confidence: 0.9,
      tMs: Date.now() - this.startedAt,
      contextEpoch,
    };
    // The state goes out before the command to present the item. While the same song goes on, both
    // are skipped and just the slide may change.
    if (itemIdx !== this.committed?.itemIdx) {
      this.commit(itemIdx);
      this.emit('follower_command', { ...common, kind: 'present_item', reason: 'song' });
    }

    // Stop codes are dropped here so that they don't count towards a slide, though they still
    // count in the trigrams above.
    const words = new Set(sungWordCodes(speech, this.getKey()).filter((code) => !stopCodes.includes(code)));
    const slides = decks.find(({ songId }) => songId === item.songId)?.slides ?? [];
    const scores = slides.map(({ wordCodes }) => wordCodes.filter((code) => words.has(code)).length);
    // The slide with the most heard words wins, and the earliest in a tie; if no word fits, that
    // is the first slide. A song without a deck gives none.
    const slideKey = slides[scores.indexOf(Math.max(...scores))]?.slideKey;
    if (!slideKey || slideKey === this.lastSlideKey) return;

    this.lastSlideKey = slideKey;
    this.emit('follower_command', { ...common, kind: 'present_slide', slideKey, reason: 'line' });
  }
}
