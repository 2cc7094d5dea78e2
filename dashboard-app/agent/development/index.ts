export { AgentGalleryPage } from "./agent-gallery-page";
