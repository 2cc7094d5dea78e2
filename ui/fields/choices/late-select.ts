/** The select for `LateTrigger`. */
export const loadSelect = () => import("./select");
