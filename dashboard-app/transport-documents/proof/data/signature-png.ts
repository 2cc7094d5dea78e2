/** A line of the pen, in the drawing space of the pad. */
export type Stroke = { x: number; y: number }[];

/**
 * Stroke points are canvas pixels with no scaling, so a pad of another size must convert its
 * points first.
 */
export const SIGNATURE_SPACE = { width: 600, height: 220 } as const;
export const SIGNATURE_PEN = { color: "#192338", width: 4 } as const;

export async function renderSignaturePng(strokes: readonly Stroke[]): Promise<File> {
  const canvas = Object.assign(document.createElement("canvas"), SIGNATURE_SPACE);
  const context = canvas.getContext("2d");
  if (!context) throw new Error("signature canvas unavailable");
  // A new canvas is transparent. The white ground has to be painted before the strokes, or it
  // would cover them.
  context.fillStyle = "white";
  context.fillRect(0, 0, canvas.width, canvas.height);
  Object.assign(context, { strokeStyle: SIGNATURE_PEN.color, lineWidth: SIGNATURE_PEN.width });
  Object.assign(context, { lineCap: "round", lineJoin: "round" });
  for (const [start, ...points] of strokes) {
    // An empty stroke has no start point and is skipped; with no strokes at all the result is a
    // plain white picture.
    if (!start) continue;
    context.beginPath();
    context.moveTo(start.x, start.y);
    for (const { x, y } of points) context.lineTo(x, y);
    context.stroke();
  }
  const image = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, "image/png"));
  // toBlob reports a failed encoding as null, not as an exception.
  if (!image) throw new Error("signature image unavailable");
  return new File([image], "recipient-signature.png", { type: "image/png" });
}
