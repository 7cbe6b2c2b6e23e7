/** Splits a text into what people take for one letter or sign, with all its marks. */
export const letters = new Intl.Segmenter();
