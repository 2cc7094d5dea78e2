export { FleetAnalytics, OrderAnalytics } from "./order-analytics";
