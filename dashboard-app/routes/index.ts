export { mountDashboard } from "./application/mount-dashboard";
