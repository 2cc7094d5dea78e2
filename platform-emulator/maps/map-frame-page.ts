/*
 * Answers what the map frame asks for under /v1: the HTML page, its script and font, the map data,
 * and ways along the roads. A request goes through answerMapFrame, which picks by path alone; the
 * page then loads the rest from the same origin. The script and the map data are made once, on
 * first request, and kept in module variables until the process ends, while ways are worked out
 * anew each time. Other paths give undefined, so that the caller decides what to answer.
 */
import { readFile } from "node:fs/promises";
import { resolve } from "node:path";
import type { Point } from "../geo/route-length";
import type { MapData } from "../map-frame/map-data";
import { buildPageScript } from "../web/page-script";
import { doorCorners, MAP_TOWNS, pointAt, toLngLat } from "./ground";
import { COUNTRY, LAKES, LAND, RIVERS } from "./landscape";
import { theRoads } from "./road-net";
import { roadPath } from "./roads";
import { STREETS, streetCorners } from "./streets";
import { TOWNS } from "./towns";

/**
 * The paths of the font and the script in here must match the cases in answerMapFrame, which
 * serves both.
 */
const page = `<!doctype html><html lang="en"><meta charset="utf-8"><title>Map</title>
<style>
@font-face { font-family: Inter; src: url(/v1/inter.woff2); font-weight: 100 900 }
html, body { height: 100%; margin: 0; overflow: hidden; touch-action: none; user-select: none; cursor: grab }
body, button { font-family: Inter, system-ui, sans-serif }
canvas { position: absolute; inset: 0; width: 100%; height: 100% }
#markers { isolation: isolate }
.marker { position: absolute; left: 0; top: 0; padding: 0; border: 2px solid #fff; border-radius: 50%; color: #fff;
  font-weight: 600; box-shadow: 0 1px 4px rgb(18 35 63 / .4); box-sizing: border-box; cursor: pointer }
.marker[data-kind=driver], .marker[data-kind=vehicle] { border: 4px solid #192338 }
.marker.group { background: #294374; outline: 4px solid rgb(41 67 116 / .2) }
/* In the middle of the edge: the dashboard covers the corners and the bottom. */
nav { position: absolute; right: 12px; top: 50%; translate: 0 -50%; display: grid; gap: 4px }
nav button { width: 32px; height: 32px; border: 0; border-radius: 8px; background: #fff; color: #192338; cursor: pointer;
  font-size: 18px; font-weight: 600; box-shadow: 0 1px 4px rgb(18 35 63 / .3) }
[role=alert] { position: absolute; inset: 0; display: grid; place-content: center; margin: 0; background: #e9e9e7;
  color: #4f5968; font-size: 14px }
:focus-visible { outline: 3px solid #7aa7e8; outline-offset: 1px }
</style>
<body tabindex="0"><canvas></canvas><div id="markers"></div>
<nav><button tabindex="-1" data-zoom="1" aria-label="Zoom in">+</button>
<button tabindex="-1" data-zoom="-1" aria-label="Zoom out">−</button></nav>
<script type="module" src="/v1/main.js"></script></body></html>`;

/**
 * Two levels up from this folder, so the font is found whatever directory the process was started
 * in. Moving this module to another depth breaks it.
 */
const root = resolve(import.meta.dirname, "../..");
const FONT = "node_modules/@fontsource-variable/inter/files/inter-latin-wght-normal.woff2";

/**
 * Holds the promise and not the text, so that requests arriving during the build wait for the same
 * one.
 */
let script: Promise<string> | undefined;
/** Where English has a word of its own. */
const ENGLISH_RIVERS: Readonly<Record<string, string>> = { Rhein: "Rhine", Donau: "Danube", Mosel: "Moselle" };

/**
 * Map data as finished JSON, by whether its names are English; there are never more than two
 * entries.
 */
const data = new Map<boolean, string>();

/**
 * Gathers the whole map as JSON. A name without an English form keeps its own. Towns find theirs
 * by index, which works because MAP_TOWNS is mapped from TOWNS in the same order. Motorway stops
 * lose their exits here and keep only their positions, longitude first.
 */
function mapData(isEnglish: boolean): string {
  const { motorways, roads } = theRoads();
  const content: MapData = {
    land: LAND,
    country: COUNTRY,
    lakes: LAKES,
    rivers: RIVERS.map((river) => ({ ...river, name: (isEnglish && ENGLISH_RIVERS[river.name]) || river.name })),
    motorways: motorways.map(({ name, stops }) => ({ name, path: stops.map(({ spot }) => toLngLat(pointAt(spot))) })),
    towns: MAP_TOWNS.map((town, index) => ({ ...town, name: (isEnglish && TOWNS[index]?.englishName) || town.name })),
    doors: [...doorCorners()].map(([corner, spot]) => [corner, ...toLngLat(pointAt(spot))]),
    roads: [...roads],
    streets: STREETS.map((street) => ({
      name: street.name,
      corners: streetCorners(street).map(({ corner }) => corner),
    })),
  };
  return JSON.stringify(content);
}

/** The way from one point to another, each as latitude and longitude. */
function wayBetween({ searchParams }: URL): string {
  // "51.1,9.8" becomes latitude 51.1 and longitude 9.8, the order in which createWays writes its
  // keys. A missing parameter gives 0 for both.
  const pointOf = (name: string): Point => {
    const [latitude = 0, longitude = 0] = (searchParams.get(name) ?? "").split(",").map(Number);
    return { latitude, longitude };
  };
  // The answer turns the order round: longitude comes first, and createWays turns it back.
  return JSON.stringify(roadPath([pointOf("from"), pointOf("to")]).map(toLngLat));
}

/** The page that draws every map of the desktop, in a frame of its own. Nothing for other paths. */
export async function answerMapFrame(request: Request): Promise<Response | undefined> {
  // With "no-cache" a browser may keep a copy but has to ask again before using it, so a restarted
  // server is not hidden behind old content.
  const answer = (content: string | Uint8Array<ArrayBuffer>, type: string) =>
    new Response(content, { headers: { "content-type": type, "cache-control": "no-cache" } });
  const url = new URL(request.url);
  switch (url.pathname) {
    case "/v1":
      return answer(page, "text/html; charset=utf-8");
    case "/v1/main.js":
      // Built when it is first asked for.
      script ??= buildPageScript("platform-emulator/map-frame/main.ts");
      return answer(await script, "text/javascript; charset=utf-8");
    case "/v1/inter.woff2":
      // Copies the file's buffer into a plain Uint8Array with an ArrayBuffer of its own, the type
      // that answer takes.
      return answer(Uint8Array.from(await readFile(resolve(root, FONT))), "font/woff2");
    case "/v1/map.json": {
      // "en" and "fr" both get English names; "de", "de-AT" and a missing language get the German
      // ones. Only lower case counts, so "EN" is German too.
      const isEnglish = /^(?!de)[a-z]/.test(url.searchParams.get("language") ?? "");
      // Nothing is awaited between looking up and storing, so two requests can't both build the
      // same data.
      const content = data.get(isEnglish) ?? mapData(isEnglish);
      data.set(isEnglish, content);
      return answer(content, "application/json");
    }
    case "/v1/way.json":
      return answer(wayBetween(url), "application/json");
    default:
      return undefined;
  }
}
