export { AgentWatch } from "./agent-watch";
