/** The address of a picture without its signature, which changes with every answer. */
const pictureOf = (url: string | null) => url?.split("?")[0] ?? null;

/** What was last seen of a vehicle's photo: nothing yet, no photo, or one. */
export type SeenPhoto = string | null | undefined;

/** Whether a photo has just been taken. The one that was there from the start is no news. */
export function photoArrival(
  seen: SeenPhoto,
  current: string | null,
): { seen: SeenPhoto; isShown: boolean; isNew: boolean } {
  const photo = pictureOf(current);
  const isShown = photo !== null && photo !== seen;
  return { seen: photo, isShown, isNew: isShown && seen !== undefined };
}
