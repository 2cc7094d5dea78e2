/**
 * Draws a photo file onto a canvas, cropped to fill it, and plays GIFs frame by frame where the
 * browser has ImageDecoder. The caller must run the returned function when the canvas goes away or
 * the file changes: it stops the timer, closes the decoder and keeps late results from being
 * drawn.
 */
const MIN_FRAME_MS = 20;
const USUAL_FRAME_MS = 100;

type Picture = CanvasImageSource & { close(): void };

/** Draws a picture so that it covers the canvas. */
function drawCovering(canvas: HTMLCanvasElement, picture: Picture, width: number, height: number): void {
  // The larger ratio fills both sides and the overflow is cut evenly. A 4000 × 3000 photo on a 64
  // × 64 canvas is scaled by 64 / 3000 to about 85 × 64 and starts at x ≈ -10.7.
  const scale = Math.max(canvas.width / width, canvas.height / height);
  const [shownWidth, shownHeight] = [width * scale, height * scale];
  const context = canvas.getContext("2d");
  context?.clearRect(0, 0, canvas.width, canvas.height);
  context?.drawImage(
    picture,
    (canvas.width - shownWidth) / 2,
    (canvas.height - shownHeight) / 2,
    shownWidth,
    shownHeight,
  );
}

/** Shows a photo on a canvas, moving where it moves. Returns the function that ends it. */
export function drawThumbnail(canvas: HTMLCanvasElement, file: File): () => void {
  let isWanted = true;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let decoder: ImageDecoder | undefined;

  async function drawFrame(index: number): Promise<void> {
    if (!decoder) return;
    const { image } = await decoder.decode({ frameIndex: index });
    if (isWanted) drawCovering(canvas, image, image.displayWidth, image.displayHeight);
    const { duration } = image;
    image.close();
    // Read before the next wait, as the decoder may be closed by then. A single frame needs no
    // timer.
    const frameCount = decoder.tracks.selectedTrack?.frameCount ?? 0;
    if (!isWanted || frameCount < 2) return;
    // Frame durations are in microseconds: 50,000 waits 50 ms, 5,000 is raised to 20 ms, and a
    // missing or zero one waits 100 ms.
    const delay = duration ? Math.max(MIN_FRAME_MS, duration / 1000) : USUAL_FRAME_MS;
    timer = setTimeout(() => drawFrame((index + 1) % frameCount).catch(clear), delay);
  }

  async function draw(): Promise<void> {
    if (file.type === "image/gif" && "ImageDecoder" in globalThis) {
      decoder = new ImageDecoder({ data: file.stream(), type: file.type });
      await decoder.completed;
      if (isWanted && decoder.tracks.selectedTrack?.frameCount) await drawFrame(0);
      return;
    }
    const bitmap = await createImageBitmap(file);
    if (isWanted) drawCovering(canvas, bitmap, bitmap.width, bitmap.height);
    bitmap.close();
  }

  function clear(): void {
    // After the end the canvas may already show another file, so a late failure must not wipe it.
    if (isWanted) canvas.getContext("2d")?.clearRect(0, 0, canvas.width, canvas.height);
  }

  draw().catch(clear);
  return () => {
    isWanted = false;
    clearTimeout(timer);
    decoder?.close();
  };
}
