/*
 * Defines the one appearance object that the payment elements hook and the intent form both pass
 * when they create the provider's elements, so a change here restyles both. Colours are written
 * out as literals, since page styles don't reach into the provider's frames.
 */
import type { Appearance } from "@stripe/stripe-js";

const CREME = "#E8EAEC";
/**
 * The selected tab's shadow repeats this colour as rgba(25, 35, 56, 0.15), hex 19 being 25, so the
 * two change together.
 */
const NAVY = "#192338";
const border = `1px solid ${CREME}`;
/**
 * Shared with the hover rule of the selected tab, so that the pale ".Tab:hover" background doesn't
 * end up behind its white label.
 */
const selectedTab = { backgroundColor: NAVY, borderColor: NAVY, color: "#ffffff" };

/** The dashboard's look for the card provider's forms, which know none of our styles. */
export const STRIPE_APPEARANCE: Appearance = {
  theme: "stripe",
  labels: "floating",
  variables: {
    colorPrimary: "#294374",
    colorBackground: "#ffffff",
    colorText: NAVY,
    colorDanger: "#ef4444",
    colorTextSecondary: "#9FA3AE",
    colorTextPlaceholder: "#9FA3AE",
    tabIconColor: "#9FA3AE",
    iconColor: "#294374",
    tabIconSelectedColor: "#ffffff",
    fontFamily: "'Inter', system-ui, sans-serif",
    fontSizeBase: "16px",
    fontWeightNormal: "400",
    fontWeightBold: "600",
    borderRadius: "10px",
    spacingUnit: "4px",
  },
  rules: {
    ".Tab": {
      border,
      borderRadius: "12px",
      backgroundColor: "#ffffff",
      padding: "10px 16px",
      transition: "all 0.15s ease",
    },
    ".Tab:hover": { backgroundColor: "#f9fafb", borderColor: "#d1d5db" },
    ".Tab--selected": { ...selectedTab, boxShadow: "0 1px 2px 0 rgba(25, 35, 56, 0.15)" },
    ".Tab--selected:hover": selectedTab,
    ".TabIcon--selected": { fill: "#ffffff" },
    ".TabLabel--selected": { color: "#ffffff" },
    ".Input": {
      borderRadius: "10px",
      border,
      padding: "12px",
      backgroundColor: "#ffffff",
      transition: "border-color 0.15s ease",
    },
    ".Input:focus": { borderColor: "#294374", boxShadow: "0 0 0 3px rgba(41, 67, 116, 0.08)" },
    ".Label": { fontWeight: "500", fontSize: "14px", color: NAVY, marginBottom: "6px" },
  },
};
