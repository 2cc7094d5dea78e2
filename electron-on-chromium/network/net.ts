/*
 * Offers requests in two styles: event-based ones tied to a session, and a `fetch` that also reads
 * local files. Addresses other than `file:` go to Node's own `fetch`, which does not pass through
 * a session here.
 */
import { createReadStream, statSync } from "node:fs";
import { extname } from "node:path";
import { Readable } from "node:stream";
import { fileURLToPath } from "node:url";
import { ClientRequest } from "./client-request";
import { defaultSession, sessionOf } from "./session";

/**
 * Endings are looked up in lower case; an unlisted one leaves the response without a content type.
 */
const CONTENT_TYPES: Record<string, string> = {
  ".css": "text/css",
  ".gif": "image/gif",
  ".html": "text/html",
  ".ico": "image/x-icon",
  ".jpg": "image/jpeg",
  ".js": "text/javascript",
  ".json": "application/json",
  ".mjs": "text/javascript",
  ".mp3": "audio/mpeg",
  ".mp4": "video/mp4",
  ".pdf": "application/pdf",
  ".png": "image/png",
  ".svg": "image/svg+xml",
  ".txt": "text/plain",
  ".wasm": "application/wasm",
  ".webp": "image/webp",
  ".woff2": "font/woff2",
};

export const net = {
  request: (options: Electron.ClientRequestConstructorOptions | string) =>
    new ClientRequest(options, defaultSession, sessionOf),

  isOnline: () => true,

  /** Reads files as well as servers. Files have the content type of their ending. */
  async fetch(input: string | Request | URL, init?: RequestInit): Promise<Response> {
    const url = input instanceof Request ? input.url : String(input);
    if (!url.startsWith("file:")) return fetch(input, init);
    const path = fileURLToPath(url);
    // A folder is refused like a missing file, before a stream is opened.
    if (!statSync(path, { throwIfNoEntry: false })?.isFile()) throw new Error("net::ERR_FILE_NOT_FOUND");
    const type = CONTENT_TYPES[extname(path).toLowerCase()];
    // Streamed, so a large file is not held in memory; HEAD does not open it.
    const body = init?.method === "HEAD" ? null : (Readable.toWeb(createReadStream(path)) as ReadableStream);
    return new Response(body, { status: 200, statusText: "OK", headers: type ? { "content-type": type } : {} });
  },
};
