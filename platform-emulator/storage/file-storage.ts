/*
 * Keeps files that are announced first and sent afterwards, in the manner of object storage with
 * signed addresses. An announcement stores a record of name, type, size and checksum, and yields
 * an address for the upload. The answer method checks the signature, then either compares the
 * arriving bytes with the record or hands out stored ones. Records lie in the store, bytes in a
 * map that the caller supplies, and both share the id of the file. Files made by the platform
 * itself skip the upload and count as arrived at once.
 */
import { createHash, randomUUID } from "node:crypto";
import type { Clock } from "../clock";
import type { Store } from "../store/store";
import { createUrlSigner } from "./signed-url";

const STORAGE_PATH = "/storage/";
const URL_LIFETIME_MS = 15 * 60_000;
/**
 * 100 times 1024 times 1024 bytes, the limit for uploads without an announced size.
 */
const MAX_FILE_BYTES = 104_857_600;

type AnnouncedFile = {
  /** Chosen by the storage when missing. */
  id?: string;
  fileName: string;
  contentType: string;
  sizeBytes?: number | bigint;
  /** In hexadecimal digits. */
  checksumSha256?: string;
};

/**
 * Here the checksum is in base64, unlike the hexadecimal one of the announcement. The flag tells a
 * mere announcement from a file whose bytes are there.
 */
type StoredFile = { fileName: string; contentType: string; sizeBytes?: number; checksum?: string; hasArrived: boolean };

/** Keeps files: each is sent to an address of its own, which admits only what was announced. */
export type FileStorage = {
  prepareUpload: (file: AnnouncedFile) => {
    uploadId: string;
    uploadUrl: string;
    /** Must be sent with the file. */
    headers: Record<string, string>;
    expiresAt: Date;
  };
  /** Where a file can be fetched for a while; nothing until it has arrived. */
  download: (uploadId: string) => { url: string; contentType: string; expiresAt: Date } | undefined;
  describe: (uploadId: string) => Pick<AnnouncedFile, "fileName" | "contentType"> | undefined;
  /** The bytes of a file that has arrived. */
  read: (uploadId: string) => Uint8Array | undefined;
  /** Keeps a file that the platform has made itself. */
  write: (file: AnnouncedFile, bytes: Uint8Array) => string;
};

type Options = { origin: string; clock: Clock; store: Store; contents: Map<string, Uint8Array> };

export type StorageServer = FileStorage & {
  /** Takes and hands out files at signed addresses. Nothing for other paths. */
  answer: (request: Request) => Promise<Response | undefined>;
};

export function createFileStorage({ origin, clock, store, contents }: Options): StorageServer {
  const signer = createUrlSigner(clock);
  const key = (id: string) => `file/${id}`;
  const find = (id: string) => store.values.get(key(id)) as StoredFile | undefined;

  // The method is part of what is signed, so an address for fetching does not serve for sending.
  // The expiry is worked out from the same clock and lifetime that the signer gets.
  function address(method: "PUT" | "GET", id: string) {
    const expiresAt = new Date(clock.now().getTime() + URL_LIFETIME_MS);
    return { url: signer.sign(method, new URL(STORAGE_PATH + id, origin), URL_LIFETIME_MS), expiresAt };
  }

  function announce({ id = randomUUID(), fileName, contentType, sizeBytes, checksumSha256 }: AnnouncedFile) {
    // A size may come as a bigint and is turned into a number, because it is later compared with a
    // length by strict equality. The checksum is recoded since both the upload header and the
    // computed digest use base64.
    const file: StoredFile = {
      fileName,
      contentType,
      hasArrived: false,
      ...(sizeBytes ? { sizeBytes: Number(sizeBytes) } : {}),
      ...(checksumSha256 ? { checksum: Buffer.from(checksumSha256, "hex").toString("base64") } : {}),
    };
    store.values.set(key(id), file);
    return { id, file };
  }

  async function receive(id: string, file: StoredFile, request: Request): Promise<Response> {
    // Comes before the other checks, so a repeated upload is turned down without reading its body,
    // and the first bytes stay.
    if (file.hasArrived) return refusal(412, "PreconditionFailed");
    // The values must match those handed out by prepareUpload exactly; both come from
    // requiredHeaders.
    for (const [name, value] of Object.entries(requiredHeaders(file))) {
      if (request.headers.get(name) !== value) return refusal(403, "SignatureDoesNotMatch");
    }
    // A first look at the declared length spares reading a body that is too large. A missing
    // header counts as zero and passes, which leaves it to the comparison of the real length
    // below.
    const announced = Number(request.headers.get("content-length") ?? 0);
    if (announced > (file.sizeBytes ?? MAX_FILE_BYTES)) return refusal(400, "EntityTooLarge");
    const bytes = new Uint8Array(await request.arrayBuffer());
    // Without an announced size the length is compared with itself, so any length passes this
    // line. The checksum below is treated the same way.
    if (bytes.length !== (file.sizeBytes ?? bytes.length)) return refusal(400, "IncompleteBody");
    const checksum = createHash("sha256").update(bytes).digest("base64");
    if (checksum !== (file.checksum ?? checksum)) return refusal(400, "BadDigest");
    // Nothing is kept until all checks have passed, so after a refusal the file still counts as
    // not arrived and can be sent again.
    contents.set(id, bytes);
    file.hasArrived = true;
    return new Response(null, { status: 200, headers: { etag: `"${checksum}"` } });
  }

  return {
    prepareUpload: (announced) => {
      const { id, file } = announce(announced);
      const { url, expiresAt } = address("PUT", id);
      return { uploadId: id, uploadUrl: url, headers: requiredHeaders(file), expiresAt };
    },
    download: (id) => {
      const file = find(id);
      // The address is signed afresh with each call, so its lifetime starts anew.
      return file?.hasArrived ? { ...address("GET", id), contentType: file.contentType } : undefined;
    },
    describe: find,
    read: (id) => contents.get(id),
    // Size and checksum of the announcement are not compared with the bytes here; the caller
    // answers for them.
    write: (announced, bytes) => {
      const { id, file } = announce(announced);
      contents.set(id, bytes);
      file.hasArrived = true;
      return id;
    },
    answer: async (request) => {
      const url = new URL(request.url);
      // Leaves the request to whoever called, who can then try other handlers.
      if (!url.pathname.startsWith(STORAGE_PATH)) return undefined;
      // The signature is checked before the file is looked up. An address that fails it is
      // answered with 403, whether or not the file exists.
      const problem = signer.check(request.method, url);
      if (problem) return refusal(403, problem);
      const id = url.pathname.slice(STORAGE_PATH.length);
      const file = find(id);
      // Other methods, and uploads for an unknown id, go on to the lookup of bytes below.
      if (file && request.method === "PUT") return receive(id, file, request);
      const bytes = contents.get(id);
      // Covers an unknown id as well as a file that was announced but has not arrived.
      if (!file || !bytes) return refusal(404, "NoSuchKey");
      // Header values cannot carry arbitrary characters, so the name is percent-encoded as UTF-8:
      // "März.txt" becomes "M%C3%A4rz.txt".
      const name = encodeURIComponent(file.fileName);
      return new Response(Buffer.from(bytes), {
        headers: {
          "content-type": file.contentType,
          "content-length": String(bytes.length),
          "content-disposition": `attachment; filename*=UTF-8''${name}`,
          // What people upload must not run as a page of this address.
          "content-security-policy": "sandbox",
          "x-content-type-options": "nosniff",
        },
      });
    },
  };
}

/** The headers that are signed with an upload. A file is never written twice. */
function requiredHeaders({ contentType, checksum }: StoredFile): Record<string, string> {
  // The same function tells the sender what to send and the receiver what to expect, so a header
  // added here applies to both sides.
  const headers: Record<string, string> = { "content-type": contentType, "if-none-match": "*" };
  // Left out when no checksum was announced, since the sender could not know what to put there.
  if (checksum) headers["x-amz-checksum-sha256"] = checksum;
  return headers;
}

/** Object storage answers in XML. */
const refusal = (status: number, code: string) =>
  new Response(`<?xml version="1.0" encoding="UTF-8"?><Error><Code>${code}</Code></Error>`, {
    status,
    headers: { "content-type": "application/xml" },
  });
