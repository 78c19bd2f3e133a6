/*
 * Plays a phone that leaves scanned lines and sermon notes as documents under a seat, and
 * exchanges MIDI entries with it through presence. Paths are built under one fixed team, so
 * callers choose only the seat. Both kinds of document go through leave, which gives them their
 * stamps, and waiting counts those that are still there. The prop at the end drives the same
 * object, with readLine sorting the typed lines first.
 */
import { randomUUID } from 'node:crypto';
import { type PHONE_MIDI_ANSWERS, phoneMidiPath } from '@cloud/phoneMidi';
import { LIVE_TIMELINE_DOCUMENTS } from '@cloud/seats';
import { isRecord } from '@shared/utils/isRecord';
import { CHURCHES } from '../churches';
import type { ServiceFrame } from '../frame/ServiceFrame';
import type { DocumentFields } from '../state/DocumentStore';

const DAY_MS = 24 * 60 * 60 * 1000;

interface ScannedLine {
  type: string;
  title: string;
  matchedFromLibrary?: boolean;
  matchConfidence?: string;
}

/** The phone of a seat's operator: it scans orders of service and sermon notes, and sees what the computer has. */
export function startPhone(cloud: ServiceFrame) {
  const { documents, presence } = cloud.state;
  const { teamId } = CHURCHES.grace;
  const midiPath = (seatId: string) => phoneMidiPath(teamId, seatId);
  const seatPath = (seatId: string) => `teams/${teamId}/seats/${seatId}`;

  function leave(seatId: string, kind: 'timeline' | 'captures', all: DocumentFields[]): void {
    // The clock is read once, so expireAt lies exactly a day after createdAt. The first is stored
    // as text, the second as a Date.
    const now = cloud.state.now();
    const stamp = { createdAt: new Date(now).toISOString(), expireAt: new Date(now + DAY_MS) };
    // All documents go in with one commit. Their ids are random and say nothing of their order,
    // which is why scan adds an order field. The fields come after the stamps and win over them
    // where both have a name.
    documents.commit(
      Object.fromEntries(
        all.map((fields) => [`${seatPath(seatId)}/${kind}/${randomUUID()}`, { ...stamp, ...fields }]),
      ),
    );
  }

  function titlesAt(seatId: string): string[] {
    const { songs } = documents.read(`${seatPath(seatId)}/library/catalog`);
    // A catalog without a list of songs gives no titles, and an entry without a title in text
    // drops out, since flatMap flattens its empty array away.
    return Array.isArray(songs)
      ? songs.flatMap((song) => (isRecord(song) && typeof song.title === 'string' ? song.title : []))
      : [];
  }

  /** What the phone makes of a printed line, by the songs that the computer has. */
  function readLine(seatId: string, title: string): ScannedLine {
    // Looked at before the songs: 'Psalm 121:1-2' holds 121:1 and becomes a verse, even if a song
    // bears that title.
    if (/\d+:\d+/.test(title)) return { type: 'verse', title };

    // Case is ignored, but the whole title must agree. The library's own spelling goes on:
    // 'amazing grace' gives 'Amazing Grace'.
    const song = titlesAt(seatId).find((each) => each.toLowerCase() === title.toLowerCase());
    return song
      ? { type: 'song', title: song, matchedFromLibrary: true, matchConfidence: 'high' }
      : { type: 'other', title };
  }

  const phone = {
    scan(seatId: string, lines: readonly ScannedLine[]): void {
      leave(
        seatId,
        'timeline',
        lines.map((line, order) => ({ ...line, order })),
      );
    },
    capture(seatId: string, sermonNotes: string, more: DocumentFields = {}): void {
      leave(seatId, 'captures', [{ sermonNotes, ...more }]);
    },
    /** Shows the MIDI screen, or leaves it. */
    watchMidi(seatId: string, mode: 'view' | 'learn' | null): void {
      // A null mode is written as null itself, not as an object around it.
      presence.set(`${midiPath(seatId)}/watch`, mode && { mode, since: cloud.state.now() });
    },
    editMidi(seatId: string, op: object): string {
      const id = randomUUID();
      presence.set(`${midiPath(seatId)}/edit`, { id, at: cloud.state.now() + 1, op: JSON.stringify(op) });
      return id;
    },
    midi: (seatId: string, answer: (typeof PHONE_MIDI_ANSWERS)[number]) =>
      presence.get(`${midiPath(seatId)}/${answer}`),

    /** What has not been taken yet. */
    waiting: (seatId: string, kind: 'timeline' | 'captures') =>
      documents.list(`${seatPath(seatId)}/${kind}`).length,
    /** What the computer says that it has in its service. */
    liveTimeline: (seatId: string, document: keyof typeof LIVE_TIMELINE_DOCUMENTS) =>
      documents.read(`${seatPath(seatId)}/liveTimeline/${LIVE_TIMELINE_DOCUMENTS[document]}`),
  };

  cloud.props.push({
    name: "The phone's camera",
    about: 'Photographs a printed order of service, or the notes of a sermon, for the main hall.',
    text: { label: 'What is on the paper, line by line', lines: 4 },
    // Blank lines go before the lines are numbered, so 'Song', an empty line and 'Psalm' get the
    // orders 0 and 1.
    actions: () => ({
      'Scan the service': (text) =>
        phone.scan(
          'hall',
          text
            .split('\n')
            .filter((line) => line.trim())
            .map((line) => readLine('hall', line.trim())),
        ),
      'Capture sermon notes': (text) => phone.capture('hall', text),
    }),
  });

  return phone;
}
