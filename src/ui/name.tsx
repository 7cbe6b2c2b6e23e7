import type { ComponentProps } from 'react';
import { dirAndLang } from '../i18n/direction';

interface NameProps extends ComponentProps<'bdi'> {
  readonly children: string;
}

/**
 * Displays a name within other text. The name has its own text direction, and screen readers read
 * it in its own language.
 */
export const Name = (props: NameProps) => <bdi lang={dirAndLang(props.children).lang} {...props} />;
