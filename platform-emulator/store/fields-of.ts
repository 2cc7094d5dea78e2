import type { Message } from "@bufbuild/protobuf";

/** The fields of a message, to make a new one from: `create` takes a whole message as it is. */
export function fieldsOf<Record extends Message>(message: Record): Omit<Record, "$typeName" | "$unknown"> {
  const { $typeName: _name, $unknown: _unknown, ...fields } = message;
  return fields;
}
