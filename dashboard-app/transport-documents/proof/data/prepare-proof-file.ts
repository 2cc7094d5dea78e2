import { sha256Hex } from "#app/runtime";
import { ProofOfDeliveryArtifactKind } from "#sdk/gen/orders/v1/order_pb";

/** Photos up to this size go out as they are. */
const PROOF_IMAGE_PASSTHROUGH_BYTES = 1_048_576;
const PROOF_IMAGE_MAX_EDGE_PX = 1600;
const PROOF_IMAGE_MAX_BYTES = 4_194_304;
const PROOF_DOCUMENT_MAX_BYTES = 10_485_760;
const JPEG_QUALITIES = [0.82, 0.62];
const PLAIN_IMAGE_TYPES = ["image/jpeg", "image/png", "image/webp"];

/** A file that cannot be sent, whatever the connection. */
export class ProofFileError extends Error {
  override readonly name = "ProofFileError";

  constructor(
    message: string,
    readonly fileName: string,
  ) {
    super(message);
  }
}

const isPdf = ({ type, name }: File) => type === "application/pdf" || /\.pdf$/i.test(name);

export function proofArtifactKindOf(file: File): ProofOfDeliveryArtifactKind {
  if (isPdf(file)) return ProofOfDeliveryArtifactKind.DOCUMENT;
  return file.type === "image/svg+xml" ? ProofOfDeliveryArtifactKind.SIGNATURE : ProofOfDeliveryArtifactKind.PHOTO;
}

/** Knows a chosen file again, so that an interrupted proof does not send it twice. */
export async function proofFileKey(
  file: File,
  artifactKind: ProofOfDeliveryArtifactKind,
  sourceDocumentAttachmentId = "",
): Promise<string> {
  return `${artifactKind}:${sourceDocumentAttachmentId}:${await sha256Hex(file)}`;
}

/** The file as it is sent: large pictures become smaller ones. */
export async function prepareProofFile(file: File): Promise<File> {
  // A photo that a cloud storage has not fetched yet has a name and no content.
  if (file.size === 0) throw new ProofFileError("Empty proof file", file.name);
  if (isPdf(file)) {
    if (file.size > PROOF_DOCUMENT_MAX_BYTES) throw new ProofFileError("Document too large", file.name);
    return file;
  }
  const isPlain = PLAIN_IMAGE_TYPES.includes(file.type);
  if (isPlain && file.size <= PROOF_IMAGE_PASSTHROUGH_BYTES) return file;
  if (!file.type.startsWith("image/")) throw new ProofFileError("Unsupported proof file", file.name);
  const smaller = await reencode(file).catch(() => undefined);
  if (smaller) return smaller;
  if (isPlain && file.size <= PROOF_IMAGE_MAX_BYTES) return file;
  throw new ProofFileError("Photo could not be prepared", file.name);
}

async function reencode(file: File): Promise<File | undefined> {
  const image = await createImageBitmap(file, { imageOrientation: "from-image" });
  try {
    const scale = Math.min(1, PROOF_IMAGE_MAX_EDGE_PX / Math.max(image.width, image.height));
    const canvas = new OffscreenCanvas(
      Math.max(1, Math.round(image.width * scale)),
      Math.max(1, Math.round(image.height * scale)),
    );
    const context = canvas.getContext("2d");
    if (!context) return undefined;
    context.fillStyle = "white";
    context.fillRect(0, 0, canvas.width, canvas.height);
    context.drawImage(image, 0, 0, canvas.width, canvas.height);
    for (const quality of JPEG_QUALITIES) {
      const encoded = await canvas.convertToBlob({ type: "image/jpeg", quality });
      if (encoded.size > PROOF_IMAGE_MAX_BYTES) continue;
      const name = `${file.name.replace(/\.[^.]*$/, "")}.jpg`;
      return new File([encoded], name, { type: "image/jpeg", lastModified: file.lastModified });
    }
    return undefined;
  } finally {
    image.close();
  }
}
