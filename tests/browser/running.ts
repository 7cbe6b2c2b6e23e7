/** What `npm start` runs: the tests start the same files, and look into them. */
const running = (name: string) =>
  import(new URL(`../../gateway/dist/${name}.js`, import.meta.url).href);

export const { startGateway }: typeof import('../../gateway/server') = await running('server');
export const { Targets }: typeof import('../../gateway/targets') = await running('targets');
export const { startService }: typeof import('../../service/service') = await running('service');
