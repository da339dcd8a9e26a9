import { esperar } from '@nuvem/cliente/tarefas'

const CAMINHO = '/trabalhador.js'
/** São centenas de arquivos: a tela que se abriu recebe primeiro os dados dela. */
const ANTES_DAS_OUTRAS_TELAS_MS = 10_000

/** Quem só abre para bater o ponto também leva as outras telas: o trabalhador as guarda depois de a página sair. */
const paginaEscondida = () =>
  new Promise<void>(escondida => {
    const ver = () => {
      if (document.visibilityState !== 'hidden') return
      document.removeEventListener('visibilitychange', ver)
      escondida()
    }
    document.addEventListener('visibilitychange', ver)
    ver()
  })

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
    await Promise.race([esperar(ANTES_DAS_OUTRAS_TELAS_MS), paginaEscondida()])
    active?.postMessage('guardar-demais')
  } catch {
    // Sem o trabalhador, a página só não abre sem rede.
  }
}
