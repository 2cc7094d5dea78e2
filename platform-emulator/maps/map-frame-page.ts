import { resolve } from "node:path";
import type { Point } from "../geo/route-length";
import type { LngLat, MapData } from "../map-frame/map-data";
import { BORDER, RIVERS } from "./landscape";
import { MOTORWAY_SECTIONS, RING_PATHS } from "./roads";
import { houseAt, STREETS } from "./streets";
import { TOWNS } from "./towns";

const page = `<!doctype html><html lang="en"><meta charset="utf-8"><title>Map</title>
<style>
html, body { height: 100%; margin: 0; overflow: hidden; touch-action: none; user-select: none; cursor: grab }
canvas { position: absolute; inset: 0; width: 100%; height: 100% }
.marker { position: absolute; left: 0; top: 0; padding: 0; border: 2px solid #fff; border-radius: 50%; color: #fff;
  font: 600 11px system-ui, sans-serif; box-shadow: 0 1px 4px rgb(18 35 63 / .4); box-sizing: border-box; cursor: pointer }
/* In the middle of the edge: the dashboard covers the corners and the bottom. */
.marker[data-kind=driver], .marker[data-kind=vehicle] { border: 4px solid #192338; z-index: 1 }
nav { position: absolute; right: 12px; top: 50%; translate: 0 -50%; display: grid; gap: 4px }
nav button { width: 32px; height: 32px; border: 0; border-radius: 8px; background: #fff; color: #192338; cursor: pointer;
  font: 600 18px system-ui, sans-serif; box-shadow: 0 1px 4px rgb(18 35 63 / .3) }
[role=alert] { position: absolute; inset: 0; display: grid; place-content: center; margin: 0; background: #e9e9e7;
  color: #4f5968; font: 14px system-ui, sans-serif }
:focus-visible { outline: 3px solid #7aa7e8; outline-offset: 1px }
</style>
<body tabindex="0"><canvas></canvas><div id="markers"></div>
<nav><button data-zoom="1" aria-label="Zoom in">+</button><button data-zoom="-1" aria-label="Zoom out">−</button></nav>
<script type="module" src="/v1/main.js"></script></body></html>`;

let script: Promise<string> | undefined;

/** The page's script, built when it is first asked for. */
function buildScript(): Promise<string> {
  script ??= import("vite").then(async ({ build }) => {
    const built = await build({
      configFile: false,
      root: resolve(import.meta.dirname, "../.."),
      logLevel: "warn",
      build: {
        write: false,
        copyPublicDir: false,
        target: "chrome140",
        rolldownOptions: { input: resolve(import.meta.dirname, "../map-frame/main.ts") },
      },
    });
    const [result] = [built].flat();
    const [chunk] = result && "output" in result ? result.output : [];
    if (chunk?.type !== "chunk") throw new Error("The map frame could not be built");
    return chunk.code;
  });
  return script;
}

const round = (degrees: number) => Math.round(degrees * 1e5) / 1e5;
const lngLat = ({ latitude, longitude }: Point): LngLat => [round(longitude), round(latitude)];

function mapData(): MapData {
  return {
    border: BORDER,
    rivers: RIVERS,
    motorways: [...RING_PATHS, ...MOTORWAY_SECTIONS.map(({ path }) => path)].map((path) => path.map(lngLat)),
    towns: TOWNS.map((town) => ({ name: town.name, at: lngLat(town), radiusKm: town.radiusKm })),
    streets: STREETS.map((street) => ({
      name: street.name,
      path: [1, street.lastNumber].map((number) => lngLat(houseAt(street, number))),
    })),
  };
}

/** The page that draws every map of the desktop, in a frame of its own. Nothing for other paths. */
export async function answerMapFrame(request: Request): Promise<Response | undefined> {
  const answer = (content: string, type: string) =>
    new Response(content, { headers: { "content-type": `${type}; charset=utf-8`, "cache-control": "no-cache" } });
  switch (new URL(request.url).pathname) {
    case "/v1":
      return answer(page, "text/html");
    case "/v1/main.js":
      return answer(await buildScript(), "text/javascript");
    case "/v1/map.json":
      return answer(JSON.stringify(mapData()), "application/json");
    default:
      return undefined;
  }
}
