/*
 * Holds the schemas that pages make at run time against the generated ones. Each generated file is
 * described, made again by `schemaFile` and summarized, and the two summaries must be equal. Since
 * a summary reads fields, values and methods, it also sets off the work that `schemaFile` puts
 * off.
 */
import type { DescFile } from "@bufbuild/protobuf";
import type { GenFile } from "@bufbuild/protobuf/codegenv2";
import { nestedTypes } from "@bufbuild/protobuf/reflect";
import { expect, it } from "vitest";
import { OrderVisibility } from "#sdk/gen/orders/v1/order_pb";
import { describeSchemaFile } from "./describe-schema-file";
import { enumOf, schemaFile } from "./schema-file";

const generated = import.meta.glob<Record<string, DescFile>>("../sdk/gen/**/*_pb.ts", { eager: true });

/** Everything that reading and writing messages depends on. Other types are held by name. */
const plain = (description: object) =>
  Object.fromEntries(
    Object.entries(description).flatMap(([key, value]) => {
      if (key === "proto") return [];
      // A field's parent, message or enum shrinks to its type name, which also ends the circle
      // between them; files, groups and other objects fall away.
      if (typeof value === "object") return typeof value?.typeName === "string" ? [[key, value.typeName]] : [];
      return typeof value === "function" ? [] : [[key, value]];
    }),
  );

const summarize = (file: DescFile) =>
  [...nestedTypes(file)].map((type) => {
    if (type.kind === "message") return [plain(type), type.fields.map(plain), type.members.map(plain)];
    // What a value is called in code stands in the code.
    const named = { sharedPrefix: undefined, localName: undefined };
    if (type.kind === "enum") {
      return [{ ...plain(type), ...named }, type.values.map((value) => ({ ...plain(value), ...named }))];
    }
    return type.kind === "service" ? [plain(type), type.methods.map(plain)] : [];
  });

it("gives pages the same schema as the generated files", () => {
  const made = new Map<string, GenFile>();
  const make = (file: DescFile): GenFile => {
    const known = made.get(file.name);
    if (known) return known;
    // Pages have no use for custom options, and so none for the schema of schemas.
    const imports = file.extensions.length > 0 ? [] : file.dependencies.map(make);
    // The description is a JSON string inside another: the outer one is read here, the inner one
    // by `schemaFile`.
    const own = schemaFile(JSON.parse(describeSchemaFile(file.proto)), imports);
    made.set(file.name, own);
    // Extensions give empty summaries, and only the generated side has them.
    expect(summarize(own)).toEqual(summarize(file).filter(({ length }) => length > 0));
    return own;
  };
  const files = Object.values(generated).flatMap((module) =>
    Object.values(module).filter(({ kind }) => kind === "file"),
  );
  files.forEach(make);
  // Without this, a pattern that matches no files would pass.
  expect(made.size).toBeGreaterThan(50);
});

it("gives pages the same enums", () => {
  expect(enumOf("UNSPECIFIED MARKETPLACE FLEET_ONLY")).toEqual(OrderVisibility);
});
