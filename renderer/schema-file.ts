import { createFileRegistry } from "@bufbuild/protobuf";
import type { GenFile } from "@bufbuild/protobuf/codegenv2";
import { protoCamelCase } from "@bufbuild/protobuf/reflect";
import type {
  DescriptorProto,
  EnumDescriptorProto,
  FieldDescriptorProto,
  FileDescriptorProto,
  ServiceDescriptorProto,
} from "@bufbuild/protobuf/wkt";

/** What a description says where `describeSchemaFile` left it out. */
const DEFAULTS = {
  file: {
    $typeName: "google.protobuf.FileDescriptorProto",
    messageType: [],
    enumType: [],
    service: [],
    extension: [],
  },
  message: { field: [], nestedType: [], enumType: [], oneofDecl: [], extension: [] },
  field: { label: 1, typeName: "", extendee: "", defaultValue: "", oneofIndex: 0, proto3Optional: false },
  enumeration: { value: [] },
  service: { method: [] },
};

const complete = <Proto extends object>(proto: Proto, defaults: object): Proto =>
  Object.setPrototypeOf(proto, defaults);

function completeMessage(message: DescriptorProto): void {
  complete(message, DEFAULTS.message);
  message.field.forEach(completeField);
  message.nestedType.forEach(completeMessage);
  message.enumType.forEach(completeEnum);
}

function completeField(field: FieldDescriptorProto): void {
  complete(field, DEFAULTS.field);
  field.jsonName ??= protoCamelCase(field.name);
}

const completeEnum = (enumeration: EnumDescriptorProto) => complete(enumeration, DEFAULTS.enumeration);
const completeService = (service: ServiceDescriptorProto) => complete(service, DEFAULTS.service);

/**
 * Does for pages what the schema library's `fileDesc` does: makes a schema file of its description. The library reads it from
 * bytes, for which it first describes its own descriptions; from JSON it takes a third of that time.
 */
export function schemaFile(description: string, imports: readonly GenFile[] = []): GenFile {
  const proto: FileDescriptorProto = complete(JSON.parse(description), DEFAULTS.file);
  proto.dependency = imports.map((file) => file.proto.name);
  proto.messageType.forEach(completeMessage);
  proto.enumType.forEach(completeEnum);
  proto.service.forEach(completeService);
  const registry = createFileRegistry(proto, (name) => imports.find((file) => file.proto.name === name));
  const file = registry.getFile(proto.name);
  if (!file) throw new Error(`The schema lacks ${proto.name}`);
  return file;
}
