export { FleetAiPage } from "./fleet-ai-page";
