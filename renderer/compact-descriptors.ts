import { readdirSync } from "node:fs";
import { readFile } from "node:fs/promises";
import { resolve } from "node:path";
import { fromBinary } from "@bufbuild/protobuf";
import { type FileDescriptorProto, FileDescriptorProtoSchema } from "@bufbuild/protobuf/wkt";
import type { Plugin } from "vite";
import { describeSchemaFile } from "./describe-schema-file";
import { cutSchema } from "./early-schema";

const ENUMS = "?enums";
const EARLY = "?early";
const enumBlock = /^export enum (\w+) \{$.*?^\}$/gms;

const inProject = (path: string) => resolve(import.meta.dirname, "..", path);

/** What the first screen has of the schema's users. Each sees only the calls and messages that one of them names. */
const EARLY_MODULES = [
  "dashboard-app/fleet/vehicle-types/data/use-vehicle-types.ts",
  "dashboard-app/orders/data/order-cache.ts",
  "dashboard-app/orders/data/use-fleet-price-rules.ts",
  "dashboard-app/orders/data/use-order.ts",
  "dashboard-app/orders/rules/order-live-event.ts",
  "dashboard-app/runtime/time/time-window.ts",
].map(inProject);

const READER = `import { enumOf, schemaFile } from ${JSON.stringify(inProject("renderer/schema-file.ts"))};\n`;
const describe = (file: FileDescriptorProto, imports = "[]") => `schemaFile(${describeSchemaFile(file)}, ${imports})`;

const redescribe = (code: string) =>
  code
    .replace(/fileDesc\("([^"]+)"(?:, (\[.*?\]))?\)/, (whole, encoded: string, imports?: string) => {
      const file = fromBinary(FileDescriptorProtoSchema, Buffer.from(encoded, "base64"));
      // Of the older syntax the library has some files for generators.
      return file.syntax === "proto3" ? describe(file, imports) : whole;
    })
    // Custom options are for the platform and code generators. Without them, pages do without the schema of schemas.
    .replace("[file_google_protobuf_descriptor]", "[]")
    .replaceAll(/^export const \w+: GenExtension<.*\n.*;$/gm, "");

/** An enum as the list of its names, where these are numbered from zero. */
function shortEnum(block: string): string {
  const [, name] = /^export enum (\w+)/.exec(block) ?? [];
  const values = [...block.matchAll(/^ {2}(\w+) = (-?\d+),$/gm)];
  if (values.some(([, , number], index) => Number(number) !== index)) return block;
  return `export const ${name} = /* @__PURE__ */ enumOf("${values.map(([, value]) => value).join(" ")}");`;
}

/** All enums of a schema file, or the named one. A module that hands out all is not packed itself, so each goes where it is used. */
function enumModule(code: string, path: string, wanted?: string): string {
  const enums = [...code.matchAll(enumBlock)];
  if (wanted) return READER + enums.flatMap(([block, name]) => (name === wanted ? shortEnum(block) : [])).join("");
  return enums.map(([, name]) => `export { ${name} } from ${JSON.stringify(`${path}${ENUMS}=${name}`)};`).join("\n");
}

/**
 * Makes the generated schema lighter for pages. Its descriptors stand there as Base64, which hardly compresses and takes long
 * to read: pages get them as JSON. Each of its enums becomes a module of its own, so that whoever only compares a status
 * brings neither the whole schema nor all enums into the first script. And the first screen has a small schema of its own.
 */
export function compactDescriptors(): Plugin {
  let early: Map<string, string>;
  return {
    name: "compact-descriptors",
    enforce: "pre",
    buildStart() {
      const files = readdirSync(inProject("sdk/gen"), { recursive: true, encoding: "utf8" });
      const schema = files.filter((name) => name.endsWith("_pb.ts")).map((name) => inProject(`sdk/gen/${name}`));
      early = cutSchema(schema, EARLY_MODULES, describe);
    },
    async resolveId(source, importer) {
      if (!source.endsWith("_pb") || !importer) return null;
      if (!importer.endsWith(EARLY) && !EARLY_MODULES.includes(importer)) return null;
      const whole = await this.resolve(source, importer.replace(EARLY, ""), { skipSelf: true });
      return whole && whole.id + EARLY;
    },
    async load(id) {
      if (id.endsWith(`_pb.ts${EARLY}`)) {
        const path = id.slice(0, -EARLY.length);
        return {
          code: `${READER}${early.get(path)}\nexport * from ${JSON.stringify(path + ENUMS)};\n`,
          moduleSideEffects: false,
        };
      }
      const [path = "", name] = id.split(ENUMS);
      if (name === undefined) return null;
      return { code: enumModule(await readFile(path, "utf8"), path, name.slice(1)), moduleSideEffects: false };
    },
    transform: {
      filter: { id: /(\/sdk\/gen\/.*_pb\.ts|\/(wkt\/google\/protobuf|connect\/dist\/.*)\/\w+_pb\.js)$/ },
      handler(code, id) {
        const names = [...code.matchAll(/^export enum (\w+)/gm)].map(([, name]) => name);
        const lighter = READER + redescribe(code.replace(enumBlock, ""));
        return names.length > 0
          ? `${lighter}\nexport { ${names.join(", ")} } from ${JSON.stringify(id + ENUMS)};\n`
          : lighter;
      },
    },
  };
}
