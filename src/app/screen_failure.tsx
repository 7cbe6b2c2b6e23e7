import { Component, type ReactNode } from 'react';
import { tr } from '../i18n/translations';
import { platform } from '../platform/platform';
import { MainButton } from '../ui/main_button';
import styles from './screen_failure.module.css';

/**
 * Stands in for a screen that failed, most often because the network broke off while it was
 * loading. Starting the page again brings back everything that is kept on the device.
 */
export class ScreenFailure extends Component<{ children: ReactNode }, { failed: boolean }> {
  override state = { failed: false };

  static getDerivedStateFromError(): { failed: boolean } {
    return { failed: true };
  }

  override render(): ReactNode {
    if (!this.state.failed) return this.props.children;
    return (
      <main className={styles.page}>
        <p>{tr('screen_failed')}</p>
        <MainButton onClick={() => platform.phone.restartApp()}>{tr('retry_now')}</MainButton>
      </main>
    );
  }
}
