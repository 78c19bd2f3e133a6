/** The two runtimes have different fast paths for base64. */
export interface Base64 {
  encode(bytes: Uint8Array): string;
  decode(text: string): Uint8Array<ArrayBuffer>;
}

type Packed = null | boolean | number | string | Tagged | { [key: string]: Packed };

/** Every array on the wire is a tag and its content, so no record can be mistaken for a tagged value. */
type Tagged =
  | ['undefined']
  | ['number' | 'bigint' | 'date' | 'buffer', string]
  | ['view', string, keyof typeof VIEWS]
  | ['error', string, string]
  | ['array' | 'set', Packed[]]
  | ['map', [Packed, Packed][]];

const VIEWS = {
  Uint8Array,
  Uint8ClampedArray,
  Int8Array,
  Uint16Array,
  Int16Array,
  Uint32Array,
  Int32Array,
  Float32Array,
  Float64Array,
};

function isViewName(name: string): name is keyof typeof VIEWS {
  return Object.hasOwn(VIEWS, name);
}

function mapValues<From, To>(record: Record<string, From>, convert: (value: From) => To): Record<string, To> {
  return Object.fromEntries(Object.entries(record).map(([key, value]) => [key, convert(value)]));
}

/** The DevTools pipe carries text. This carries over it what structured cloning would, short of cycles. */
export function createCodec(base64: Base64) {
  function packObject(value: object): Packed {
    if (Array.isArray(value)) return ['array', Array.from(value, pack)];
    if (value instanceof Date) return ['date', String(value.getTime())];
    if (value instanceof Error) return ['error', value.name, value.message];
    if (value instanceof Set) return ['set', Array.from(value, pack)];
    if (value instanceof Map) return ['map', Array.from(value, ([key, item]) => [pack(key), pack(item)])];
    if (value instanceof ArrayBuffer) return ['buffer', base64.encode(new Uint8Array(value))];

    if (ArrayBuffer.isView(value)) {
      const bytes = new Uint8Array(value.buffer, value.byteOffset, value.byteLength);
      const { name } = value.constructor;
      return ['view', base64.encode(bytes), isViewName(name) ? name : 'Uint8Array'];
    }

    return mapValues({ ...value }, pack);
  }

  function pack(value: unknown): Packed {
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
        return value === null ? null : packObject(value);
      default:
        throw new TypeError(`A ${typeof value} cannot be sent between processes`);
    }
  }

  function unpack(value: Packed): unknown {
    if (value === null || typeof value !== 'object') return value;
    if (!Array.isArray(value)) return mapValues(value, unpack);

    switch (value[0]) {
      case 'undefined':
        return undefined;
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
      case 'buffer':
        return base64.decode(value[1]).buffer;
      case 'view':
        return new VIEWS[value[2]](base64.decode(value[1]).buffer);
    }
  }

  return {
    encode: (value: unknown): string => JSON.stringify(pack(value)),
    decode: (text: string): unknown => unpack(JSON.parse(text)),
  };
}
