import { AdaptiveImage, type ImageBox, ImagePlaceholder } from '../../../ui/adaptive_image';

interface MemberIconProps extends ImageBox {
  readonly label?: string;
}

const MIC_IMAGES = { speaking: 'mic', waiting: 'mic03', blocked: 'mic01' };
const CAMERA_IMAGES = { on: 'cam', blocked: 'mute_cam' };

/** The icon for a member's status, from 1 to 7. */
export function StatusIcon({ status, ...props }: MemberIconProps & { readonly status: number }) {
  return <IconImage {...props} name={`state0${status}`} />;
}

export function MicIcon({
  state,
  ...props
}: MemberIconProps & { readonly state: keyof typeof MIC_IMAGES }) {
  return <IconImage {...props} name={MIC_IMAGES[state]} />;
}

export function CameraIcon({
  state,
  ...props
}: MemberIconProps & { readonly state: keyof typeof CAMERA_IMAGES }) {
  return <IconImage {...props} name={CAMERA_IMAGES[state]} />;
}

/** The icon for a member who may not write at all, or who has muted the room's sound for themselves. */
export function MutedIcon(props: MemberIconProps) {
  return <IconImage {...props} name="mute00" />;
}

/** The icon for a member who may not send private messages. */
export function PrivateMutedIcon(props: MemberIconProps) {
  return <IconImage {...props} name="mute_prv" />;
}

/** The icon for a member who may not write in the public chat. */
export function TextMutedIcon(props: MemberIconProps) {
  return <IconImage {...props} name="mute_text" />;
}

interface IconImageProps extends MemberIconProps {
  readonly name: string;
}

function IconImage({ name, width = 19, height = 19, ...rest }: IconImageProps) {
  const empty = <ImagePlaceholder height={height} width={width} />;
  const sources = [`/assets/images/icons/${name}.png`];
  return (
    <AdaptiveImage {...rest} fallback={empty} height={height} sources={sources} width={width} />
  );
}
