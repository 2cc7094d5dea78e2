import { dirname, join } from "node:path";
import { fileURLToPath } from "node:url";
import * as electron from "electron";
import { APP_SCHEME } from "#sdk/addresses";
import { startDesktopHost } from "#shell/start";

// The host as `npm run dev` builds it, and nobody else: `main.ts` knows nothing of this folder.

/** A page that Vite serves begins with a script in its HTML, brings its styles in scripts, and reaches Vite on this machine. */
const EXTRA_SOURCES = "'unsafe-inline' http://127.0.0.1:* ws://127.0.0.1:*";

const scripts = dirname(fileURLToPath(import.meta.url));

const handle: Electron.Protocol["handle"] = (scheme, handler) =>
  electron.session.defaultSession.protocol.handle(scheme, async (request) => {
    const response = await handler(request);
    const policy = response.headers.get("content-security-policy");
    if (scheme === APP_SCHEME && policy) {
      const open = policy.replace(/(script|style|font|img|connect)-src(-elem)? /g, `$&${EXTRA_SOURCES} `);
      response.headers.set("content-security-policy", open);
    }
    return response;
  });

startDesktopHost(
  { ...electron, protocol: Object.assign(Object.create(electron.protocol), { handle }) },
  { scripts, pages: join(scripts, "..", "renderer", "main_window") },
);
