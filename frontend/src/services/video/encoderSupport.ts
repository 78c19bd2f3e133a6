/**
 * Finds an encoder configuration that the browser accepts for a given size, rate and bitrate. The
 * request becomes a list of codec strings, best first, and each is put to WebCodecs until one is
 * accepted. The answer carries the exact codec and acceleration that passed, or a null codec when
 * none did.
 */
export interface EncoderRequest {
  width: number;
  height: number;
  frameRate: number;
  bitrateBps: number;
  /** VP9 for a transparent video, where the default is H.264. */
  alpha?: boolean;
}

export interface EncoderChoice {
  supported: boolean;
  encoder: 'hardware' | 'software';
  codec: string | null;
  hardwareAcceleration: 'prefer-hardware' | 'no-preference';
}

const VP9_LEVELS = [
  { level: '10', pixels: 36_864, bitrateBps: 200_000 },
  { level: '11', pixels: 73_728, bitrateBps: 800_000 },
  { level: '20', pixels: 122_880, bitrateBps: 1_800_000 },
  { level: '21', pixels: 245_760, bitrateBps: 3_600_000 },
  { level: '30', pixels: 552_960, bitrateBps: 7_200_000 },
  { level: '31', pixels: 983_040, bitrateBps: 12_000_000 },
  { level: '40', pixels: 2_228_224, bitrateBps: 18_000_000 },
];

const H264_ENCODER_PREFERENCES = ['prefer-hardware', 'no-preference'] as const;
const ALPHA_ENCODER_PREFERENCES = ['no-preference'] as const;

/** High, Main and Constrained Baseline. */
const H264_PROFILES = ['6400', '4D00', '42E0'];

function candidateCodecs({ width, height, frameRate, bitrateBps, alpha }: EncoderRequest): string[] {
  const pixels = width * height;

  if (alpha) {
    // Both limits must hold. 1280x720 is 921,600 pixels, which takes level 31 at 8 Mbps but level
    // 40 at 15 Mbps. The table must stay in rising order, as the first fit wins; beyond its end
    // '41' is used.
    const fitting = VP9_LEVELS.find((limit) => pixels <= limit.pixels && bitrateBps <= limit.bitrateBps);
    return [`vp09.00.${fitting?.level ?? '41'}.08`];
  }

  // Both conditions are needed: 1920x1080 at 60 gets 2A, while 1920x1080 at 30 and 1280x720 at 60
  // stay on 28.
  const level = pixels > 1280 * 720 && frameRate > 30 ? '2A' : '28';
  return H264_PROFILES.map((profile) => `avc1.${profile}${level}`);
}

async function isAccepted(config: VideoEncoderConfig): Promise<boolean> {
  try {
    return (await VideoEncoder.isConfigSupported(config)).supported === true;
  } catch {
    // An invalid configuration makes the browser reject instead of answering no. Either way the
    // search must go on to the next candidate.
    return false;
  }
}

/** The best encoder that this computer has for the request: the richest profile, on hardware where it can. */
export async function probeEncoderSupport(request: EncoderRequest): Promise<EncoderChoice> {
  const { width, height, frameRate: framerate, bitrateBps: bitrate, alpha } = request;
  const preferences = alpha ? ALPHA_ENCODER_PREFERENCES : H264_ENCODER_PREFERENCES;

  // The codec is the outer loop, so a better profile without a hardware preference wins over a
  // lesser one on hardware.
  for (const codec of candidateCodecs(request)) {
    for (const hardwareAcceleration of preferences) {
      const config = { codec, width, height, framerate, bitrate, hardwareAcceleration };

      // Encoders take no alpha: the toolkit encodes that plane as a second picture.
      if (await isAccepted({ ...config, latencyMode: 'quality', alpha: 'discard' })) {
        const encoder = hardwareAcceleration === 'prefer-hardware' ? 'hardware' : 'software';
        return { supported: true, encoder, codec, hardwareAcceleration };
      }
    }
  }

  return { supported: false, encoder: 'software', codec: null, hardwareAcceleration: 'no-preference' };
}
