import { useMatch, useRouter } from "@tanstack/react-router";
import { Spinner } from "#ui/foundation";
import { DashboardImage } from "#ui/media";
import { bilingual } from "./bilingual";
import { resolveShellLocale } from "./shell-locale";

const WORKSPACES = "/$locale/_protected";
/** While these take their time, the workspace has no header yet. */
const ABOVE_HEADER = new Set([
  "/$locale",
  WORKSPACES,
  ...["_personal", "business", "driver", "fleet"].map((name) => `${WORKSPACES}/${name}`),
]);

/** While a page takes its time. */
export function PendingScreen() {
  const router = useRouter();
  // Before the first page there is no match at all.
  const place = useMatch({ strict: false, shouldThrow: false, select: ({ routeId }) => routeId });
  const [matched] = router.getMatchedRoutes(router.latestLocation.pathname);
  const isHeaderMissing =
    (place === undefined || ABOVE_HEADER.has(place)) && matched.some((route) => route.id === WORKSPACES);
  return (
    <>
      {isHeaderMissing && (
        <div className="flex h-(--dashboard-header-height) items-center border-trovela-creme-dark border-b bg-white px-4 xl:px-5">
          <span dir="ltr" className="w-10 overflow-hidden xl:w-auto">
            {/* Its own component names it in the page's language, which may still be loading. */}
            <DashboardImage
              src="/logo/trovela-logo-blue.svg"
              alt=""
              width={192}
              height={40}
              priority
              className="h-10 w-auto max-w-none"
            />
          </span>
        </div>
      )}
      <div
        role="status"
        aria-label={bilingual({ en: "Loading…", de: "Wird geladen…" }, resolveShellLocale())}
        className="flex min-h-60 items-center justify-center p-8"
      >
        <Spinner />
      </div>
    </>
  );
}
