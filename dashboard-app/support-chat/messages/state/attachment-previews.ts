/*
 * Keeps object URLs for image blobs by attachment id and shares them through a React context. A
 * URL is revoked when its entry is forgotten, replaced or pushed out, since the browser holds the
 * blob until then.
 */
import { createContext, useContext } from "react";

const MAX_PREVIEWS = 64;

/** Pictures that this page has sent, for as long as the platform still checks them. */
export type AttachmentPreviewCache = {
  remember: (attachmentId: string, file: Blob) => void;
  get: (attachmentId: string) => string | undefined;
  forget: (attachmentId: string) => void;
  clear: () => void;
};

export function createAttachmentPreviewCache(): AttachmentPreviewCache {
  const addresses = new Map<string, string>();
  function forget(attachmentId: string): void {
    const address = addresses.get(attachmentId);
    if (address) URL.revokeObjectURL(address);
    addresses.delete(attachmentId);
  }
  return {
    remember(attachmentId, file) {
      if (!attachmentId || !file.type.startsWith("image/")) return;
      forget(attachmentId);
      addresses.set(attachmentId, URL.createObjectURL(file));
      // A Map iterates in insertion order, and a remembered id is deleted before it is set again,
      // so the oldest entry goes first: the 65th picture pushes out the first.
      for (const oldest of addresses.keys()) {
        if (addresses.size <= MAX_PREVIEWS) break;
        forget(oldest);
      }
    },
    get: (attachmentId) => addresses.get(attachmentId),
    forget,
    clear() {
      for (const attachmentId of [...addresses.keys()]) forget(attachmentId);
    },
  };
}

export const AttachmentPreviewContext = createContext<AttachmentPreviewCache | undefined>(undefined);

export const useAttachmentPreviews = (): AttachmentPreviewCache | undefined => useContext(AttachmentPreviewContext);
