import { expect, it } from "vitest";
import { registerSessionDraftStore } from "#app/runtime";
import { clearOrderStores } from "./clear-order-stores";

it.each([
  { keepUserIds: ["u1"], kept: ["u1", "u:u1|o:org"] },
  { keepUserIds: [""], kept: [] },
  { keepUserIds: undefined, kept: [] },
])("keeps $kept for $keepUserIds", async ({ keepUserIds, kept }) => {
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
