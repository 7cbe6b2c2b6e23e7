import { AdaptiveImage, EmptyBox, type PictureBox } from './adaptive_image';

interface StateImageProps extends PictureBox {
  /** A code without a picture leaves its box empty. */
  readonly code: string;
  readonly label?: string;
}

const MIC = new Map([
  ['1', 'mic'],
  ['2', 'mic03'],
  ['3', 'mic01'],
]);
const CAMERA = new Map([
  ['1', 'cam'],
  ['2', 'mute_cam'],
]);

/** The status that a member chose. */
export function CustomStateImage({ code, ...box }: StateImageProps) {
  return <IconImage {...box} name={/^[1-7]$/.test(code) ? `state0${code}` : undefined} />;
}

/** "1" speaking, "2" waiting, "3" blocked. */
export function CustomMicImage({ code, ...box }: StateImageProps) {
  return <IconImage {...box} name={MIC.get(code)} />;
}

/** "1" on, "2" blocked. */
export function CustomCamImage({ code, ...box }: StateImageProps) {
  return <IconImage {...box} name={CAMERA.get(code)} />;
}

/** Muted altogether, or the room's sound muted on this device. */
export function CustomMuteImage(props: Omit<StateImageProps, 'code'>) {
  return <IconImage {...props} name="mute00" />;
}

/** Private messages muted. */
export function CustomPrvImage(props: Omit<StateImageProps, 'code'>) {
  return <IconImage {...props} name="mute_prv" />;
}

/** Public text muted. */
export function CustomPupImage(props: Omit<StateImageProps, 'code'>) {
  return <IconImage {...props} name="mute_text" />;
}

interface IconImageProps extends PictureBox {
  readonly name: string | undefined;
  readonly label?: string;
}

function IconImage({ name, width = 19, height = 19, ...rest }: IconImageProps) {
  const empty = <EmptyBox height={height} width={width} />;
  if (!name) return empty;
  const sources = [`/assets/images/icons/${name}.png`];
  return (
    <AdaptiveImage {...rest} fallback={empty} height={height} sources={sources} width={width} />
  );
}
