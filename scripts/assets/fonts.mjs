import { save } from './draw.mjs';
import { arabicFont, subsetFont } from './sources.mjs';

/** The letters, marks, digits and punctuation of Arabic, Persian, Urdu and Kurdish. */
const LETTERS =
  '،؛؟ءآأؤإئابةتثجحخدذرزسشصضطظعغـفقكلمنهوىيًٌٍَُِّْٰٱ٠١٢٣٤٥٦٧٨٩٪٫٬' +
  'پچژگکیڤڨڭہھےۓںٹڈڑۃۀەۆۇۈۋۊېێ۰۱۲۳۴۵۶۷۸۹';

/** The font for devices that have no Arabic font of their own, in weights from regular to bold. */
export async function fonts() {
  const weights = { wght: { min: 400, max: 700 } };
  const options = { targetFormat: 'woff2', variationAxes: weights };
  save('src/app/noto_sans_arabic.woff2', await subsetFont(arabicFont, LETTERS, options));
}
