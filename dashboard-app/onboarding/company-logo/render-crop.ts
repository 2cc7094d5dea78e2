/**
 * Draws the chosen area of a picture onto a canvas of 512 by 512 pixels and encodes it as a PNG.
 * The area is measured in the picture's own pixels. A picture that cannot be loaded, a missing
 * context or a failed encoding rejects the promise.
 */
export type CropArea = { x: number; y: number; width: number; height: number };

const LOGO_SIZE_PX = 512;

/** The chosen piece of a picture as a square PNG. */
export async function renderCrop(imageUrl: string, { x, y, width, height }: CropArea): Promise<Blob> {
  const image = await loadImage(imageUrl);
  const canvas = document.createElement("canvas");
  canvas.width = LOGO_SIZE_PX;
  canvas.height = LOGO_SIZE_PX;
  const context = canvas.getContext("2d");
  if (!context) throw new Error("Canvas not supported");
  context.imageSmoothingEnabled = true;
  context.imageSmoothingQuality = "high";
  const [scaleX, scaleY] = [LOGO_SIZE_PX / width, LOGO_SIZE_PX / height];
  // The whole picture is drawn and the canvas edges do the cutting. With x 100 and width 256 the
  // scale is 2 and drawing starts at -200, so pixel 100 lands at 0 and pixel 356 at 512. What the
  // picture does not cover stays transparent.
  context.drawImage(image, -x * scaleX, -y * scaleY, image.naturalWidth * scaleX, image.naturalHeight * scaleY);
  const png = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, "image/png"));
  if (!png) throw new Error("Image conversion failed");
  return png;
}

function loadImage(url: string): Promise<HTMLImageElement> {
  return new Promise((resolve, reject) => {
    const image = new Image();
    // Has to be set before src; a picture from another origin loaded without it would make toBlob
    // throw.
    image.crossOrigin = "anonymous";
    image.onload = () => resolve(image);
    image.onerror = () => reject(new Error("Unable to read image"));
    image.src = url;
  });
}
