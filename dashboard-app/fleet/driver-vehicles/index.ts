export * from "./pages/driver-vehicles-page";
