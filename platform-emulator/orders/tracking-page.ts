/*
 * Serves the public page on which a customer follows an order, in German and without an account.
 * trackingUrl makes a secret link and stores it in both directions; answerTrackingPage turns the
 * secret back into the order. The same address gives HTML to a browser and JSON to the script
 * inside that HTML, which asks again every few seconds. The JSON comes from viewOf, which puts the
 * tracking snapshot into words and a map message.
 */
import { randomBytes } from "node:crypto";
import { type Timestamp, timestampDate } from "@bufbuild/protobuf/wkt";
import { type Order, OrderExecutionOutcome, OrderTrackingStage, WaypointKind } from "#sdk/gen/orders/v1/order_pb";
import { createDesktopMapRenderMessage } from "#sdk/map-frame";
import { pageFrame } from "../auth/page-frame";
import type { Backend } from "../backend";
import type { Point } from "../geo/route-length";
import { roadPath } from "../maps/roads";
import { orderPlaces } from "./order-route";
import { plannedTime } from "./planned-time";
import { trackingSnapshot } from "./tracking";

const {
  UNSPECIFIED,
  FINDING_DRIVER,
  DRIVER_ASSIGNED,
  DRIVER_EN_ROUTE_TO_PICKUP,
  AT_PICKUP,
  EN_ROUTE,
  AT_WAYPOINT,
  DELIVERED,
  CANCELLED,
} = OrderTrackingStage;

/**
 * Stages without an entry, such as UNSPECIFIED and FINDING_DRIVER, get the fallback text in
 * viewOf.
 */
const STATES = new Map([
  [DRIVER_ASSIGNED, "Der Transport ist eingeplant"],
  [DRIVER_EN_ROUTE_TO_PICKUP, "Der Fahrer ist auf dem Weg zur Abholung"],
  [AT_PICKUP, "Die Sendung wird abgeholt"],
  [EN_ROUTE, "Die Sendung ist unterwegs"],
  [AT_WAYPOINT, "Der Fahrer ist am Stopp"],
  [DELIVERED, "Die Sendung ist zugestellt"],
  [CANCELLED, "Der Transport ist storniert"],
]);

/** The address where anybody who has it follows an order. Nobody can guess it from the order. */
export function trackingUrl({ store, origin }: Backend, { id }: Order): string {
  // A known secret is used again, so each call for an order gives the same link and links already
  // sent keep working. The first entry leads from order to secret, the second from secret to
  // order, which is what the page looks up. 16 random bytes become 22 characters of letters,
  // digits, "-" and "_", just what the path pattern in answerTrackingPage accepts.
  const known = store.values.get(`tracking-link/${id}`);
  const secret = known ? String(known) : randomBytes(16).toString("base64url");
  store.values.set(`tracking-link/${id}`, secret);
  store.values.set(`tracking-secret/${secret}`, id);
  return `${origin}/t/${secret}`;
}

/**
 * The time zone is fixed, so the text does not depend on where the server runs.
 */
const clockOf = (date: Date) =>
  date.toLocaleTimeString("de-DE", { hour: "2-digit", minute: "2-digit", timeZone: "Europe/Berlin" });
const doneAt = (time: Timestamp | undefined) => (time ? ` – ${clockOf(timestampDate(time))}` : "");

const pickupFormat = new Intl.DateTimeFormat("de-DE", {
  weekday: "short",
  day: "numeric",
  month: "long",
  hour: "2-digit",
  minute: "2-digit",
  timeZone: "Europe/Berlin",
});

/** When the goods are to be picked up, as long as nobody is on the way for them. */
function plannedPickup(order: Order): string {
  // From the moment the driver sets off, the live arrival time takes the place of the plan.
  if (![UNSPECIFIED, FINDING_DRIVER, DRIVER_ASSIGNED].includes(order.trackingStage)) return "";
  // With only a start, end takes its value; with only an end, the range below begins there as
  // well. Either way both ends are equal and a single time is printed instead of a range.
  const { start, end = start } = plannedTime(order, { index: 0 });
  if (!end) return "";
  return `Abholung geplant: ${pickupFormat.formatRange(start ?? end, end)}`;
}

const positionOf = ({ latitude, longitude }: Point) => ({ lat: latitude, lng: longitude });

/**
 * The script in body reads these fields by name, so a field renamed here must be renamed there
 * too.
 */
function viewOf(backend: Backend, order: Order) {
  const { driverLocation, etaMinutes, etaWaypoint, routeProgress } = trackingSnapshot(backend, order);
  const places = orderPlaces(order);
  // Rounded up before the arrival is worked out, so both figures agree: 4.2 minutes at 14:00
  // become "in 5 min, gegen 14:05". Without an estimate this is 0, and the planned pickup is shown
  // instead.
  const minutes = Math.ceil(etaMinutes ?? 0);
  const arrival = new Date(backend.clock.now().getTime() + minutes * 60_000);
  // Checked before the stage, so a returned order never shows the text of its stage.
  const isReturned = order.executionOutcome === OrderExecutionOutcome.RETURNED;
  const what = etaWaypoint?.kind === WaypointKind.PICKUP ? "Abholung" : "Ankunft";
  return {
    state: isReturned
      ? "Die Sendung ging an den Absender zurück"
      : (STATES.get(order.trackingStage) ?? "Der Auftrag ist eingegangen"),
    arrival: minutes ? `${what} in ${minutes} min, gegen ${clockOf(arrival)}` : plannedPickup(order),
    stops: places.map(({ address }, index) => address + doneAt(routeProgress?.waypoints[index]?.completedAt)),
    map: createDesktopMapRenderMessage({
      fitToContent: true,
      routePath: roadPath(places).map(positionOf),
      markers: [
        ...places.map((place, index) => ({
          id: `stop-${index + 1}`,
          position: positionOf(place),
          circle: { label: String(index + 1), bgColor: "#192338", size: 20 },
        })),
        ...(driverLocation ? [{ id: "driver", position: positionOf(driverLocation), kind: "driver" as const }] : []),
      ],
    }),
  };
}

/**
 * The map frame and the first answer may be ready in either order, so draw runs on both and does
 * nothing until there is a view. A failed request leaves the last view standing. The next request
 * is timed only after the current one has been answered, so they do not pile up. Texts go in
 * through textContent, so markup in an address is shown as plain characters.
 */
const body = `<p><strong id="state" role="status"></strong><br><span id="arrival"></span></p>
<iframe src="/v1" title="Karte" style="width:100%;height:240px;border:0;border-radius:8px"></iframe>
<ol id="stops" style="padding-left:20px"></ol>
<script type="module">
const part = (id) => document.getElementById(id);
let view;
const draw = () => view && document.querySelector("iframe").contentWindow.postMessage(view.map, location.origin);
addEventListener("message", ({ data }) => data.type === "map.ready" && draw());
async function show() {
  const answer = await fetch(location.href, { headers: { accept: "application/json" } }).catch(() => undefined);
  if (answer?.ok) {
    view = await answer.json();
    part("state").textContent = view.state;
    part("arrival").textContent = view.arrival;
    part("stops").replaceChildren(...view.stops.map((stop) => Object.assign(document.createElement("li"), { textContent: stop })));
    draw();
  }
  setTimeout(show, 5000);
}
show();
</script>`;

/** The page behind tracking links, for whoever has no account. Nothing for other paths. */
export function answerTrackingPage(backend: Backend, request: Request): Response | undefined {
  const [, secret] = /^\/t\/([\w-]+)$/.exec(new URL(request.url).pathname) ?? [];
  if (!secret) return undefined;
  const order = backend.store.orders.get(String(backend.store.values.get(`tracking-secret/${secret}`) ?? ""));
  // Only this exact accept header gets JSON. For an unknown secret even the script gets the 404
  // page below, which it ignores because the answer is not ok.
  if (order && request.headers.get("accept") === "application/json") return Response.json(viewOf(backend, order));
  const page = order
    ? { title: "Sendungsverfolgung", body }
    : { title: "Diesen Link gibt es nicht", body: "<p>Fragen Sie den Absender nach einem neuen.</p>" };
  return new Response(pageFrame({ ...page, language: "de" }), {
    status: order ? 200 : 404,
    headers: { "content-type": "text/html; charset=utf-8" },
  });
}
