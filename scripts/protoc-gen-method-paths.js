/*
 * Reads the generator's request from standard input, groups the methods of its services by their
 * access option, and answers on standard output with one TypeScript file that holds the lists.
 */
import { readFileSync, writeFileSync } from "node:fs";
import { create, createFileRegistry, fromBinary, getOption, toBinary } from "@bufbuild/protobuf";
import {
  CodeGeneratorRequestSchema,
  CodeGeneratorResponse_Feature,
  CodeGeneratorResponseSchema,
  FileDescriptorSetSchema,
} from "@bufbuild/protobuf/wkt";

// A plugin of the schema's generator: lists the paths of all methods, so that the desktop host knows what pages may call
// without loading the schema itself.

const { protoFile } = fromBinary(CodeGeneratorRequestSchema, readFileSync(0));
const registry = createFileRegistry(create(FileDescriptorSetSchema, { file: protoFile }));
const access = registry.getExtension("common.v1.access");
/**
 * The access option's number picks a name by position: 0 is member, 1 public, 2 operator. The
 * order must therefore match the option's values.
 */
const GROUPS = ["member", "public", "operator"];

const methods = [...registry]
  .filter((type) => type.kind === "service")
  .flatMap((service) => service.methods)
  .map((method) => ({ path: `/${method.parent.typeName}/${method.name}`, group: GROUPS[getOption(method, access)] }));

const listed = GROUPS.map((group) => {
  // Sorted, so that moving a declaration in the schema leaves the file as it was.
  const paths = methods.filter((method) => method.group === group).map(({ path }) => `    "${path}",\n`);
  return `  ${group}: [\n${paths.sort().join("")}  ],\n`;
});
const content = `/** The paths of the platform's methods, by who may call them. */
export const METHOD_PATHS: Readonly<Record<"${GROUPS.join('" | "')}", readonly string[]>> = {
${listed.join("")}};
`;

const response = create(CodeGeneratorResponseSchema, {
  file: [{ name: "method-paths.ts", content }],
  supportedFeatures: BigInt(CodeGeneratorResponse_Feature.PROTO3_OPTIONAL),
});
// Standard output carries the binary answer, so nothing else may be printed there.
writeFileSync(1, toBinary(CodeGeneratorResponseSchema, response));
