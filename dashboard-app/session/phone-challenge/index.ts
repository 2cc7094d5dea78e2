export * from "./phone-challenge-frame-dialog";
