import { createContext, useContext } from "react";

/** A screen provides the class of a higher layer to lift popups above a surrounding overlay. */
export const PopupLayerContext = createContext("");

export function usePopupLayer(defaultLayer: string): string {
  return useContext(PopupLayerContext) || defaultLayer;
}
