/**
 * What JSON can hold. `createWireFormat` makes a pair of functions: `pack` encodes a value into
 * this form and writes it as text, `unpack` reads the text and decodes it. Values that JSON lacks
 * travel as an object whose `$` names their kind, and `decode` chooses by that tag. The caller
 * supplies the base64 functions, because the host and the pages each have their own.
 */
type Encoded = null | string | number | boolean | Encoded[] | { [key: string]: Encoded };

/**
 * Turns what structured cloning carries into JSON and back. The function runs in the host and, as text, in pages: it may
 * use nothing from outside itself.
 */
export function createWireFormat(
  toBase64: (bytes: Uint8Array) => string,
  fromBase64: (text: string) => Uint8Array<ArrayBuffer>,
) {
  function encode(value: unknown): Encoded {
    if (value === null || typeof value === "string" || typeof value === "boolean") return value;
    if (value === undefined) return { $: "undefined" };
    // JSON would turn `NaN` and the infinities into `null`, so they travel as text: `NaN` becomes
    // `{ $: "number", value: "NaN" }`.
    if (typeof value === "number") return Number.isFinite(value) ? value : { $: "number", value: String(value) };
    if (typeof value === "bigint") return { $: "bigint", value: String(value) };
    // Functions and symbols end here, as they would in structured cloning.
    if (typeof value !== "object") throw new Error("An object could not be cloned.");
    if (Array.isArray(value)) return value.map(encode);
    if (value instanceof ArrayBuffer) return { $: "buffer", value: toBase64(new Uint8Array(value)) };
    if (ArrayBuffer.isView(value)) {
      // Only the bytes in view are sent: three bytes at offset 8 of a large buffer stay three.
      // They come back as a `Uint8Array`, whatever the view was.
      return { $: "bytes", value: toBase64(new Uint8Array(value.buffer, value.byteOffset, value.byteLength)) };
    }
    if (value instanceof Date) return { $: "date", value: value.getTime() };
    if (value instanceof Error) return { $: "error", value: value.message };
    const fields = Object.fromEntries(Object.entries(value).map(([key, field]) => [key, encode(field)]));
    // An object with a `$` of its own is wrapped, lest it be taken for a tag: `{ $: "date" }`
    // travels as `{ $: "object", value: { $: "date" } }`.
    return "$" in value ? { $: "object", value: fields } : fields;
  }

  function decode(value: Encoded): unknown {
    if (value === null || typeof value !== "object") return value;
    if (Array.isArray(value)) return value.map(decode);
    switch (value.$) {
      // No tag means a plain object, since `encode` wraps those that have a `$`.
      case undefined:
        return decodeFields(value);
      case "undefined":
        return undefined;
      case "number":
        return Number(value.value);
      case "bigint":
        return BigInt(value.value as string);
      case "buffer":
        return fromBase64(value.value as string).buffer;
      case "bytes":
        return fromBase64(value.value as string);
      case "date":
        return new Date(value.value as number);
      case "error":
        return new Error(value.value as string);
      default:
        // The wrapped fields are decoded one by one without looking at their `$`, which here is
        // data.
        return decodeFields(value.value as { [key: string]: Encoded });
    }
  }

  function decodeFields(fields: { [key: string]: Encoded }) {
    return Object.fromEntries(Object.entries(fields).map(([key, field]) => [key, decode(field)]));
  }

  return {
    pack: (value: unknown) => JSON.stringify(encode(value)),
    unpack: (text: string) => decode(JSON.parse(text)),
  };
}

export const hostWireFormat = createWireFormat(
  (bytes) => Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength).toString("base64"),
  // A copy with a buffer of its own: small Node buffers share one.
  (text) => Uint8Array.from(Buffer.from(text, "base64")),
);
