/** Takes away what the page shows until there is a screen: it fades, unless it is to go `immediately`. */
export function hideInitialLoader(immediately = false): void {
  const [loader, root, logo] = ['initial-loader', 'root', 'pp'].map((id) => document.getElementById(id));
  if (!loader || !root || !logo) return;
  const remove = () => {
    loader.remove();
    logo.remove();
  };
  if (immediately) remove();
  else loader.addEventListener('transitionend', remove, { once: true });
  logo.classList.add('hidden');
  root.classList.add('loaded');
  loader.classList.remove('loader-poster--active');
}
