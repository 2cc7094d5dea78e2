import type { DescFile } from "@bufbuild/protobuf";
import type { GenFile } from "@bufbuild/protobuf/codegenv2";
import { nestedTypes } from "@bufbuild/protobuf/reflect";
import { expect, it } from "vitest";
import { file_orders_v1_order } from "#sdk/gen/orders/v1/order_pb";
import { describeSchemaFile } from "./describe-schema-file";
import { schemaFile } from "./schema-file";

/** Everything that reading and writing messages depends on. Other types are held by name. */
const plain = (description: object) =>
  Object.entries(description).flatMap(([key, value]) => {
    if (typeof value === "object") return typeof value?.typeName === "string" ? [[key, value.typeName]] : [];
    return typeof value === "function" ? [] : [[key, value]];
  });

const summarize = (file: DescFile) =>
  [...nestedTypes(file)].map((type) => {
    if (type.kind === "message") return [plain(type), type.fields.map(plain), type.members.map(plain)];
    if (type.kind === "enum") return [plain(type), type.values.map(plain)];
    return type.kind === "service" ? [plain(type), type.methods.map(plain)] : [];
  });

it("gives pages the same schema as the generated files", () => {
  const made = new Map<string, GenFile>();
  const make = (file: DescFile): GenFile => {
    const known = made.get(file.name);
    if (known) return known;
    // Pages have no use for custom options, and so none for the schema of schemas.
    const imports = file.extensions.length > 0 ? [] : file.dependencies.map(make);
    const own = schemaFile(JSON.parse(describeSchemaFile(file.proto)), imports);
    made.set(file.name, own);
    expect(summarize(own)).toEqual(summarize(file).filter(({ length }) => length > 0));
    return own;
  };
  make(file_orders_v1_order);
  expect(made.size).toBeGreaterThan(5);
});
