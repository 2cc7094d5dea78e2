/*
 * Crops a picture to its largest centred square, scales that to 1024 by 1024 pixels and encodes it
 * as JPEG. A second function wraps such a blob as a named file and passes it to the upload.
 */
import { sendPicture } from "#app/session/user";

const SIZE_PX = 1024;
const JPEG_QUALITY = 0.85;
const MAX_BYTES = 5_242_880;

/** The middle of a picture as the square photo that the platform keeps. */
export async function convertImageToJpeg(file: Blob): Promise<Blob> {
  const image = await createImageBitmap(file);
  try {
    const side = Math.min(image.width, image.height);
    const canvas = Object.assign(document.createElement("canvas"), { width: SIZE_PX, height: SIZE_PX });
    const context = canvas.getContext("2d", { alpha: false });
    if (!context) throw new Error("Canvas not supported");
    context.imageSmoothingQuality = "high";
    // A 4000 by 3000 picture gives a side of 3000, x 500 and y 0, so 500 columns fall away left
    // and right.
    const [x, y] = [Math.floor((image.width - side) / 2), Math.floor((image.height - side) / 2)];
    context.drawImage(image, x, y, side, side, 0, 0, SIZE_PX, SIZE_PX);
    const photo = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, "image/jpeg", JPEG_QUALITY));
    if (!photo) throw new Error("Image conversion failed");
    if (photo.size > MAX_BYTES) throw new Error("Image is too large. Please choose a smaller photo.");
    return photo;
  } finally {
    // Frees the decoded pixels also when a step above has thrown.
    image.close();
  }
}

export const uploadAvatarFile = (uploadUrl: string, photo: Blob): Promise<void> =>
  sendPicture(uploadUrl, new File([photo], "avatar.jpg", { type: "image/jpeg" }), "Avatar upload failed");
