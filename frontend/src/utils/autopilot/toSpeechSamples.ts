const CAPTURED_PER_SAMPLE = 3;

/** Turns 48 kHz sound into what the relay hears: 16 kHz, signed 16-bit, little-endian. */
export function toSpeechSamples(captured: Float32Array): Uint8Array<ArrayBuffer> {
  const count = Math.floor(captured.length / CAPTURED_PER_SAMPLE);
  const samples = new DataView(new ArrayBuffer(count * 2));

  for (let index = 0; index < count; index += 1) {
    const level = Math.max(-1, Math.min(1, captured[index * CAPTURED_PER_SAMPLE] ?? 0));
    samples.setInt16(index * 2, level * (level < 0 ? 32_768 : 32_767), true);
  }
  return new Uint8Array(samples.buffer);
}
