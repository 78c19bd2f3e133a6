// The relay listens to a service for the program. A computer's own microphone has a session at `MIC_STREAM_PATH`.
// A phone has its own, of which the computer hears at `SEAT_EVENTS_PATH`. Both sockets carry the same frames: one JSON
// object in each text frame, named by its `type`. The only binary frames are audio: 16 kHz, mono, signed 16-bit
// little-endian samples without a header.

export const MIC_STREAM_PATH = '/api/companion/mic-stream';
export const SEAT_EVENTS_PATH = '/api/companion/seat-events';
/** A plain GET that wakes the relay. */
export const RELAY_HEALTH_PATH = '/api/companion/health';

/** The rules by which slides and verses are coded. */
export const HASH_FORMAT_VERSION = 1;
/** The rules by which songs are coded, and the form of the follower's frames. */
export const FOLLOWER_FORMAT_VERSION = 1;

/** The relay closes a session with it that nobody uses any more. */
export const CLOSE_INACTIVITY_SHUTOFF = 4451;
/** The relay closes with it when it refuses a renewed token. */
export const CLOSE_AUTH_REJECTED = 1008;

export const MAX_AUDIO_CHUNK_BYTES = 65_536;

/** What a program understands. The relay sends and asks for nothing else. */
export const SESSION_CAPS = { shutoffClose: true, follower: true, liveItem: true } as const;
