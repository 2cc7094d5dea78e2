const LOGO_PIXELS = 320;
/** The auth service keeps no longer text. */
const MAX_LENGTH = 196_608;
export const LOGO_TYPES = ["image/png", "image/jpeg", "image/webp"];

/** A chosen picture as the small one that an organization's record holds. */
export async function readLogo(file: File): Promise<string> {
  if (!LOGO_TYPES.includes(file.type)) throw new Error("The file is no picture for a logo");
  const picture = await createImageBitmap(file);
  const scale = Math.min(1, LOGO_PIXELS / Math.max(picture.width, picture.height));
  const canvas = document.createElement("canvas");
  canvas.width = Math.max(1, Math.round(picture.width * scale));
  canvas.height = Math.max(1, Math.round(picture.height * scale));
  canvas.getContext("2d")?.drawImage(picture, 0, 0, canvas.width, canvas.height);
  picture.close();
  const text = canvas.toDataURL("image/webp", 0.9);
  if (text.length > MAX_LENGTH) throw new Error("The logo is too large");
  return text;
}
