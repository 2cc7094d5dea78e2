/*
 * Reads generated schema files and writes smaller ones that hold just what a set of modules needs.
 * cutSchema collects the words in those modules, indexes the types of all files by full name,
 * marks what the named calls and schemas reach, filters the descriptors in place and then prints
 * code. Each step has to finish for all files before the next begins, because types refer to each
 * other across files.
 */
import { readFileSync } from "node:fs";
import { fromBinary } from "@bufbuild/protobuf";
import {
  type DescriptorProto,
  type EnumDescriptorProto,
  type FileDescriptorProto,
  FileDescriptorProtoSchema,
} from "@bufbuild/protobuf/wkt";

type Type = DescriptorProto | EnumDescriptorProto;

const localName = (name: string) => name.charAt(0).toLowerCase() + name.slice(1);
/**
 * Only message descriptors have a field list, which is how they are told from enums here and
 * below.
 */
const nestedTypes = (type: Type): Type[] => ("field" in type ? [...type.nestedType, ...type.enumType] : []);
/** Only JSON speaks of an enum's values by name; a message needs the one that stands for nothing. */
function dropValues(type: Type): void {
  if ("value" in type) type.value.splice(1);
  nestedTypes(type).forEach(dropValues);
}

/**
 * Includes the fields of nested messages, since these stay with the outer one. Scalar fields name
 * no type that keep could find, so it passes over them.
 */
const heldTypes = (type: Type): string[] =>
  "field" in type ? [...type.field.map(({ typeName }) => typeName), ...type.nestedType.flatMap(heldTypes)] : [];

function readFile(path: string) {
  const code = readFileSync(path, "utf8");
  const [, encoded = ""] = /fileDesc\("([^"]+)"/.exec(code) ?? [];
  const [, variable = ""] = /^export const (file_\w+)/m.exec(code) ?? [];
  const file = fromBinary(FileDescriptorProtoSchema, Buffer.from(encoded, "base64"));
  // Each import is expected on a line of its own with a single file variable in the braces: names
  // is later compared whole with such variables, and the line is written out again unchanged.
  const imports = [...code.matchAll(/^import \{ (file_[^}]+) \} from .*$/gm)].map(([line, names = ""]) => ({
    line,
    names,
  }));
  return { path, variable, file, imports };
}

/**
 * Cuts generated schema files down to what some modules use: the calls and messages that they name, and all that these hold.
 * Returns each file's new code; `describe` writes a file, made with the files that it builds on, as an expression.
 */
export function cutSchema(
  paths: readonly string[],
  modules: readonly string[],
  describe: (file: FileDescriptorProto, imports: string) => string,
): Map<string, string> {
  // Any whole word counts, even in a comment or a string, so a mere mention is enough to keep a
  // call.
  const words = new Set(modules.flatMap((path) => readFileSync(path, "utf8").match(/\w+/g) ?? []));
  const schema = paths.map(readFile);

  // A nested type stays with the one around it.
  const outermost = new Map<string, Type>();
  // In package a.v1, a message Order with a nested Stop gives .a.v1.Order and .a.v1.Order.Stop,
  // both leading to Order. The dot in front matches the way descriptors name a field's type.
  const settle = (type: Type, name: string, outer = type) => {
    outermost.set(name, outer);
    for (const nested of nestedTypes(type)) settle(nested, `${name}.${nested.name}`, outer);
  };
  for (const { file } of schema) {
    for (const type of [...file.messageType, ...file.enumType]) settle(type, `.${file.package}.${type.name}`);
  }

  const kept = new Set<Type>();
  const keep = (name: string) => {
    const type = outermost.get(name);
    // Stopping at types already kept also ends the recursion for messages that hold themselves or
    // each other.
    if (!type || kept.has(type)) return;
    kept.add(type);
    heldTypes(type).forEach(keep);
  };
  for (const { file } of schema) {
    file.service = file.service.filter(({ name }) => words.has(name));
    for (const service of file.service) {
      // Descriptors write ListBrands where callers write listBrands, so the first letter is
      // lowered before comparing.
      service.method = service.method.filter(({ name }) => words.has(localName(name)));
      for (const { inputType, outputType } of service.method) [inputType, outputType].forEach(keep);
    }
    // Messages used without a call are recognized by their schema constant: OrderSchema keeps
    // Order, the word Order alone does not.
    for (const { name } of file.messageType) if (words.has(`${name}Schema`)) keep(`.${file.package}.${name}`);
  }
  for (const { file } of schema) {
    file.messageType = file.messageType.filter((type) => kept.has(type));
    file.enumType = file.enumType.filter((type) => kept.has(type));
    [...file.messageType, ...file.enumType].forEach(dropValues);
  }

  // A file left without types is no longer imported by the others, though it still gets its own
  // entry in the result.
  const empty = schema.filter(({ file }) => file.messageType.length + file.enumType.length === 0);
  const unused = new Set(empty.map(({ variable }) => variable));
  return new Map(
    schema.map(({ path, variable, file, imports }) => {
      const used = imports.filter(({ names }) => !unused.has(names));
      // The printed indexes are positions in the filtered lists. They fit only because describe
      // receives the same filtered file.
      const code = [
        'import { messageDesc, serviceDesc } from "@bufbuild/protobuf/codegenv2";',
        ...used.map(({ line }) => line),
        `export const ${variable} = /*@__PURE__*/ ${describe(file, `[${used.map(({ names }) => names)}]`)};`,
        ...file.messageType.map(
          ({ name }, index) => `export const ${name}Schema = /*@__PURE__*/ messageDesc(${variable}, ${index});`,
        ),
        ...file.service.map(
          ({ name }, index) => `export const ${name} = /*@__PURE__*/ serviceDesc(${variable}, ${index});`,
        ),
      ];
      return [path, code.join("\n")];
    }),
  );
}
