/** What the drawer gives its sections. */
export { MatchingPhaseNotice, useDispatchHoldLabel } from "../components/drawer/matching-phase-notice";
export { OrderChangeConfirmation } from "../components/drawer/order-change-confirmation";
export type { RouteStopChip } from "../components/drawer/order-route-stops";
export { OrderSheetRow } from "../components/drawer/order-sheet-parts";
export { useClock } from "../components/drawer/use-clock";
export { useTimestampFormat } from "../components/drawer/use-timestamp-format";
