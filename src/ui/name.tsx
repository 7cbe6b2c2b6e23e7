import type { ComponentProps } from 'react';
import { dirAndLang } from '../i18n/direction';

interface NameProps extends ComponentProps<'bdi'> {
  readonly children: string;
}

/** What somebody or something is called: among other words it runs its own way, and is read out in its own language. */
export const Name = (props: NameProps) => <bdi lang={dirAndLang(props.children).lang} {...props} />;
