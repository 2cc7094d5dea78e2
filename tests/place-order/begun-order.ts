import type { Page } from "playwright-core";
import type { DesktopBridge } from "#sdk/bridge";

declare const trovela: DesktopBridge;

const stop = (type: string, address: string, latitude: number, longitude: number) => ({
  id: type,
  type,
  address,
  latitude,
  longitude,
  deliveryInfo: { name: "Katrin Wellbrock", phone: "0221 4710120", details: "" },
});

/** A van from Köln to Leverkusen on the day after tomorrow, as somebody has typed it. */
const begunForm = () => ({
  stops: [
    stop("pickup", "Dillenburger Straße 71, 51105 Köln", 50.935, 7.01),
    stop("dropoff", "Hauptstraße 100, 51373 Leverkusen", 51.031, 6.985),
  ],
  selectedVehicle: "long-van",
  goodsProfile: { items: [] },
  scheduledDate: new Date(Date.now() + 2 * 86_400_000).toISOString(),
  selectedTime: "10:00",
  extras: { selected: {}, tipAmount: 0, notes: "" },
  cargoInsurance: { value: "" },
});

type FormChanges = Partial<ReturnType<typeof begunForm>>;

const FORM_STORE = { name: "place-order-form", version: 8 };

/** The store of forms with a begun order of this user in it. */
const storeOf = (userId: string, organizationId: string, changes: FormChanges = {}) =>
  JSON.stringify({
    state: { forms: { [`u:${userId}|o:${organizationId}`]: { ...begunForm(), ...changes } } },
    version: FORM_STORE.version,
  });

/** Opens the order form with an order in it, as if it had been left there. */
export async function beginOrder(page: Page): Promise<void> {
  const identity = await page.evaluate(() => trovela.auth.getSessionIdentity());
  if (!identity) throw new Error("Nobody is signed in");
  const address = page.url();
  // The page with the form would write its own back over this one.
  await page.goto(new URL("/en/account-profile", address).href);
  await page.evaluate(
    async ([name = "", value = ""]) => trovela.storage.set(name, value, await trovela.storage.captureSessionEpoch()),
    [FORM_STORE.name, storeOf(identity.subject, identity.organizationId)],
  );
  await page.goto(address);
}

/** The same in a browser, where the form lies in the page's own storage. */
export async function beginOrderInBrowser(tab: Page, changes?: FormChanges): Promise<void> {
  const { user, session } = await tab.evaluate(() => fetch("/auth/api/get-session").then((answer) => answer.json()));
  const store = [FORM_STORE.name, storeOf(user.id, session.activeOrganizationId, changes)];
  const address = tab.url();
  await tab.goto(new URL("/en/account-profile", address).href);
  await tab.evaluate(([name = "", value = ""]) => localStorage.setItem(name, value), store);
  await tab.goto(address);
}
