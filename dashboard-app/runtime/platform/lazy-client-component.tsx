import { type ComponentType, lazy, Suspense, useEffect, useState } from "react";
import { whenPainted } from "./when-painted";

const IDLE_FALLBACK_MS = 2_000;

type LazyModule<Props> = ComponentType<Props> | { default: ComponentType<Props> };

/** A component whose code comes after the first screen. */
export function createLazyClientComponent<Props extends object>(
  load: () => Promise<LazyModule<Props>>,
  { fallback: Fallback }: { fallback?: ComponentType } = {},
): ComponentType<Props> {
  const Loaded = lazy(async () => {
    const module = await load();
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
    const fallback = Fallback ? <Fallback /> : null;
    if (!isShown) return fallback;
    return (
      <Suspense fallback={fallback}>
        <Loaded {...props} />
      </Suspense>
    );
  }
  return LazyClientComponent;
}

let fetching: Promise<unknown> = Promise.resolve();

/** Pieces come one after another: all at once they would stand in the way of what a click asks for. */
function fetchInTurn(load: () => Promise<unknown>): void {
  fetching = fetching.then(load).catch(() => {});
}

/** Fetches code that will soon be needed, when the browser has nothing else to do. */
export function useIdlePreload(load: () => Promise<unknown>, enabled = true): void {
  useEffect(() => {
    if (!enabled) return;
    const preload = () => fetchInTurn(load);
    if (typeof requestIdleCallback === "function") {
      const handle = requestIdleCallback(preload);
      return () => cancelIdleCallback(handle);
    }
    const timer = setTimeout(preload, IDLE_FALLBACK_MS);
    return () => clearTimeout(timer);
  }, [load, enabled]);
}
