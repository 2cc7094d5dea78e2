import type { Clock } from "../clock";
import type { FileStorage } from "./file-storage";
import { createUrlSigner } from "./signed-url";

const IMAGE_PATH = "/images/";
const URL_LIFETIME_MS = 15 * 60_000;
/** The desktop takes pictures only from signed addresses, and those of people stay for long. */
const PICTURE_LIFETIME_MS = 365 * 24 * 60 * 60_000;
const MAX_IMAGE_BYTES = 5_242_880;
const IMAGE_TYPES = ["image/png", "image/jpeg", "image/webp"];

/** Keeps the pictures of people and organizations, which anybody may look at. */
export type ImageStorage = {
  /** An address to which a form with the one field `file` is sent, and where the picture will be. */
  prepareUpload: (onArrival?: (imageUrl: string) => void) => { uploadUrl: string; imageUrl: string; expiresAt: string };
};

type Options = { origin: string; clock: Clock; storage: Pick<FileStorage, "read" | "write" | "describe"> };

export type ImageServer = ImageStorage & {
  /** Takes and shows pictures. Nothing for other paths. */
  answer: (request: Request) => Promise<Response | undefined>;
};

export function createImageStorage({ origin, clock, storage }: Options): ImageServer {
  const signer = createUrlSigner(clock);
  const arrivals = new Map<string, () => void>();

  async function receive(url: URL, request: Request): Promise<Response> {
    if (signer.check("POST", url)) return new Response("The address has expired", { status: 403 });
    const file = (await request.formData().catch(() => undefined))?.get("file");
    if (!(file instanceof Blob) || !IMAGE_TYPES.includes(file.type) || file.size > MAX_IMAGE_BYTES) {
      return new Response("Send a PNG, JPEG or WebP picture of at most 5 MB", { status: 400 });
    }
    const id = url.pathname.slice(IMAGE_PATH.length);
    storage.write({ id, fileName: id, contentType: file.type }, new Uint8Array(await file.arrayBuffer()));
    arrivals.get(id)?.();
    arrivals.delete(id);
    return Response.json({ success: true });
  }

  return {
    prepareUpload: (onArrival) => {
      const id = crypto.randomUUID();
      const url = new URL(IMAGE_PATH + id, origin);
      const imageUrl = signer.sign("GET", url, PICTURE_LIFETIME_MS);
      if (onArrival) arrivals.set(id, () => onArrival(imageUrl));
      const expiresAt = new Date(clock.now().getTime() + URL_LIFETIME_MS).toISOString();
      return { uploadUrl: signer.sign("POST", url, URL_LIFETIME_MS), imageUrl, expiresAt };
    },
    answer: async (request) => {
      const url = new URL(request.url);
      if (!url.pathname.startsWith(IMAGE_PATH)) return undefined;
      if (request.method === "POST") return receive(url, request);
      const id = url.pathname.slice(IMAGE_PATH.length);
      // Pictures of the dashboard itself lie in folders.
      if (id.includes("/")) return undefined;
      const [file, bytes] = [storage.describe(id), storage.read(id)];
      if (!file || !bytes || !IMAGE_TYPES.includes(file.contentType)) return new Response("Not found", { status: 404 });
      return new Response(Buffer.from(bytes), {
        headers: { "content-type": file.contentType, "x-content-type-options": "nosniff" },
      });
    },
  };
}
