/*
 * Follows one published place through two connected stores: how the second finds it in its own
 * scenes, who owns it, and how it ends when its publisher leaves.
 */
import { expect, it, vi } from "vitest";
import { layoutChart } from "../layout/layout-chart";
import { lineY } from "../marks/line";
import { pointScale } from "../scales/band-scale";
import { linearScale } from "../scales/linear-scale";
import { estimateTextBox } from "../text/text-box";
import { createSharedFocus, type StateFocusConfig, stateOfPosition } from "./shared-focus";

const months = ["May", "June", "July"];
function sceneOf(labels: readonly string[]) {
  const marks = [lineY(labels, { x: (label) => label, y: (label) => label.length, key: (label) => label })];
  const definition = { marks, scales: { x: { scale: pointScale }, y: { scale: linearScale } }, guides: false };
  return layoutChart(definition, { width: 200, height: 100 }, { measureText: estimateTextBox });
}

it("leads other charts to the same month, as long as the chart is there that points to it", () => {
  const shared = createSharedFocus();
  const config: StateFocusConfig = { shared, mode: "focus" };
  const hear = vi.fn();
  const [first, second] = [shared.connect(() => {}), shared.connect(hear)];
  // Three months spread over 200 pixels lie at 0, 100 and 200, so x 90 means June. With April in
  // front, four months lie 200 / 3 apart and June, at index 2, moves to 400 / 3.
  const state = stateOfPosition(sceneOf(months), { x: 90, y: 25 }, false);
  first.publish(state);

  const [whole, short] = [sceneOf(["April", ...months]), sceneOf(["April"])];
  expect(second.resolveFocus(whole.points, config, second.getState(), undefined)).toEqual([whole.points[2]]);
  expect(second.resolvePresentation(whole, config, state)?.x).toBeCloseTo(400 / 3);
  expect(second.resolveFocus(short.points, config, state, undefined)).toEqual([]);
  expect(second.resolvePresentation(short, config, state)).toBeNull();
  expect([first.owns(state), second.owns(state)]).toEqual([true, false]);

  first.destroy();
  expect(second.getState()).toBeNull();
  // One call comes from publishing and one from the owner's leaving, which clears the state.
  expect(hear).toHaveBeenCalledTimes(2);
});
