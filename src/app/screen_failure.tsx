import { Component, type ReactNode } from 'react';
import { tr } from '../i18n/translations';
import { GonePart } from '../platform/patiently';
import { platform } from '../platform/platform';
import { BackButton } from '../ui/back_button';
import { forgetLost } from '../ui/later';
import { Loading } from '../ui/loading';
import { MainButton } from '../ui/main_button';
import styles from './screen_failure.module.css';

interface ScreenFailureProps {
  readonly children: ReactNode;
  /** Another screen lies below. */
  readonly canLeave: boolean;
}

/**
 * Stands in for a screen that failed, most often because the network broke off while it was loading.
 * What helps in all other cases is to start the page again, which brings back everything that is kept
 * on the device.
 */
export class ScreenFailure extends Component<ScreenFailureProps, { failed: boolean }> {
  override state = { failed: false };
  private canComeYet = false;

  static getDerivedStateFromError(): { failed: boolean } {
    return { failed: true };
  }

  override componentDidCatch(error: Error): void {
    this.canComeYet = forgetLost() && !(error instanceof GonePart);
  }

  private readonly retry = (): void => {
    if (this.canComeYet) this.setState({ failed: false });
    else platform.phone.restartApp();
  };

  override render(): ReactNode {
    if (!this.state.failed) return this.props.children;
    return (
      <main className={styles.page}>
        {this.props.canLeave && <WayOut />}
        <p>{tr('screen_failed')}</p>
        <MainButton onClick={this.retry}>{tr('retry_now')}</MainButton>
      </main>
    );
  }
}

/** While a screen is on its way: not every phone has a back key. */
export const ScreenLoading = ({ canLeave }: Pick<ScreenFailureProps, 'canLeave'>) => (
  <>
    <Loading />
    {canLeave && <WayOut />}
  </>
);

const WayOut = () => (
  <div className={styles.out}>
    <BackButton />
  </div>
);
