export { FleetAIAgentDrawer } from "./fleet-ai-agent-drawer";
