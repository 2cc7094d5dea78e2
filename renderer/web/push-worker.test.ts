/*
 * Runs the push worker's script outside a browser and checks which notice it shows and where a
 * click on one leads. The script is read once as text, and each call of startWorker runs it afresh
 * in a context of its own, with arrays that record what it asks for. A test fires an event through
 * push or click, waits for the work the handler announced, and compares the last record.
 */
import { readFileSync } from "node:fs";
import { join } from "node:path";
import { runInNewContext } from "node:vm";
import { expect, it } from "vitest";

const source = readFileSync(join(import.meta.dirname, "files/firebase-messaging-sw.js"), "utf8");
const origin = "https://dashboard.trovela.example";

type Work = { waitUntil: (work: Promise<unknown>) => void };

/** The worker in a browser that only writes down what it is asked for. */
function startWorker(openPages: string[] = []) {
  const handlers: Record<string, (event: Work & Record<string, unknown>) => void> = {};
  const shown: [title: string, options: Record<string, unknown>][] = [];
  const opened: string[] = [];
  const pages = openPages.map((url) => {
    const page = {
      url,
      focus: async () => page,
      // The prefix tells an open page led elsewhere from a new window, which records the bare
      // address.
      navigate: async (target: string) => {
        opened.push(`in place: ${target}`);
        return page;
      },
    };
    return page;
  });
  const self = {
    location: { origin },
    addEventListener: (name: string, handler: (event: Work) => void) => {
      handlers[name] = handler;
    },
    registration: { showNotification: async (...notice: (typeof shown)[number]) => shown.push(notice) },
    clients: { matchAll: async () => pages, openWindow: async (url: string) => opened.push(url) },
  };
  // The script registers its handlers on self while it runs, so they are in place before the first
  // event. URL is passed in because a new context lacks it.
  runInNewContext(source, { self, URL });
  const run = async (name: string, event: Record<string, unknown>) => {
    const works: Promise<unknown>[] = [];
    // Collects what the handler hands to waitUntil, so that the records are complete before they
    // are read. An event without a handler does nothing.
    handlers[name]?.({ ...event, waitUntil: (work) => works.push(work) });
    await Promise.all(works);
  };
  return {
    push: async (text: string | undefined) => {
      // Text that is no JSON throws only once the worker calls json(), inside its own handler.
      await run("push", { data: text === undefined ? null : { json: () => JSON.parse(text) } });
      return shown.at(-1);
    },
    click: async (path: unknown) => {
      await run("notificationclick", { notification: { close: () => {}, data: { path } } });
      return opened.at(-1);
    },
  };
}

it.each([
  { name: "nothing at all", message: undefined, title: "Trovela", path: "/" },
  { name: "no JSON", message: "{", title: "Trovela", path: "/" },
  {
    name: "a link of its own",
    message: { data: { title: "Neu", deepLinkUrl: `${origin}/de/orders?orderId=1#a` } },
    title: "Neu",
    path: "/de/orders?orderId=1#a",
  },
  {
    name: "a link to elsewhere",
    message: { notification: { title: "Da", click_action: "https://elsewhere.example/x" } },
    title: "Da",
    path: "/",
  },
  {
    name: "a later link",
    message: { data: { url: "" }, fcmOptions: { link: "/de/inbox" } },
    title: "Trovela",
    path: "/de/inbox",
  },
])("shows a notice that holds $name", async ({ message, title, path }) => {
  const text = typeof message === "object" ? JSON.stringify(message) : message;
  expect(await startWorker().push(text)).toMatchObject([title, { data: { path } }]);
});

it("lets a notice take the place of the older one about the same thing", async () => {
  const shown = await startWorker().push(JSON.stringify({ data: { dedupKey: "order-1", orderId: "1" } }));
  expect(shown?.[1]).toMatchObject({ tag: "order-1", data: { orderId: "1" } });
});

it("leads an open dashboard to what the notice is about, or opens one", async () => {
  expect(await startWorker(["https://elsewhere.example/"]).click("/de/inbox")).toBe(`${origin}/de/inbox`);
  expect(await startWorker([`${origin}/de`]).click("/de/inbox")).toBe(`in place: ${origin}/de/inbox`);
  // Two slashes begin an address on another host, although the text starts like a path; the root
  // is opened instead.
  expect(await startWorker().click("//elsewhere.example")).toBe(`${origin}/`);
});
