import type { Plugin } from "vite";

/**
 * The schema's descriptors stand in the generated code as Base64, which hardly compresses. As plain bytes they take a third
 * less of what a page loads.
 */
export function compactDescriptors(): Plugin {
  return {
    name: "compact-descriptors",
    transform: {
      filter: { id: /\/sdk\/gen\/.*_pb\.ts$/ },
      handler: (code) =>
        code.replace(/fileDesc\("([^"]+)"/, (_, encoded: string) => {
          return `fileDesc(btoa(${JSON.stringify(Buffer.from(encoded, "base64").toString("latin1"))})`;
        }),
    },
  };
}
