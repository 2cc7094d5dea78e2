import { createContext, useContext } from "react";

/** Which host runs the pages: the desktop application or a browser. */
export type Surface = "desktop" | "web";

const SurfaceContext = createContext<Surface>("desktop");

export const SurfaceProvider = SurfaceContext.Provider;

export function useSurface(): Surface {
  return useContext(SurfaceContext);
}
