/*
 * Shows a placeholder made of an icon, a translated title and a "coming soon" text.
 */
import { observer } from 'mobx-react-lite';
import { type TranslationKey, tr } from '../../i18n/translations';
import { Icon } from '../../ui/icon';
import styles from './coming_page.module.css';

export function StorePage() {
  // ComingPage is a const declared further down; that works because it is read only on rendering,
  // after the module has loaded.
  return <ComingPage icon="/assets/images/kq_ui_store.svg" title="store" />;
}

interface ComingPageProps {
  readonly title: TranslationKey;
  readonly icon: string;
}

/** Says that what belongs here is yet to come. */
const ComingPage = observer(({ title, icon }: ComingPageProps) => (
  <section className={styles.page}>
    <span className={styles.tile}>
      <Icon size={34} src={icon} />
    </span>
    <h1>{tr(title)}</h1>
    <p>{tr('account_coming_soon')}</p>
  </section>
));
