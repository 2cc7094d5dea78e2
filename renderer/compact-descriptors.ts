import { readdirSync } from "node:fs";
import { readFile } from "node:fs/promises";
import { resolve } from "node:path";
import type { Plugin } from "vite";
import { cutSchema } from "./early-schema";

const ENUMS = "?enums";
const EARLY = "?early";
const enumBlock = /^export enum \w+ \{$.*?^\}$/gms;

const inProject = (path: string) => resolve(import.meta.dirname, "..", path);

/** What the first screen has of the schema's users. Each sees only the calls and messages that one of them names. */
const EARLY_MODULES = [
  "dashboard-app/fleet/vehicle-types/data/use-vehicle-types.ts",
  "dashboard-app/order-detail/data/order-cache.ts",
  "dashboard-app/order-detail/data/use-fleet-price-rules.ts",
  "dashboard-app/order-detail/data/use-order.ts",
  "dashboard-app/order-detail/rules/order-live-event.ts",
  "dashboard-app/runtime/time/time-window.ts",
].map(inProject);

const bytes = (descriptor: Uint8Array) => `btoa(${JSON.stringify(Buffer.from(descriptor).toString("latin1"))})`;

/**
 * Makes the generated schema lighter for pages. Its descriptors stand there as Base64, which hardly compresses: as plain
 * bytes they take a third less. Its enums become modules of their own, so that whoever only compares a status does not bring
 * the whole schema into the first script. And the first screen has a small schema of its own.
 */
export function compactDescriptors(): Plugin {
  let early: Map<string, string>;
  return {
    name: "compact-descriptors",
    enforce: "pre",
    buildStart() {
      const files = readdirSync(inProject("sdk/gen"), { recursive: true, encoding: "utf8" });
      const schema = files.filter((name) => name.endsWith("_pb.ts")).map((name) => inProject(`sdk/gen/${name}`));
      early = cutSchema(schema, EARLY_MODULES, bytes);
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
          code: `${early.get(path)}\nexport * from ${JSON.stringify(path + ENUMS)};\n`,
          moduleSideEffects: false,
        };
      }
      if (!id.endsWith(`_pb.ts${ENUMS}`)) return null;
      const code = await readFile(id.slice(0, -ENUMS.length), "utf8");
      return { code: (code.match(enumBlock) ?? []).join("\n"), moduleSideEffects: false };
    },
    transform: {
      filter: { id: /\/sdk\/gen\/.*_pb\.ts$/ },
      handler(code, id) {
        const names = [...code.matchAll(/^export enum (\w+)/gm)].map(([, name]) => name);
        const lighter = code
          .replace(enumBlock, "")
          .replace(/fileDesc\("([^"]+)"/, (_, encoded: string) => `fileDesc(${bytes(Buffer.from(encoded, "base64"))}`);
        return names.length > 0
          ? `${lighter}\nexport { ${names.join(", ")} } from ${JSON.stringify(id + ENUMS)};\n`
          : lighter;
      },
    },
  };
}
