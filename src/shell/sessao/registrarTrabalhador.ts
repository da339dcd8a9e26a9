const CAMINHO = '/trabalhador.js'

const paginaAberta = () =>
  new Promise<void>(pronto => {
    if (document.readyState === 'complete') pronto()
    else window.addEventListener('load', () => pronto(), { once: true })
  })

/** Depois que a página abriu, para não disputar a rede com ela. */
export async function registrarTrabalhador(): Promise<void> {
  if (!import.meta.env.PROD || !('serviceWorker' in navigator)) return
  await paginaAberta()
  try {
    await navigator.serviceWorker.register(CAMINHO, { updateViaCache: 'none' })
    const { active } = await navigator.serviceWorker.ready
    active?.postMessage('guardar-demais')
  } catch {
    // Sem o trabalhador, a página só não abre sem rede.
  }
}
