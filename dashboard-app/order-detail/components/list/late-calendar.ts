/** What chooses days, for `LateTrigger`: the list stands before anybody narrows it to some of them. */
export { de } from "date-fns/locale/de";
export { enUS } from "date-fns/locale/en-US";
export { Calendar } from "#ui/fields";
export { Popover, PopoverContent, PopoverTrigger } from "#ui/overlays";
