import { esperar } from '@nuvem/cliente/tarefas'
import { haTrabalhoEmAndamento, vigiarDigitacao } from '@/data/trabalho/trabalhoEmAndamento'

const PRIMEIRA_CONFERENCIA_MS = 60_000
const INTERVALO_MS = 90_000
const ESPERA_DO_TRABALHADOR_MS = 4_000
/** Se a recarga não trouxe a versão nova, a próxima tentativa com ela espera. */
const REPETIR_A_MESMA_MS = 15 * 60_000
const CHAVE_DA_RECARGA = 'tarvo:versao:recarga'

/** Páginas de quem está de passagem: assinando, conferindo ou lendo uma vez só. */
const PAGINAS_DE_FORA = /^\/(?:assinatura|pa|c|v|cracha|confirmar-email|politica-privacidade)(?:\/|$)/

const NO_SCRIPT = /<script[^>]*\ssrc="\/assets\/(index-[\w-]+\.js)"/
const EM_QUALQUER_LUGAR = /assets\/(index-[\w-]+\.js)/

export const versaoNoTexto = (html: string): string | null =>
  (NO_SCRIPT.exec(html) ?? EM_QUALQUER_LUGAR.exec(html))?.[1] ?? null

/** O conteúdo que esta página está rodando. */
export function versaoDaPagina(): string | null {
  const script = document.querySelector<HTMLScriptElement>('script[src*="/assets/index-"]')
  return script && versaoNoTexto(script.src)
}

/** A que o servidor dá a quem abre agora. */
export async function versaoPublicada(): Promise<string | null> {
  const resposta = await fetch(`/index.html?v=${Date.now()}`, { cache: 'no-store' })
  return resposta.ok ? versaoNoTexto(await resposta.text()) : null
}

function recarregouHaPouco(versao: string): boolean {
  try {
    const [qual, quando] = (sessionStorage.getItem(CHAVE_DA_RECARGA) ?? '').split(' ')
    return qual === versao && Date.now() - Number(quando) < REPETIR_A_MESMA_MS
  } catch {
    return false
  }
}

function anotarRecarga(versao: string): void {
  try {
    sessionStorage.setItem(CHAVE_DA_RECARGA, `${versao} ${Date.now()}`)
  } catch {
    // Sem onde anotar, o primeiro minuto sem conferência ainda separa uma recarga da outra.
  }
}

/** Acaba quando o trabalhador novo toma conta da página: recarregada antes, ela voltaria na versão velha. */
const tomarConta = (novo: ServiceWorker) =>
  new Promise<void>((pronto, falhou) => {
    const ver = () => {
      if (novo.state === 'activated') pronto()
      if (novo.state === 'redundant') falhou(new Error('A versão nova não chegou inteira.'))
    }
    novo.addEventListener('statechange', ver)
    ver()
  })

async function atualizarTrabalhador(): Promise<void> {
  // O navegador que recusa cookies também recusa responder a isto.
  const registro = await navigator.serviceWorker?.getRegistration().catch(() => undefined)
  if (!registro) return
  await registro.update().catch(() => {})
  await esperar(ESPERA_DO_TRABALHADOR_MS)
  const aChegar = registro.installing ?? registro.waiting
  if (aChegar) await tomarConta(aChegar)
}

/** Recarrega a página quando sai uma versão nova, nunca por cima do que alguém está fazendo. */
export function vigiarNovaVersao(): void {
  const atual = versaoDaPagina()
  if (!atual) return
  vigiarDigitacao()
  // O relógio do aparelho acerta-se com a página aberta: para trás, este minuto durava o que ele tivesse de avanço.
  const inicio = performance.now()
  let recarregando = false

  const emPausa = () =>
    performance.now() - inicio < PRIMEIRA_CONFERENCIA_MS ||
    navigator.onLine === false ||
    PAGINAS_DE_FORA.test(location.pathname) ||
    haTrabalhoEmAndamento()

  async function conferir() {
    if (recarregando || emPausa()) return
    try {
      const nova = await versaoPublicada()
      if (!nova || nova === atual || recarregando || recarregouHaPouco(nova)) return
      recarregando = true
      await atualizarTrabalhador()
      // A pessoa pode ter começado a escrever durante a espera.
      recarregando = !emPausa()
      if (!recarregando) return
      anotarRecarga(nova)
      location.reload()
    } catch {
      recarregando = false
    }
  }

  setInterval(conferir, INTERVALO_MS)
  window.addEventListener('popstate', conferir)
  window.addEventListener('online', conferir)
  document.addEventListener('visibilitychange', () => {
    if (document.visibilityState === 'visible') void conferir()
  })
}
