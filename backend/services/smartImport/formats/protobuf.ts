import { MAX_PROTOBUF_FIELDS } from './readLimits';

const VARINT = 0;
const LENGTH_DELIMITED = 2;
const FIXED_LENGTHS: Record<number, number> = { 1: 8, 5: 4 };

/**
 * One Protocol Buffers message, read without a schema. Damage ends the message early and is never an error.
 * Of a field that holds a single value, only the first occurrence counts. Throws only when a message and those
 * inside it hold an absurd number of fields.
 */
export class ProtoMessage {
  private readonly fields = new Map<number, (number | Buffer)[]>();
  /** Every byte was understood. */
  readonly isComplete: boolean = false;

  constructor(
    data: Buffer,
    private readonly budget = { fieldsLeft: MAX_PROTOBUF_FIELDS },
  ) {
    let at = 0;

    const readVarint = () => {
      let value = 0;
      for (let weight = 1; at < data.length; weight *= 128) {
        const byte = data.readUInt8(at++);
        if (weight <= 2 ** 63) value += (byte & 0x7f) * weight;
        if (byte < 0x80) break;
      }
      return value;
    };

    while (at < data.length) {
      const tag = readVarint();
      const field = Math.floor(tag / 8);
      const wireType = tag % 8;
      if (field === 0) return;

      if (wireType === VARINT) {
        this.add(field, readVarint());
        continue;
      }

      const length = wireType === LENGTH_DELIMITED ? readVarint() : FIXED_LENGTHS[wireType];
      if (length === undefined || length > data.length - at) return;
      this.add(field, data.subarray(at, at + length));
      at += length;
    }
    this.isComplete = true;
  }

  uint(field: number): number | undefined {
    const value = this.fields.get(field)?.[0];
    return typeof value === 'number' ? value : undefined;
  }

  bytes(field: number): Buffer | undefined {
    const value = this.fields.get(field)?.[0];
    return typeof value === 'number' ? undefined : value;
  }

  /** Undefined for an empty text too. */
  text(field: number): string | undefined {
    return this.bytes(field)?.toString('utf8') || undefined;
  }

  message(field: number): ProtoMessage | undefined {
    const data = this.bytes(field);
    return data && new ProtoMessage(data, this.budget);
  }

  messages(field: number): ProtoMessage[] {
    return (this.fields.get(field) ?? []).flatMap((value) =>
      typeof value === 'number' ? [] : new ProtoMessage(value, this.budget),
    );
  }

  private add(field: number, value: number | Buffer): void {
    if (this.budget.fieldsLeft-- === 0) throw new Error('The message has too many fields');

    const values = this.fields.get(field);
    if (values) values.push(value);
    else this.fields.set(field, [value]);
  }
}
