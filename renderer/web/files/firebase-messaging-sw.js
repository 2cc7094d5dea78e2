// Shows notices while the dashboard is closed. Browsers run this file as it is, outside every page.

const isFilled = (value) => typeof value === "string" && value !== "";
const firstOf = (...values) => values.find(isFilled);
const partOf = (value) => (typeof value === "object" && value !== null ? value : {});

function readMessage(data) {
  try {
    return partOf(data?.json());
  } catch {
    return {};
  }
}

/** The path that an address names on this origin; the start page for everything else. */
function toOwnPath(address) {
  if (!isFilled(address) || !URL.canParse(address, self.location.origin)) return "/";
  const { origin, pathname, search, hash } = new URL(address, self.location.origin);
  return origin === self.location.origin ? pathname + search + hash : "/";
}

function showNotice(message) {
  const notification = partOf(message.notification);
  const data = partOf(message.data);
  const path = toOwnPath(
    firstOf(
      data.deepLinkUrl,
      data.deep_link_url,
      data.url,
      partOf(message.fcmOptions).link,
      partOf(partOf(message.webpush).fcm_options).link,
      notification.click_action,
    ),
  );
  // A notice about the same thing takes the place of the older one.
  const tag = firstOf(data.notificationTag, data.dedupKey, data.dedup_key, data.notificationId);
  return self.registration.showNotification(firstOf(notification.title, data.title) ?? "Trovela", {
    body: firstOf(notification.body, data.body) ?? "",
    icon: firstOf(notification.icon) ?? "/android-chrome-192x192.png",
    badge: "/favicon-32x32.png",
    data: { ...data, path },
    ...(tag && { tag }),
  });
}

async function openTarget(path) {
  const target = self.location.origin + toOwnPath(path);
  const windows = await self.clients.matchAll({ type: "window", includeUncontrolled: true });
  const open = windows.find(({ url }) => new URL(url).origin === self.location.origin);
  if (!open) return self.clients.openWindow(target);
  // A page that another worker looks after cannot be led on; it comes to the front all the same.
  const shown = await open.navigate(target).catch(() => open);
  return (shown ?? open).focus();
}

self.addEventListener("push", (event) => event.waitUntil(showNotice(readMessage(event.data))));

self.addEventListener("notificationclick", (event) => {
  event.notification.close();
  event.waitUntil(openTarget(event.notification.data?.path));
});
