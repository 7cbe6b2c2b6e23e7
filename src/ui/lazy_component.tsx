import { type ComponentType, lazy, type ReactNode } from 'react';

/** Each asks for what the network has lost once more. */
const failedLoads = new Set<() => void>();

/** A component whose code comes when it is first shown. */
export function lazyComponent<Props extends object>(
  load: () => Promise<ComponentType<Props>>,
): (props: Props) => ReactNode {
  const createLazy = () =>
    lazy(async () => {
      try {
        return { default: await load() };
      } catch (error) {
        failedLoads.add(() => {
          LazyPart = createLazy() as ComponentType<Props>;
        });
        throw error;
      }
    });
  let LazyPart = createLazy() as ComponentType<Props>;
  return (props) => <LazyPart {...props} />;
}

/** Whether something was lost, which from now on is asked for again when it is shown. */
export function resetFailedLoads(): boolean {
  const hadFailures = failedLoads.size > 0;
  for (const reset of failedLoads) reset();
  failedLoads.clear();
  return hadFailures;
}
