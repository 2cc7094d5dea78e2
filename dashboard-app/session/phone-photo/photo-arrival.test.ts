/*
 * Runs each list of addresses through photoArrival in order, passing what was seen on to the next
 * call, and compares the isNew answers.
 */
import { expect, it } from "vitest";
import { photoArrival, type SeenPhoto } from "./photo-arrival";

it.each([
  { name: "the photo that was there", photos: ["a?1"], news: [false] },
  { name: "the same photo with a new signature", photos: ["a?1", "a?2"], news: [false, false] },
  { name: "the first photo", photos: [null, null, "a?1", "a?2"], news: [false, false, true, false] },
  { name: "a photo that was taken anew", photos: ["a?1", "b?1"], news: [false, true] },
])("tells about $name: $news", ({ photos, news }) => {
  // Starts undefined, so the first address is no news, whereas one after null is.
  let seen: SeenPhoto;
  const told = photos.map((photo) => {
    const arrival = photoArrival(seen, photo);
    seen = arrival.seen;
    return arrival.isNew;
  });
  expect(told).toEqual(news);
});
