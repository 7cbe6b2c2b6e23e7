/** Lets Node.js load modules that import pictures and styles, which the app's bundler handles. */
export async function load(url, context, nextLoad) {
  if (!/\.(svg|css)$/.test(url)) return nextLoad(url, context);
  return { format: 'module', source: 'export default {};', shortCircuit: true };
}
