/*
 * Matches the controls that a scene lists with the living ones by extension id and control key.
 * `sync` creates the new ones, updates every listed one and destroys those no longer listed, so an
 * instance lives on from scene to scene. The map of living controls is what `sync`, `contains` and
 * `destroy` share.
 */
import type { HostControl } from "../scene/definition";
import type { ChartFocus, ChartScene } from "../scene/scene";
import type { ChartSurface } from "../svg/surface";

type LiveControl = { extension: HostControl["extension"]; instance: ReturnType<HostControl["extension"]["create"]> };

/** Keeps the elements that a scene asks for beside its drawing. */
export function createHostControls(container: HTMLElement, setStateFocus: (focus: ChartFocus | null) => void) {
  const live = new Map<string, LiveControl>();
  const drop = (key: string) => {
    live.get(key)?.instance.destroy();
    live.delete(key);
  };
  return {
    sync(scene: ChartScene, surface: ChartSurface) {
      const wanted = new Set<string>();
      for (const control of scene.controls ?? []) {
        const { extension } = control;
        const key = `${extension.id}:${control.key}`;
        wanted.add(key);
        // The same key under another extension object is another control, so the old instance is
        // destroyed before its successor is created.
        if (live.get(key)?.extension !== extension) {
          drop(key);
          live.set(key, { extension, instance: extension.create(container, surface, setStateFocus) });
        }
        live.get(key)?.instance.update(control, scene);
      }
      for (const key of [...live.keys()]) if (!wanted.has(key)) drop(key);
    },
    contains: (node: Node) => [...live.values()].some(({ instance }) => instance.element?.contains(node)),
    destroy() {
      for (const key of [...live.keys()]) drop(key);
    },
  };
}
