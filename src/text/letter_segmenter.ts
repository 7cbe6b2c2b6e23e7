/** Splits text into letters as people see them, each with all its marks. */
export const letterSegmenter = new Intl.Segmenter();
