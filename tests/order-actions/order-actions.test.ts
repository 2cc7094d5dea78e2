/*
 * Drives the order drawer of the dashboard in a real page and compares what the page says with
 * what the platform's store holds. The tests sign somebody in, pick an order from the store by its
 * state instead of a fixed id, and open it through its address. From there the steps build on one
 * another: a dialog has to be hidden before the next key is pressed, because keys go to whatever
 * has the focus. Buttons and texts are found by role and visible wording, so that wording, English
 * or German, is part of what is checked.
 */
import { expect, it } from "vitest";
import type { Platform } from "#platform";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import { OrderIssueType, OrderOrigin } from "#sdk/gen/orders/v1/order_pb";
import { openDashboard, openOrder, pictureFile } from "../support";

it("lets a customer read the papers of his order, thank the driver once and report an issue, all by keyboard", async () => {
  const { page, platform } = await openDashboard({ signedInAs: "jana.hoffmann@trovela.example" });
  const { store } = platform;
  // The order has to be completed and still without a rating, because the steps below give its
  // first one. The count of payments further down also relies on the order having none in the
  // store yet.
  const order = store.orders
    .list("org-hoffmann")
    .find(({ id, status }) => status === OrderStatus.COMPLETED && !store.orderRatings.get(id));
  const id = order?.id ?? "";
  const drawer = await openOrder(page, `/en/orders?orderId=${id}`);

  // Pressing a key on a locator focuses the element and then sends the key, so a control that
  // answers only to the mouse would fail here.
  await drawer.getByRole("button", { name: /^Invoice · Transport/ }).press("Enter");
  const invoice = page.getByRole("dialog", { name: "Invoice" });
  await invoice.getByText("Page 1 of 1").waitFor();
  // The page count can stand before the text of the page does, so the text is polled. The invoice
  // itself is German although the dashboard runs in English.
  await expect.poll(() => invoice.locator("[data-page-number] p").textContent()).toContain("Rechnung");
  // The wait starts before the button is pressed and is awaited afterwards. Started later, it
  // could miss a download that begins at once.
  const download = page.waitForEvent("download");
  await invoice.getByRole("button", { name: "Download" }).press("Enter");
  expect((await download).suggestedFilename()).toMatch(/^TR-\d+\.pdf$/);
  // Escape may close the invoice alone, since the drawer beneath it is used right afterwards.
  await page.keyboard.press("Escape");
  await invoice.waitFor({ state: "hidden" });

  // The tip arrives, its answer does not: the order tells that it is paid.
  platform.faults.add({ path: "/payments.v1.PaymentService/AddTip", times: 1, drop: "after" });
  // Focus alone chooses nothing; the arrow key has to. From then on one star is checked, which the
  // lookup of the checked radio below depends on.
  await drawer.getByRole("radio", { name: "1 star" }).focus();
  await page.keyboard.press("ArrowRight");
  // What was typed doesn't go with the drawer's cross.
  const note = drawer.getByRole("textbox");
  await note.fill("Late");
  await drawer.getByRole("button", { name: "Close", exact: true }).press("Enter");
  await page.getByRole("button", { name: "Keep editing" }).press("Enter");
  // The text is emptied again, so the rating goes out without a note.
  await note.fill("");
  await drawer.getByRole("radio", { checked: true }).focus();
  // The loop runs for star 1, 2, 3 and 4 and so sends four presses. Both the name of the submit
  // button and the store then have to say five stars.
  for (let star = 1; star < 5; star += 1) await page.keyboard.press("ArrowRight");
  await drawer.getByRole("button", { name: "Tip of €5" }).press("Enter");
  await drawer.getByRole("button", { name: "Give 5 stars and €5 tip" }).press("Enter");
  await drawer.getByText("€5 tip paid with Visa").waitFor();
  expect(store.orderRatings.get(id)?.stars).toBe(5);
  // The platform had taken the tip when its answer was lost. Had the page simply charged again, a
  // second payment would stand here.
  expect(store.payments.list(id)).toHaveLength(1);

  await drawer.locator("summary", { hasText: "Issues" }).press("Enter");
  await drawer.getByRole("button", { name: "Report issue" }).press("Enter");
  const report = page.getByRole("dialog", { name: "Report an issue" });
  // Space is the key that checks a focused radio button; Enter is not meant for that.
  await report.getByRole("radio", { name: "Goods damaged" }).press("Space");
  await report.getByRole("textbox", { name: "What happened?" }).fill("The mirror has a crack.");
  await report.getByRole("button", { name: "Send report" }).press("Enter");
  await report.waitFor({ state: "hidden" });
  // Ties the wording the customer chose to the value that is stored. Reading the first entry
  // assumes that the order had no issue before.
  expect(store.orderIssues.list(id)[0]?.issueType).toBe(OrderIssueType.CARGO_DAMAGED);
});

it("lets a dispatcher add a paper and print labels", async () => {
  const { page, platform } = await openDashboard({ signedInAs: "tobias.arndt@trovela.example", language: "de-DE" });
  // An order qualifies with at least one package scan, since the label sheet at the end has to
  // show at least one label.
  const order = platform.store.orders.list("org-rheinland").find(({ packageScans }) => packageScans.length > 0);
  const drawer = await openOrder(page, `/de/fleet/orders?orderId=${order?.id}`);

  await drawer.getByRole("button", { name: "Anhang hinzufügen" }).click();
  const form = page.getByRole("dialog", { name: "Anhänge hinzufügen" });
  // The file goes straight into the input element, so no file chooser of the system opens.
  await form.locator("input[type=file]").setInputFiles(pictureFile("Palette.png"));
  await form.getByRole("button", { name: "Hochladen" }).click();
  // The button's name joins the file name and the kind of paper. No kind was chosen in the form,
  // so the upload has to end up as "Sonstiges".
  await drawer.getByRole("button", { name: "Palette.png Sonstiges" }).click();
  const preview = page.getByRole("dialog", { name: "Palette.png" });
  // An image that has not loaded reports a natural width of 0. Waiting for 1 shows that the
  // picture's bytes really came back, not merely that an img element exists.
  await expect.poll(() => preview.locator("img").evaluate((image: HTMLImageElement) => image.naturalWidth)).toBe(1);
  await page.keyboard.press("Escape");
  await preview.waitFor({ state: "hidden" });

  await drawer.getByRole("button", { name: "Packstück-Etiketten" }).click();
  const labels = page.locator("[data-package-labels]");
  await labels.locator("svg").first().waitFor();
  // Switches the page to its print styles without opening a print dialog. The visibility checks
  // that follow answer at once and don't wait.
  await page.emulateMedia({ media: "print" });
  // On paper there is nothing but labels, two beside each other.
  expect(await page.locator("header").first().isVisible()).toBe(false);
  expect(await page.getByRole("button", { name: "Drucken" }).isVisible()).toBe(false);
  // CSS counts 96 pixels and 25.4 millimetres to the inch, so a millimetre is about 3.78 pixels
  // and a label of 93 mm about 351.5. With 0 digits the comparison allows a difference of less
  // than half a pixel.
  const millimetre = 96 / 25.4;
  expect((await labels.locator("li").first().boundingBox())?.width).toBeCloseTo(93 * millimetre, 0);
});

it("leads a dispatcher to the number that a notice lacks, and lets him ask for less proof on the way", async () => {
  // Used twice, first on the platform before the page opens and then to find the same order again.
  // That works as long as the first order in transit stays the first.
  const findOrder = ({ store }: Platform) =>
    store.orders.list("org-rheinland").find(({ status }) => status === OrderStatus.IN_TRANSIT);
  const { page, platform } = await openDashboard({
    signedInAs: "tobias.arndt@trovela.example",
    prepare(begun) {
      // The contact is changed in place and nothing is written back, so this counts on the store
      // handing out its own object. If no order or contact is found, the empty fallback object
      // takes the change and the order keeps its phone number, which the next steps would notice.
      const recipient = findOrder(begun)?.waypointDetails.find(({ waypointIndex }) => waypointIndex === 1)?.contact;
      Object.assign(recipient ?? {}, { phone: "", email: "" });
    },
  });
  const order = findOrder(platform);
  const { proofs } = platform.store;
  const drawer = await openOrder(page, `/en/fleet/orders?orderId=${order?.id}`);

  await drawer.getByRole("button", { name: /^Add contact/ }).click();
  // The focus moves only after the dialog has opened, hence the poll. It has to land in the empty
  // phone field, not just anywhere in the dialog.
  await expect.poll(() => page.evaluate(() => document.activeElement?.id)).toBe("delivery-phone");
  await page.keyboard.press("Escape");
  await page.getByRole("dialog", { name: "Drop-off contact" }).waitFor({ state: "hidden" });
  // Sent only once the contact dialog is hidden, so that this second Escape reaches what lay
  // beneath it.
  await page.keyboard.press("Escape");

  await drawer.getByRole("button", { name: "Change requirements" }).click();
  await page.getByRole("switch", { name: "Require signature" }).click();
  // The store is read before "Done" is pressed: the switch saves by itself, and "Done" merely
  // closes.
  await expect.poll(() => proofs.get(order?.id ?? "")?.policy?.dropoffSignatureRequired).toBe(false);
  await page.getByRole("button", { name: "Done" }).click();
  // Without the exact match, longer texts that contain the word, such as "Require signature",
  // would count too.
  await drawer.getByText("Signature", { exact: true }).waitFor({ state: "hidden" });
});

it("lets a dispatcher look up who drives an order with what, and take him off it", async () => {
  const { page, platform } = await openDashboard({ signedInAs: "tobias.arndt@trovela.example" });
  const { orders } = platform.store;
  // The later its pickup, the surer that no driver sets out for it meanwhile.
  const [order] = orders
    .list("org-rheinland")
    .filter(({ status, origin, assignment, tourId }) => {
      // Unassigning is tried on an accepted order of the fleet's own that belongs to no tour. It
      // also needs a vehicle, because the test opens the vehicle before it takes the driver off.
      const isWaiting = status === OrderStatus.ACCEPTED && origin === OrderOrigin.FLEET_INTERNAL && !tourId;
      return isWaiting && assignment?.fleetVehicleId;
    })
    .sort((one, other) => other.scheduledTime.localeCompare(one.scheduledTime));
  const drawer = await openOrder(page, `/en/fleet/orders?orderId=${order?.id}`);

  const name = order?.assignment?.snapshotName ?? "";
  await drawer.getByRole("button", { name: `Open profile of ${name}` }).click();
  const profile = page.getByRole("dialog", { name });
  await profile.getByText("Status & location").waitFor();
  await page.keyboard.press("Escape");
  await profile.waitFor({ state: "hidden" });
  await drawer.getByRole("button", { name: /^Open vehicle/ }).click();
  // This button stands for the whole vehicle view: its coming and going tells whether the view is
  // open.
  const changeVehicle = page.getByRole("button", { name: "Change vehicle" });
  await changeVehicle.waitFor();
  await page.keyboard.press("Escape");
  await changeVehicle.waitFor({ state: "hidden" });

  await drawer.getByRole("button", { name: "Unassign" }).click();
  await drawer.getByRole("button", { name: "Assign driver" }).waitFor();
  expect(orders.get(order?.id ?? "")?.assignment).toBeUndefined();
});

it("raises the fee of an order once its customer has paid on the provider's page", async () => {
  const { page, platform, application } = await openDashboard({ signedInAs: "jana.hoffmann@trovela.example" });
  const order = platform.store.orders.list("org-hoffmann").find(({ driverSearch }) => driverSearch);
  // A function, so that every call reads the store afresh. It gives undefined as long as the order
  // has no such extra.
  const fee = () =>
    platform.store.orders.get(order?.id ?? "")?.extras.find(({ extraId }) => extraId === "priority-fee");
  const drawer = await openOrder(page, `/en/orders?orderId=${order?.id}`);
  await drawer.getByRole("button", { name: "Add priority fee" }).click();
  const dialog = page.getByRole("dialog", { name: "Raise priority fee" });
  await dialog.getByRole("button", { name: "Other amount" }).click();
  // A decimal comma has to be understood in the English dashboard too: "4,5" becomes €4.50 and is
  // stored as 450 cents.
  await dialog.getByRole("textbox", { name: "Extra amount" }).fill("4,5");
  await dialog.getByRole("button", { name: "Raise fee" }).click();
  await page.getByText("The payment is still being processed.").waitFor();
  // Asking for the fee must not change the order yet; the extra may appear only after the payment.
  expect(fee()).toBeUndefined();

  // The provider's page opens outside the dashboard, in a browser of its own, and may be in either
  // language.
  const provider = await application.systemBrowser();
  await provider.getByRole("button", { name: /Pay|Bezahlen/ }).click();
  await expect.poll(() => platform.store.payments.list(order?.id ?? "")[0]?.status).toBe("succeeded");
  // Nobody really switches windows here, so the event is sent by hand. It stands for the customer
  // coming back from the provider, and the message about the new fee is awaited after it.
  await page.evaluate(() => window.dispatchEvent(new Event("focus")));
  await page.getByText("The priority fee is now €4.50.").waitFor();
  await dialog.waitFor({ state: "hidden" });
  expect(fee()?.totalPriceCents).toBe(450n);
  expect(platform.store.payments.list(order?.id ?? "")).toHaveLength(1);
});
