import { emojiFlag } from './country_flag';

interface FlagProps {
  /** Two capital letters; any other text means that the country is unknown. */
  readonly code: string;
  /** The country's name, in one or more languages. */
  readonly country: string;
}

/** A country's flag emoji. Syria's flag is a picture, since some phones show a different flag for its emoji. */
export function Flag({ code, country }: FlagProps) {
  if (code === 'SY' || /سوريا|syria|syrie/i.test(country)) {
    return <img alt="" height={18} src="/assets/images/syria_new.svg" width={24} />;
  }
  return /^[A-Z]{2}$/.test(code) && emojiFlag(code);
}
