import { readFile } from "node:fs/promises";
import type { Plugin } from "vite";

const ENUMS = "?enums";
const enumBlock = /^export enum \w+ \{$.*?^\}$/gms;

/**
 * Makes the generated schema lighter for pages. Its descriptors stand there as Base64, which hardly compresses: as plain
 * bytes they take a third less. Its enums become modules of their own, so that whoever only compares a status does not bring
 * the whole schema into the first script.
 */
export function compactDescriptors(): Plugin {
  return {
    name: "compact-descriptors",
    enforce: "pre",
    async load(id) {
      if (!id.endsWith(`_pb.ts${ENUMS}`)) return null;
      const code = await readFile(id.slice(0, -ENUMS.length), "utf8");
      return { code: (code.match(enumBlock) ?? []).join("\n"), moduleSideEffects: false };
    },
    transform: {
      filter: { id: /\/sdk\/gen\/.*_pb\.ts$/ },
      handler(code, id) {
        const names = [...code.matchAll(/^export enum (\w+)/gm)].map(([, name]) => name);
        const lighter = code.replace(enumBlock, "").replace(/fileDesc\("([^"]+)"/, (_, encoded: string) => {
          return `fileDesc(btoa(${JSON.stringify(Buffer.from(encoded, "base64").toString("latin1"))})`;
        });
        return names.length > 0
          ? `${lighter}\nexport { ${names.join(", ")} } from ${JSON.stringify(id + ENUMS)};\n`
          : lighter;
      },
    },
  };
}
