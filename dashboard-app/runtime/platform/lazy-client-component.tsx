import { type ComponentType, lazy, type ReactNode, Suspense, useEffect, useState } from "react";
import { useSomeTranslations } from "#ui/environment";
import { toast } from "#ui/toast";
import { fetchAtOnce, fetchInTurn, onIdle, type Turn } from "./fetch-code";
import { whenPainted } from "./when-painted";

type LazyModule<Props> = ComponentType<Props> | { default: ComponentType<Props> };

type LazyOptions<Props> = {
  /** Stands there meanwhile, with the same properties. */
  fallback?: ComponentType<NoInfer<Props>>;
  /** Nobody waits for it: its code comes after all that is likely to be opened. */
  isBehind?: boolean;
};

/** A component whose code comes after the first screen. */
export function createLazyClientComponent<Props extends object>(
  load: () => Promise<LazyModule<Props>>,
  { fallback: Fallback, isBehind = false }: LazyOptions<Props> = {},
): ComponentType<Props> {
  const Loaded = lazy(async () => {
    if (isBehind) await new Promise<void>(onIdle);
    // Without what nobody waits for, the page goes on.
    const module = await (isBehind
      ? fetchInTurn(load, "rest").catch(() => () => null)
      : fetchAtOnce(load()).catch(() => (props: Props) => (
          <NewerVersionNotice>{Fallback && <Fallback {...props} />}</NewerVersionNotice>
        )));
    return "default" in module ? module : { default: module };
  }) as unknown as ComponentType<Props>;
  let hasMounted = false;

  // biome-ignore lint/correctness/noComponentHookFactories: called once for each module, never while rendering.
  function LazyClientComponent(props: Props) {
    const [isShown, setShown] = useState(hasMounted);
    useEffect(() => {
      hasMounted = true;
      whenPainted().then(() => setShown(true));
    }, []);
    const fallback = Fallback ? <Fallback {...props} /> : null;
    if (!isShown) return fallback;
    return (
      <Suspense fallback={fallback}>
        <Loaded {...props} />
      </Suspense>
    );
  }
  return LazyClientComponent;
}

/** After an update, the code may be gone. The page stays as it is, with all that was typed there. */
function NewerVersionNotice({ children }: { children: ReactNode }) {
  const t = useSomeTranslations("common", "newerVersion");
  const tPage = useSomeTranslations("dashboardPlaceOrder", "reloadPage");
  useEffect(() => {
    toast.error(t("newerVersion"), {
      id: "newer-version",
      duration: 0,
      actionProps: { children: tPage("reloadPage"), onClick: () => window.location.reload() },
    });
  }, [t, tPage]);
  return children;
}

/** Fetches code that will soon be needed, when the browser has nothing else to do. */
export function useIdlePreload(load: () => Promise<unknown>, enabled = true, turn: Turn = "piece"): void {
  useEffect(() => {
    if (enabled) return onIdle(() => fetchInTurn(load, turn).catch(() => {}));
  }, [load, enabled, turn]);
}
