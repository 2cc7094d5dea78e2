import type { HtmlTagDescriptor, Plugin } from "vite";

/** Lets the page fetch the dashboard, and the font of its texts, while its first script still prepares the ground. */
export function preloadFirstFiles(): Plugin {
  return {
    name: "preload-first-files",
    transformIndexHtml: {
      order: "post",
      handler: (_page, { bundle = {} }) => {
        const link = (start: string, attributes: HtmlTagDescriptor["attrs"]): HtmlTagDescriptor[] =>
          Object.keys(bundle)
            .filter((path) => path.startsWith(`assets/${start}-`))
            .map((path) => ({ tag: "link", attrs: { ...attributes, crossorigin: true, href: `/${path}` } }));
        return [
          ...link("first-dashboard", { rel: "modulepreload" }),
          ...link("inter-latin-wght-normal", { rel: "preload", as: "font", type: "font/woff2" }),
        ];
      },
    },
  };
}
