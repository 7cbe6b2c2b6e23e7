/** Lets Node.js load modules that import images and styles, which normally requires the app's bundler. */
export async function load(url, context, nextLoad) {
  if (!/\.(svg|css)$/.test(url)) return nextLoad(url, context);
  return { format: 'module', source: 'export default {};', shortCircuit: true };
}
