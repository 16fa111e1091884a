// The boards aren't built yet; whoever is sent to one must be able to leave it.
document.querySelector('#sign-out')?.addEventListener('click', async () => {
  await fetch('/auth/logout', { method: 'POST' });
  location.assign('/login');
});
