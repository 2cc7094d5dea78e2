export * from "./address-autocomplete";
export * from "./location";
export * from "./map-container";
export * from "./maps-client";
export * from "./organization-map-center";
export * from "./picked-address";
export * from "./place-search";
export * from "./structured-address";
