/** A number by which a text is recognised, and from which nobody reads it. */
export function checksum(text: string): number {
  let sum = 0;
  for (let place = 0; place < text.length; place++) {
    sum = (Math.imul(sum, 31) + text.charCodeAt(place)) | 0;
  }
  return sum;
}
