export { emulateCardProvider } from "./emulated-card-provider";
