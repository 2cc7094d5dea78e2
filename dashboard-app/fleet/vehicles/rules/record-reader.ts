import type { DescMessage, MessageShape } from "@bufbuild/protobuf";
import { isMessage } from "@bufbuild/protobuf";
import { type Timestamp, TimestampSchema, timestampDate } from "@bufbuild/protobuf/wkt";

type FieldName<Message> = Exclude<keyof Message, "$typeName" | "$unknown">;
type Plain<Value> = Value extends Timestamp ? Date : Value extends bigint ? number : Value;

/** A message as screens use it: with dates and ordinary numbers. */
export type PlainRecord<Message, Nullable extends keyof Message = never> = {
  [Name in FieldName<Message>]: Name extends Nullable ? Plain<NonNullable<Message[Name]>> | null : Plain<Message[Name]>;
};

type NullRules<Message, Empty, Absent> = {
  /** An empty text or a zero says that nobody has given it. */
  emptyIsNull?: readonly (Empty & FieldName<Message>)[];
  /** Only a missing value says so; a zero counts. */
  absentIsNull?: readonly (Absent & FieldName<Message>)[];
};

function toPlain(value: unknown): unknown {
  if (typeof value === "bigint") return Number(value);
  if (isMessage(value, TimestampSchema)) return timestampDate(value);
  return Array.isArray(value) ? [...value] : value;
}

/** Makes the function that reads one kind of message. Many places of a screen may read the same one: they share the record. */
export function recordReader<
  Desc extends DescMessage,
  const Empty extends keyof MessageShape<Desc> = never,
  const Absent extends keyof MessageShape<Desc> = never,
>(
  { fields }: Desc,
  { emptyIsNull = [], absentIsNull = [] }: NullRules<MessageShape<Desc>, Empty, Absent> = {},
): (message: MessageShape<Desc>) => PlainRecord<MessageShape<Desc>, Empty | Absent> {
  const empty = new Set<string>(emptyIsNull.map(String));
  const absent = new Set<string>(absentIsNull.map(String));
  const read = (message: MessageShape<Desc>) =>
    Object.fromEntries(
      fields.map(({ localName }) => {
        const value = toPlain((message as unknown as Record<string, unknown>)[localName]);
        const isNull = (empty.has(localName) && !value) || (absent.has(localName) && value === undefined);
        return [localName, isNull ? null : value];
      }),
    ) as PlainRecord<MessageShape<Desc>, Empty | Absent>;
  const records = new WeakMap<MessageShape<Desc>, ReturnType<typeof read>>();
  return (message) => {
    const record = records.get(message) ?? read(message);
    records.set(message, record);
    return record;
  };
}
