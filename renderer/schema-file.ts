/*
 * Builds schema objects for messages, enums and services from a JSON description. `schemaFile`
 * first makes a shell for each of them and enters messages and enums under their full names;
 * fields, values and methods stand behind getters that work them out at the first read. By then
 * all names of the file are known, so types may refer to one another in any order or in a circle.
 * Names from other files are found through `typesOf`, so dependencies have to be made by
 * `schemaFile` beforehand.
 */
import type {
  DescEnum,
  DescEnumValue,
  DescField,
  DescFile,
  DescMessage,
  DescMethod,
  DescOneof,
  DescService,
} from "@bufbuild/protobuf";
import type { GenFile } from "@bufbuild/protobuf/codegenv2";
import { protoCamelCase, safeObjectProperty } from "@bufbuild/protobuf/reflect";
import type {
  DescriptorProto,
  EnumDescriptorProto,
  FieldDescriptorProto,
  FileDescriptorProto,
  ServiceDescriptorProto,
} from "@bufbuild/protobuf/wkt";

// What `describeSchemaFile` writes: descriptors without all that is empty or usual.
type Plain<Proto> = Partial<Omit<Proto, "name">> & { name: string };

const EDITION_PROTO3 = 999;
const REPEATED = 3;
const TYPE = { string: 9, message: 11, bytes: 12, enum: 14 };
const PRESENCE = { explicit: 1, implicit: 2 };

type Type = DescMessage | DescEnum;
const typesOf = new WeakMap<DescFile, ReadonlyMap<string, Type>>();

/**
 * Does for pages what the schema library's `fileDesc` does: makes a schema file of its description. The library describes
 * every field of every message at once, which takes a good part of the start; here that waits until a message is used.
 */
export function schemaFile(description: string, dependencies: GenFile[] = []): GenFile {
  const proto: Plain<FileDescriptorProto> = JSON.parse(description);
  const types = new Map<string, Type>();
  const file: DescFile = {
    kind: "file",
    edition: EDITION_PROTO3,
    name: proto.name.replace(/\.proto$/, ""),
    dependencies,
    enums: [],
    messages: [],
    extensions: [],
    services: [],
    deprecated: false,
    proto: proto as FileDescriptorProto,
  };
  typesOf.set(file, types);

  // References carry a leading dot, as in `.orders.v1.Order`, which the keys lack. The search
  // covers this file and its direct dependencies, not theirs. Only the late getters call it, so a
  // missing type throws when a message or service that names it is first used, not when the file
  // is made.
  function find(name: string): Type {
    const typeName = name.slice(1);
    const found = types.get(typeName) ?? dependencies.map((known) => typesOf.get(known)?.get(typeName)).find(Boolean);
    if (!found) throw new Error(`The schema lacks ${typeName}`);
    return found;
  }

  function addMessage(proto: Plain<DescriptorProto>, parent?: DescMessage): DescMessage {
    const content = once(() => messageContent(message, find));
    const message: DescMessage = {
      kind: "message",
      typeName: `${parent?.typeName ?? file.proto.package}.${proto.name}`,
      name: proto.name,
      file,
      parent,
      nestedEnums: [],
      nestedMessages: [],
      nestedExtensions: [],
      deprecated: false,
      proto: proto as DescriptorProto,
      get fields() {
        return content().fields;
      },
      get field() {
        return content().field;
      },
      get oneofs() {
        return content().oneofs;
      },
      get members() {
        return content().members;
      },
    };
    types.set(message.typeName, message);
    message.nestedEnums.push(...(proto.enumType ?? []).map((nested) => addEnum(nested, message)));
    // Entries of maps are entered in `types` like other messages, because the map's field finds
    // its entry there by name; only the list of nested messages leaves them out.
    const nested = (proto.nestedType ?? []).map((nested) => addMessage(nested, message));
    // The entries of a map are no message of their own.
    message.nestedMessages.push(...nested.filter((entry) => !isMapEntry(entry)));
    return message;
  }

  function addEnum(proto: Plain<EnumDescriptorProto>, parent?: DescMessage): DescEnum {
    const content = once(() => enumContent(enumeration));
    const enumeration: DescEnum = {
      kind: "enum",
      typeName: `${parent?.typeName ?? file.proto.package}.${proto.name}`,
      name: proto.name,
      file,
      parent,
      open: true,
      deprecated: false,
      proto: proto as EnumDescriptorProto,
      get values() {
        return content().values;
      },
      get value() {
        return content().value;
      },
    };
    types.set(enumeration.typeName, enumeration);
    return enumeration;
  }

  function addService(proto: Plain<ServiceDescriptorProto>): DescService {
    const content = once(() => serviceContent(service, find));
    const service: DescService = {
      kind: "service",
      typeName: `${file.proto.package}.${proto.name}`,
      name: proto.name,
      file,
      deprecated: false,
      proto: proto as ServiceDescriptorProto,
      get methods() {
        return content().methods;
      },
      get method() {
        return content().method;
      },
    };
    return service;
  }

  file.enums.push(...(proto.enumType ?? []).map((type) => addEnum(type)));
  file.messages.push(...(proto.messageType ?? []).map((type) => addMessage(type)));
  file.services.push(...(proto.service ?? []).map(addService));
  return file;
}

/** What TypeScript makes of an enum: the way from names to numbers, and back. */
export function enumOf(names: string): Record<string | number, string | number> {
  // A name's place is its number, so this suits only enums that count from 0 without gaps: `A B`
  // gives `{ A: 0, 0: "A", B: 1, 1: "B" }`.
  const values = names.split(" ").map((name, number) => ({ [name]: number, [number]: name }));
  return Object.assign({}, ...values);
}

/**
 * Keeps the first result, so that a field read twice is the same object. If `make` throws, nothing
 * is kept and the next call tries again.
 */
function once<Value>(make: () => Value): () => Value {
  let value: Value | undefined;
  return () => {
    value ??= make();
    return value;
  };
}

const isMapEntry = ({ proto }: DescMessage) => proto.options?.mapEntry === true;

function messageContent(parent: DescMessage, find: (name: string) => Type) {
  const oneofs = (parent.proto.oneofDecl ?? []).map((proto): DescOneof => {
    const localName = safeObjectProperty(protoCamelCase(proto.name));
    return { kind: "oneof", name: proto.name, localName, parent, fields: [], deprecated: false, proto };
  });
  const fields = (parent.proto.field ?? []).map((proto) => {
    // An optional field stands in a group of its own, which only the wire format knows.
    const oneof = proto.oneofIndex === undefined || proto.proto3Optional ? undefined : oneofs[proto.oneofIndex];
    const field = describeField(proto, parent, oneof, find);
    oneof?.fields.push(field);
    return field;
  });
  // Groups of optional fields stayed empty above and drop out here. `members` follows the order of
  // the fields and names a group once, where its first field stands: `a` and `b` of group `g`,
  // then `c`, give `g`, `c`.
  return {
    fields,
    field: Object.fromEntries(fields.map((field) => [field.localName, field])),
    oneofs: oneofs.filter((oneof) => oneof.fields.length > 0),
    members: [...new Set(fields.map((field) => field.oneof ?? field))],
  };
}

function describeField(
  proto: FieldDescriptorProto,
  parent: DescMessage,
  oneof: DescOneof | undefined,
  find: (name: string) => Type,
): DescField {
  const { name, number, type } = proto;
  const camelName = protoCamelCase(name);
  const isRepeated = proto.label === REPEATED;
  const isScalar = type !== TYPE.message && type !== TYPE.enum;
  const used = isScalar ? undefined : find(proto.typeName);
  const kind = isScalar ? "scalar" : type === TYPE.enum ? "enum" : "message";
  // Explicit presence tells an unset field from one that holds its default. Lists and maps, which
  // are both repeated, never have it.
  const isExplicit = !isRepeated && (oneof !== undefined || proto.proto3Optional || kind === "message");
  // Inside a oneof the local name is a value of `case`, not a property of the message, so it needs
  // no escape from names such as `constructor`. A list of numbers, booleans or enums is packed;
  // one of strings, bytes or messages is not.
  const field = {
    kind: "field",
    name,
    number,
    localName: oneof ? camelName : safeObjectProperty(camelName),
    jsonName: proto.jsonName ?? camelName,
    parent,
    oneof,
    deprecated: proto.options?.deprecated ?? false,
    presence: isExplicit ? PRESENCE.explicit : PRESENCE.implicit,
    utf8Validation: true,
    proto,
    fieldKind: isRepeated ? "list" : kind,
    listKind: isRepeated ? kind : undefined,
    mapKind: undefined,
    mapKey: undefined,
    scalar: isScalar ? type : undefined,
    message: used?.kind === "message" ? used : undefined,
    enum: used?.kind === "enum" ? used : undefined,
    longAsString: false,
    delimitedEncoding: kind === "message" ? false : undefined,
    packed: isRepeated ? kind !== "message" && type !== TYPE.string && type !== TYPE.bytes : undefined,
    getDefaultValue: isRepeated ? undefined : () => undefined,
  };
  // On the wire a map is a list of entry messages. A `map<string, Order>` gets here as a list of
  // its entry type and leaves with `fieldKind` "map", `mapKey` 9, `mapKind` "message" and `Order`
  // as its `message`.
  if (!isRepeated || used?.kind !== "message" || !isMapEntry(used)) return field as unknown as DescField;
  // The order counts: the key is the entry's first field, the value its second.
  const [key, value] = used.fields;
  const { fieldKind: mapKind, scalar, message, enum: enumeration } = value as DescField;
  const map = { fieldKind: "map", listKind: undefined, packed: undefined, mapKey: key?.scalar, mapKind };
  return { ...field, ...map, scalar, message, enum: enumeration } as unknown as DescField;
}

function enumContent(parent: DescEnum) {
  const values = parent.proto.value.map((proto): DescEnumValue => {
    const { name, number } = proto;
    return { kind: "enum_value", name, localName: name, jsonName: name, number, parent, deprecated: false, proto };
  });
  // Where two names share a number, the later one wins in `value`, while `values` keeps both.
  return { values, value: Object.fromEntries(values.map((value) => [value.number, value])) };
}

function serviceContent(parent: DescService, find: (name: string) => Type) {
  // A streaming flag that the description leaves out counts as false, so a method with neither is
  // unary. `ListOrders` gets the local name `listOrders`.
  const methods = parent.proto.method.map((proto) => {
    const { name, clientStreaming, serverStreaming, options } = proto;
    const streaming = serverStreaming ? "server_streaming" : "unary";
    return {
      kind: "rpc",
      name,
      localName: safeObjectProperty(name.charAt(0).toLowerCase() + name.slice(1)),
      parent,
      methodKind: clientStreaming ? (serverStreaming ? "bidi_streaming" : "client_streaming") : streaming,
      input: find(proto.inputType),
      output: find(proto.outputType),
      idempotency: options?.idempotencyLevel ?? 0,
      deprecated: false,
      proto,
    } as DescMethod;
  });
  return { methods, method: Object.fromEntries(methods.map((method) => [method.localName, method])) as never };
}
