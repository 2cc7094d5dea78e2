import { basename, join } from "node:path";
import tailwindcss from "@tailwindcss/vite";
import { tanstackRouter } from "@tanstack/router-plugin/vite";
import react from "@vitejs/plugin-react";
import { defineConfig } from "vite";
import { compactDescriptors } from "./compact-descriptors";
import { compileTexts } from "./compile-texts";
import { fixedSettings } from "./fixed-settings";
import { patientCode } from "./patient-code";
import { preloadFirstFiles } from "./preload-first-files";
import { webFiles } from "./web-files";

/** What a page shows comes when it is opened; its address, its guard and the request for its data are there from the start. */
const SPLIT: ("component" | "errorComponent" | "notFoundComponent")[][] = [
  ["component"],
  ["errorComponent"],
  ["notFoundComponent"],
];

/** These stand around other pages. Coming with the start, they share one large file, which compresses better than many. */
const FRAMES = [
  "/$locale",
  "/$locale/_protected",
  "/$locale/_protected/_personal",
  "/$locale/_protected/business",
  "/$locale/_protected/fleet",
  "/$locale/_protected/fleet/_control",
];

/** Many modules name a schema file only for a type or an enum of it, which must not bring the file. */
const SCHEMA = {
  name: (id: string) => basename(id, ".ts"),
  test: /_pb\.ts$/,
  includeDependenciesRecursively: false,
  priority: 9,
};

/** Those that many pages name come together. */
const SHARED_SCHEMA = { ...SCHEMA, name: "late-schema", minShareCount: 12, priority: 10 };

/**
 * What opens first comes in three files: one that reaches the host, the dashboard around every page, and the list of orders.
 * Left alone, each piece that a late page shares with them would become a small file of its own, and those compress badly.
 * A module goes with the first line that needs it.
 */
const FIRST_FILES = [
  { name: "first-host", test: /[\\/]renderer[\\/](main_window|web)[\\/]main\.ts$/ },
  { name: "first-dashboard", test: /[\\/](dashboard-app[\\/]routes[\\/]index|renderer[\\/]web[\\/]dashboard)\.ts$/ },
  { name: "first-orders", test: /[\\/]\$locale\._protected\.fleet\._control\.orders\.tsx\?tsr-split=component/ },
].map((file, index, files) => ({ ...file, priority: files.length - index }));

/** What many late pages share comes with the first of them, in few files: in one for each piece, a page would wait for hundreds. */
const SHARED_FILES = [
  { name: "icons", test: /[\\/]lucide-react[\\/]/ },
  { name: "late-ground", minShareCount: 40 },
  { name: "late-common", minShareCount: 10 },
  { name: "late-enums", test: /\?enums=/, minShareCount: 2 },
];

/** The desktop's pages; with `--mode web` the same dashboard for a browser, served by the emulated platform. */
export default defineConfig(({ mode }) => {
  const isWeb = mode === "web";
  return {
    root: import.meta.dirname,
    plugins: [
      tanstackRouter({
        autoCodeSplitting: true,
        codeSplittingOptions: {
          splitBehavior: ({ routeId }) => (FRAMES.includes(routeId) ? [] : SPLIT),
        },
      }),
      react(),
      tailwindcss(),
      compactDescriptors(),
      compileTexts(),
      fixedSettings(join(import.meta.dirname, isWeb ? "web/web-config.ts" : "main_window/desktop-config.ts")),
      preloadFirstFiles(),
      isWeb && webFiles(),
      isWeb && patientCode(),
    ],
    resolve: {
      alias: [{ find: /^use-intl\/format-message$/, replacement: `${import.meta.dirname}/format-compiled-text.ts` }],
    },
    // The browser reads texts faster as JSON than as code.
    json: { namedExports: false, stringify: true },
    define: { "process.env.NODE_ENV": '"production"' },
    build: {
      outDir: isWeb ? "../.build/web" : "../.build/app/renderer/main_window",
      emptyOutDir: true,
      // The content policy refuses fonts and pictures that are written into the code.
      assetsInlineLimit: 0,
      // Browsers learn from lists what a page's files import, and fetch all at once. The desktop's host reads them from the
      // disk, where the lists would cost more than they spare.
      modulePreload: isWeb && {
        polyfill: false,
        resolveDependencies: (file, needed) => (needed.length > 0 ? needed : [file]),
      },
      target: "chrome140",
      rolldownOptions: {
        input: isWeb ? "web.html" : "index.html",
        output: { codeSplitting: { groups: [SHARED_SCHEMA, SCHEMA, ...FIRST_FILES, ...SHARED_FILES] } },
      },
    },
  };
});
