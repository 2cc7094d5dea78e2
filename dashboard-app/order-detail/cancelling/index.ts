export * from "../components/cancel-order-dialog";
