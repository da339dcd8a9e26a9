import { esperar } from '@nuvem/cliente/tarefas'
import { COPIA_DOS_MODELOS } from '@/data/aparelho/copias'

/** O que uma página pede ao trabalhador dela. */
export interface TelasDeUmaConta {
  conta: string
  telas: readonly string[]
}

const CAMINHO = '/trabalhador.js'
/** São muitos arquivos: a tela que se abriu recebe primeiro os dados dela. */
const DEPOIS_DOS_DADOS_MS = 10_000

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

/** Põe o trabalhador da página neste aparelho. Quem passa uma vez, por um link, só traz o que veio ler. */
async function comTrabalhador(pedir: (trabalhadores: ServiceWorkerContainer) => Promise<void>): Promise<void> {
  if (!import.meta.env.PROD || !('serviceWorker' in navigator)) return
  await paginaAberta()
  try {
    await navigator.serviceWorker.register(CAMINHO, { updateViaCache: 'none' })
    await navigator.serviceWorker.ready
    await pedir(navigator.serviceWorker)
  } catch {
    // Sem o trabalhador, a página só não abre sem rede.
  }
}

const pedirSemPressa = (
  pedido: TelasDeUmaConta | typeof COPIA_DOS_MODELOS,
  esperaMs = DEPOIS_DOS_DADOS_MS,
): Promise<void> =>
  comTrabalhador(async trabalhadores => {
    await Promise.race([esperar(esperaMs), paginaEscondida()])
    const { active } = await trabalhadores.ready
    active?.postMessage(pedido)
  })

export const guardarTelas = (pedido: TelasDeUmaConta, esperaMs?: number): Promise<void> =>
  pedirSemPressa(pedido, esperaMs)

/** Só os deixa no aparelho: quem os liga é a tela que abre a câmera, também sem rede. */
export const guardarModelosDoRosto = (): Promise<void> => pedirSemPressa(COPIA_DOS_MODELOS)

/** Para um link que se usa durante dias: a página volta a abrir sem rede com o que já trouxe, e não pede mais nada. */
export const guardarEstaPagina = (): Promise<void> =>
  comTrabalhador(async trabalhadores => {
    if (!trabalhadores.controller)
      await new Promise(pronto => trabalhadores.addEventListener('controllerchange', pronto, { once: true }))
    const pedacos = performance.getEntriesByType('resource').filter(({ name }) => name.includes('/assets/'))
    await Promise.all(pedacos.map(({ name }) => fetch(name)))
  })
