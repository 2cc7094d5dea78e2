/**
 * Chromium gives only `http` and `https` pages everything a page can have. So `scheme://host/path` of an application's
 * own scheme is opened as `https://host.scheme.invalid/path`, an address that no server can ever answer.
 */
const ownSchemes = new Set<string>();

export function registerOwnScheme(scheme: string): void {
  ownSchemes.add(scheme);
}

export function toBrowserAddress(address: string): string {
  const [, scheme, host, rest] = /^([a-z][a-z0-9+.-]*):\/\/([^/?#]*)(.*)$/is.exec(address) ?? [];
  if (!scheme || !host || !ownSchemes.has(scheme)) return address;
  const [name, port] = host.split(":");
  return `https://${name}.${scheme}.invalid${port ? `:${port}` : ""}${rest}`;
}

export function fromBrowserAddress(address: string): string {
  const [, host, port, rest] = /^https:\/\/([^/?#:]*)\.invalid(:\d+)?(.*)$/is.exec(address) ?? [];
  const scheme = host && [...ownSchemes].find((name) => host.endsWith(`.${name}`));
  if (!host || !scheme) return address;
  return `${scheme}://${host.slice(0, -scheme.length - 1)}${port ?? ""}${rest}`;
}

/** Headers such as the content policy may name an own scheme's origin in the middle of their text. */
export function toBrowserHeader(value: string): string {
  return value.replace(/[a-z][a-z0-9+.-]*:\/\/[^/\s;,]+/gi, toBrowserAddress);
}

export function isOwnAddress(address: string): boolean {
  return ownSchemes.has(address.slice(0, address.indexOf(":")));
}

/** The origin as Electron tells it for pages of a standard scheme. */
export function originOf(address: string): string {
  return /^[a-z][a-z0-9+.-]*:\/\/[^/?#]*/i.exec(address)?.[0] ?? "null";
}
