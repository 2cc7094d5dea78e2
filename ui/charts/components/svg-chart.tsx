/*
 * Binds the chart host to an SVG renderer and narrows the render callback to an SVG element.
 */
import { useMemo } from "react";
import type { ChartRendered } from "../controller/chart-options";
import { defaultRenderSvg, type RenderSvg } from "../svg/serialize";
import { type ChartRenderer, createSvgRenderer } from "../svg/surface";
import { ChartHost, type ChartHostProps } from "./chart-host";

type SvgChartProps = Omit<ChartHostProps, "renderer" | "onRender"> & {
  renderSvg?: RenderSvg;
  onRender?: (rendered: ChartRendered & { svg: SVGSVGElement }) => void;
};

/**
 * One renderer for each render function: the controller compares renderers by identity and would
 * rebuild its surface for a new one.
 */
const renderers = new WeakMap<RenderSvg, ChartRenderer>();

function rendererFor(renderSvg: RenderSvg): ChartRenderer {
  const renderer = renderers.get(renderSvg) ?? createSvgRenderer(renderSvg);
  renderers.set(renderSvg, renderer);
  return renderer;
}

/** A chart drawn as SVG. */
export function SvgChart({ renderSvg = defaultRenderSvg, onRender, ...props }: SvgChartProps) {
  // Without a callback this stays undefined, and no wrapper is made.
  const onSvgRender = useMemo(
    () =>
      onRender &&
      ((rendered: ChartRendered) => {
        const svg: Element = rendered.surface.element;
        // The class comes from the container's own window, because an element from another frame
        // fails instanceof against this one's.
        const window = rendered.container.ownerDocument.defaultView;
        if (!window || !(svg instanceof window.SVGSVGElement)) throw new TypeError("Expected the SVG chart surface.");
        onRender({ ...rendered, svg });
      }),
    [onRender],
  );
  return <ChartHost {...props} renderer={rendererFor(renderSvg)} onRender={onSvgRender} />;
}
