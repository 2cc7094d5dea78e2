import { isLoopbackHost, PUBLIC_ORIGINS } from "#sdk/addresses";
import { mapFrameOrigin } from "../frame-origin";

const DEVELOPMENT_ORIGIN = "http://localhost:3005";

type PageLocation = Pick<Location, "protocol" | "hostname">;

const isLoopbackDevelopmentLocation = ({ protocol, hostname }: PageLocation) =>
  protocol === "http:" && isLoopbackHost(hostname);

/** Where the page lies that draws the maps, as seen from the page that shows them. */
export function resolveDesktopMapFrameUrl(page: PageLocation): URL {
  const usual = isLoopbackDevelopmentLocation(page) ? DEVELOPMENT_ORIGIN : PUBLIC_ORIGINS.maps;
  return new URL("/v1", mapFrameOrigin() ?? usual);
}
