import { expect, it, vi } from "vitest";
import { registerSessionDraftStore } from "#app/runtime";
import { clearOrderStores } from "./clear-order-stores";

it.each([
  { keepUserIds: ["u1"], kept: ["u1", "u:u1|o:org"] },
  { keepUserIds: [""], kept: [] },
  { keepUserIds: undefined, kept: [] },
])("keeps $kept for $keepUserIds", async ({ keepUserIds, kept }) => {
  // The id "u11" begins with "u1", so a plain comparison of prefixes would keep a stranger's
  // draft.
  let drafts = ["u1", "u:u1|o:org", "u:u2|o:org", "u:u11|o:org", "__anonymous_order_draft__"];
  const unregister = registerSessionDraftStore({
    clear(isKept = () => false) {
      drafts = drafts.filter(isKept);
    },
  });
  await clearOrderStores({ keepUserIds });
  unregister();
  expect(drafts).toEqual(kept);
});

it("forgets other users' records of placed orders, where the browser keeps them", async () => {
  const texts: Record<string, string> = {
    "create-order-recovery:1": JSON.stringify({ scope: "u:u1|o:org" }),
    "create-order-recovery:2": JSON.stringify({ scope: "u:u2|o:org" }),
    "create-order-recovery:recent": "damaged",
    theme: "light",
  };
  const access = { getItem: (key: string) => texts[key], removeItem: (key: string) => delete texts[key] };
  // Reads of getItem and removeItem go to the helper, while Object.keys still lists the stored
  // texts.
  vi.stubGlobal("localStorage", new Proxy(texts, { get: (_, name) => Reflect.get(access, name) }));
  await clearOrderStores({ keepUserIds: ["u1"] });
  expect(Object.keys(texts)).toEqual(["create-order-recovery:1", "theme"]);
  // Without arguments nobody is kept, so u1's record goes too, and the unrelated theme stays.
  await clearOrderStores();
  expect(Object.keys(texts)).toEqual(["theme"]);
  vi.unstubAllGlobals();
});
