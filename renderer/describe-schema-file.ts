import { protoCamelCase } from "@bufbuild/protobuf/reflect";
import type { FileDescriptorProto } from "@bufbuild/protobuf/wkt";

/**
 * Writes a schema file's description as an expression for pages, for `schemaFile` to read. What `schemaFile` knows by itself
 * is left out, and so are options that only the platform and code generators read.
 */
export function describeSchemaFile({
  options: _,
  dependency: __,
  extension: ___,
  ...file
}: FileDescriptorProto): string {
  const json = JSON.stringify(file, (key, value) => {
    if (key === "$typeName" || key === "$unknown") return undefined;
    if (Array.isArray(value)) return value.length > 0 ? value : undefined;
    if (key === "options") return Object.keys(value ?? {}).some((name) => !name.startsWith("$")) ? value : undefined;
    if (value?.$typeName !== "google.protobuf.FieldDescriptorProto") return value;
    const { label, jsonName, ...field } = value;
    return {
      ...field,
      ...(label !== 1 && { label }),
      ...(jsonName && jsonName !== protoCamelCase(field.name) && { jsonName }),
    };
  });
  return JSON.stringify(json);
}
