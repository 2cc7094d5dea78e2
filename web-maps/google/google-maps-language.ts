/** The maps service speaks German to Germans and English to everybody else. */
export function googleMapsLanguage(pageLanguage: string): "de" | "en" {
  return pageLanguage.toLowerCase().split("-")[0] === "de" ? "de" : "en";
}
