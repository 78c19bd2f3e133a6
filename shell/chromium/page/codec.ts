/** The pipe carries only text, and grows very slow with size. Anything else travels as a parcel, over HTTP. */
const LONGEST_PIPE_TEXT = 64 * 1024;
/**
 * A parcel starts with the length of its text in bytes, as an unsigned 32-bit number.
 */
const LENGTH_BYTES = 4;
/** Bytes as few as those of a moment's sound are sooner written as text than sent as a parcel. */
const MOST_BYTES_IN_TEXT = 8 * 1024;

type Packed = null | boolean | number | string | Tagged | { [key: string]: Packed };

/** Every array outside plain JSON is a tag and its content, so no record can be mistaken for a tagged value. */
type Tagged =
  | ['undefined']
  | ['json', object]
  | ['number' | 'bigint' | 'date', string]
  | ['bytes', keyof typeof VIEWS | 'ArrayBuffer', start: number, end: number]
  | ['base64', keyof typeof VIEWS | 'ArrayBuffer', string]
  | ['error', name: string, message: string]
  | ['array' | 'set', Packed[]]
  | ['map', [Packed, Packed][]];

/**
 * The names travel in the message as tags, so both ends must know the same ones.
 */
const VIEWS = {
  Uint8Array,
  Uint8ClampedArray,
  Int8Array,
  Uint16Array,
  Int16Array,
  Uint32Array,
  Int32Array,
  Float16Array,
  Float32Array,
  Float64Array,
  BigInt64Array,
  BigUint64Array,
};

function isViewName(name: string): name is keyof typeof VIEWS {
  return Object.hasOwn(VIEWS, name);
}

/**
 * The view spans the whole buffer, so the bytes passed in must have a buffer to themselves, with
 * nothing before or after them.
 */
function viewOf(kind: keyof typeof VIEWS | 'ArrayBuffer', { buffer }: Uint8Array<ArrayBuffer>): unknown {
  return kind === 'ArrayBuffer' ? buffer : new VIEWS[kind](buffer);
}

/**
 * `Object.fromEntries` defines properties rather than assigning them, so a key named `__proto__`
 * stays an ordinary key.
 */
function mapValues<From, To>(record: Record<string, From>, convert: (value: From) => To): Record<string, To> {
  return Object.fromEntries(Object.entries(record).map(([key, value]) => [key, convert(value)]));
}

/** Whether JSON carries the value unchanged. Most large messages are such, and are spared a copy at each end. */
function isPlainJson(value: unknown): boolean {
  if (typeof value === 'string' || typeof value === 'boolean' || value === null) return true;
  // Of what is left here only finite numbers pass: `isFinite` is false for undefined, bigints,
  // functions and symbols as well as for NaN.
  if (typeof value !== 'object') return Number.isFinite(value);
  // `includes` also finds the holes of a sparse array, which `every` skips and JSON would turn
  // into null.
  if (Array.isArray(value)) return !value.includes(undefined) && value.every(isPlainJson);

  // A Date, a Map or an instance of a class has another prototype, and so is left to the tagged
  // forms.
  return Object.getPrototypeOf(value) === Object.prototype && Object.values(value).every(isPlainJson);
}

/**
 * Packs one message, setting large runs of bytes aside in `attachments`. Use a new one for each
 * message, since `#size` counts the bytes set aside so far and gives each run its place among
 * them.
 */
class Packer {
  readonly attachments: Uint8Array<ArrayBuffer>[] = [];
  #size = 0;

  /**
   * An arrow function keeps its `this` when it is handed to `Array.from` as a callback.
   */
  pack = (value: unknown): Packed => {
    switch (typeof value) {
      case 'string':
      case 'boolean':
        return value;
      case 'number':
        return Number.isFinite(value) ? value : ['number', String(value)];
      case 'undefined':
        return ['undefined'];
      case 'bigint':
        return ['bigint', String(value)];
      case 'object':
        return value === null ? null : this.#packObject(value);
      default:
        throw new TypeError(`A ${typeof value} cannot be sent between processes`);
    }
  };

  #packObject(value: object): Packed {
    const { pack } = this;
    // A plain value goes in whole under one tag, and `unpack` returns it without looking inside.
    // The tag is what keeps its arrays from being read as tags themselves: `[1, 2]` becomes
    // `['json', [1, 2]]`.
    if (isPlainJson(value)) return ['json', value];
    // `Array.from` visits holes as undefined, so a sparse array arrives with undefined in their
    // place.
    if (Array.isArray(value)) return ['array', Array.from(value, pack)];
    // The time is sent as a string because JSON has no NaN: an invalid date travels as 'NaN' and
    // arrives invalid.
    if (value instanceof Date) return ['date', String(value.getTime())];
    // Only the name and message are kept, so at the other end it is a plain Error whatever its
    // class was.
    if (value instanceof Error) return ['error', value.name, value.message];
    if (value instanceof Set) return ['set', Array.from(value, pack)];
    if (value instanceof Map)
      return ['map', Array.from(value, ([key, item]): [Packed, Packed] => [pack(key), pack(item)])];
    if (value instanceof ArrayBuffer) return this.#packBytes('ArrayBuffer', new Uint8Array(value));

    if (ArrayBuffer.isView(value) && value.buffer instanceof ArrayBuffer) {
      // A view whose constructor is not in `VIEWS`, such as a Buffer or a DataView, is sent as a
      // Uint8Array of the same bytes.
      const { name } = value.constructor;
      const bytes = new Uint8Array(value.buffer, value.byteOffset, value.byteLength);
      return this.#packBytes(isViewName(name) ? name : 'Uint8Array', bytes);
    }

    // The spread takes own enumerable properties only, so an instance of a class arrives as a
    // plain record without its methods.
    return mapValues({ ...value }, pack);
  }

  #packBytes(kind: keyof typeof VIEWS | 'ArrayBuffer', bytes: Uint8Array<ArrayBuffer>): Tagged {
    // Every byte becomes an argument of the call here, which the limit keeps to 8,192 at the most.
    // Far more could overflow the stack.
    if (bytes.length <= MOST_BYTES_IN_TEXT) return ['base64', kind, btoa(String.fromCharCode(...bytes))];

    this.attachments.push(bytes);
    this.#size += bytes.length;
    // The offsets count from the start of the first attachment, so 20,000 bytes that follow 16,000
    // get the range 16,000 to 36,000.
    return ['bytes', kind, this.#size - bytes.length, this.#size];
  }
}

function unpackAll(text: string, attachments: Uint8Array): unknown {
  function unpack(value: Packed): unknown {
    if (value === null || typeof value !== 'object') return value;
    // An object that is no array is a record, whose values were packed one by one.
    if (!Array.isArray(value)) return mapValues(value, unpack);

    switch (value[0]) {
      case 'undefined':
        return undefined;
      case 'json':
        return value[1];
      case 'number':
        return Number(value[1]);
      case 'bigint':
        return BigInt(value[1]);
      case 'date':
        return new Date(Number(value[1]));
      case 'error':
        return Object.assign(new Error(value[2]), { name: value[1] });
      case 'array':
        return value[1].map(unpack);
      case 'set':
        return new Set(value[1].map(unpack));
      case 'map':
        return new Map(value[1].map(([key, item]) => [unpack(key), unpack(item)]));
      case 'bytes': {
        const [, kind, start, end] = value;
        // This copies the range into a buffer of its own. `viewOf` would otherwise span the whole
        // parcel, and wider elements could not start at an odd offset.
        return viewOf(kind, new Uint8Array(attachments.subarray(start, end)));
      }
      case 'base64': {
        const [, kind, text] = value;
        return viewOf(
          kind,
          Uint8Array.from(atob(text), (character) => character.charCodeAt(0)),
        );
      }
    }
  }

  return unpack(JSON.parse(text));
}

/**
 * Encodes what structured cloning would, short of cycles: as text for the pipe, or as a parcel of the text's
 * length, the text, and the bytes it refers to.
 */
export function encode(value: unknown): string | Blob {
  const packer = new Packer();
  const text = JSON.stringify(packer.pack(value));
  // A single attachment is enough to make a parcel, however short the text, since text alone has
  // nowhere to put the bytes.
  if (packer.attachments.length === 0 && text.length <= LONGEST_PIPE_TEXT) return text;

  // Encoded before it is measured, because the length must count bytes and not characters.
  const head = new TextEncoder().encode(text);
  return new Blob([Uint32Array.of(head.length), head, ...packer.attachments]);
}

export function decode(encoded: string | Uint8Array): unknown {
  // `encode` gives text only when nothing was attached, so no tag in it refers to the empty array.
  if (typeof encoded === 'string') return unpackAll(encoded, new Uint8Array());

  // The bytes may lie inside a larger buffer, hence the offset. For a text of 10 bytes `textEnd`
  // is 14: the text fills bytes 4 to 13 and the attachments begin at 14.
  const textEnd = LENGTH_BYTES + new DataView(encoded.buffer, encoded.byteOffset).getUint32(0, true);
  const text = new TextDecoder().decode(encoded.subarray(LENGTH_BYTES, textEnd));
  return unpackAll(text, encoded.subarray(textEnd));
}
