import { emojiFlag } from './country_flag';

interface FlagProps {
  /** Two capital letters, or anything else where they are unknown. */
  readonly code: string;
  /** Its names in any languages. */
  readonly country: string;
}

/** Not every phone draws the Syrian flag as its people do. */
export function Flag({ code, country }: FlagProps) {
  if (code === 'SY' || /سوريا|syria|syrie/i.test(country)) {
    return <img alt="" height={18} src="/assets/images/syria_new.svg" width={24} />;
  }
  return /^[A-Z]{2}$/.test(code) && emojiFlag(code);
}
