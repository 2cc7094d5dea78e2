import { createLazyClientComponent } from "#app/runtime";

/** Most orders are placed once: what repeats one comes when somebody can want it. */
export const LateOrderRepeatPicker = createLazyClientComponent(async () => {
  const { OrderRepeatPicker } = await import("#app/tours/series/repeating");
  return OrderRepeatPicker;
});

export const LateOrderRepeatSection = createLazyClientComponent(async () => {
  const { OrderRepeatSection } = await import("#app/tours/series/repeating");
  return OrderRepeatSection;
});
