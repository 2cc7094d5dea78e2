export { ArrivalPunctualityAnalytics } from "./arrival-punctuality-analytics";
export { FacilityPunctualityReport } from "./facility-punctuality-report";
