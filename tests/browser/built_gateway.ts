/** Imports a built module of the gateway: the tests use the same files as `npm start`. */
const importBuilt = (name: string) =>
  import(new URL(`../../gateway/dist/${name}.js`, import.meta.url).href);

export const { startGateway }: typeof import('../../gateway/server') = await importBuilt('server');
export const { Targets }: typeof import('../../gateway/targets') = await importBuilt('targets');
export const { startService }: typeof import('../../service/service') =
  await importBuilt('service');
