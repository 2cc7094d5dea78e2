// The table of the world's phone numbers is large: whoever needs it imports `#app/runtime/phones`, and loads it then.
export * from "./phone-numbers";
export * from "./recipients";
