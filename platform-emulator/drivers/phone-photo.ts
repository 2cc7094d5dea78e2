/*
 * Plays the part of a phone that takes a profile photo: it finds the user named in the path, draws
 * a portrait and uploads it.
 */
import type { Backend } from "../backend";
import { encodePng } from "../documents/png";

const SIZE_PX = 320;

/** What a phone does with the code that the dashboard shows: `/phone/photo/nora.lindner` takes a new photo of Nora. */
export async function answerPhonePhoto({ accounts, images }: Backend, request: Request): Promise<Response | null> {
  // The whole path has to match. Otherwise the name is undefined, and the null below says that the
  // request is not meant for this handler.
  const [, name] = /^\/phone\/photo\/([\w.-]+)$/.exec(new URL(request.url).pathname) ?? [];
  // The name may be a user's id or the part of the email before the @.
  const user = name && accounts.user.find(({ id, email }) => id === name || String(email).startsWith(`${name}@`));
  if (!user) return null;
  // The callback puts the address of the image on the user's own row.
  const { uploadUrl } = images.prepareUpload((imageUrl) => Object.assign(user, { image: imageUrl }));
  const form = new FormData();
  form.append("file", new Blob([drawPortrait()], { type: "image/png" }));
  // Goes through the upload address like a real client, instead of writing the image directly.
  await fetch(uploadUrl, { method: "POST", body: form });
  return new Response("The photo is there.");
}

/** Somebody before a grey wall. */
function drawPortrait(): Uint8Array<ArrayBuffer> {
  const portrait = encodePng(SIZE_PX, SIZE_PX, (x, y) => {
    // Tells whether the pixel lies inside an ellipse centred on the middle of the width; the two
    // sizes are half-axes.
    const within = (centerY: number, width: number, height: number) =>
      ((x - SIZE_PX / 2) / width) ** 2 + ((y - centerY) / height) ** 2 < 1;
    // The shapes are tested from front to back, and the first hit wins. In the middle column, y =
    // 100 falls into this fringe and y = 140 into the face; tested later, the fringe would vanish
    // behind the face.
    if (within(112, 58, 24) && y < 112) return [62, 46, 38];
    if (within(140, 52, 66)) return [222, 184, 158];
    if (within(128, 62, 74)) return [62, 46, 38];
    // The centre lies below the lower edge of the picture, so just the top of the ellipse shows,
    // as shoulders. The wall gets darker downwards: its red goes from 206 at the top to 186 at y =
    // 280.
    return within(330, 120, 120) ? [41, 67, 116] : [206 - y / 14, 209 - y / 14, 212 - y / 14];
  });
  return new Uint8Array(portrait);
}
