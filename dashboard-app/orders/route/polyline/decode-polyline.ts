/** The places of a route as map services pack them: differences of 1/100,000 degree in groups of five bits. */
export function decodePolyline(text: string): { latitude: number; longitude: number }[] {
  const values: number[] = [];
  let value = 0;
  let shift = 0;
  for (const letter of text) {
    const bits = letter.charCodeAt(0) - 63;
    value += (bits & 0x1f) * 2 ** shift;
    shift += 5;
    if (bits >= 0x20) continue;
    values.push(value % 2 === 1 ? -(value + 1) / 2 : value / 2);
    value = 0;
    shift = 0;
  }
  let [latitude, longitude] = [0, 0];
  return Array.from({ length: Math.floor(values.length / 2) }, (_, position) => {
    latitude += values[position * 2] ?? 0;
    longitude += values[position * 2 + 1] ?? 0;
    return { latitude: latitude / 1e5, longitude: longitude / 1e5 };
  });
}
