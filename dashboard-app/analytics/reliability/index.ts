export { ReliabilityAnalytics } from "./reliability-analytics";
