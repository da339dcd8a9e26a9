let canal: MessageChannel | undefined
const esperando: (() => void)[] = []

/**
 * Devolve a vez ao navegador e continua logo em seguida: quem digita ou rola a tela não espera. Uma mensagem para si
 * mesmo, porque os temporizadores dormem um segundo inteiro em abas escondidas.
 */
export function proximaTarefa(): Promise<void> {
  if (typeof setImmediate === 'function') return new Promise(pronto => setImmediate(pronto))
  if (!canal) {
    canal = new MessageChannel()
    canal.port1.onmessage = () => esperando.shift()?.()
  }
  return new Promise(pronto => {
    esperando.push(pronto)
    canal!.port2.postMessage(null)
  })
}

const VAGA_NO_MAXIMO_EM_MS = 5_000
/** Mais do que uma tela grande leva a fazer as suas contas. */
const TRABALHO_MAIS_LONGO_MS = 60_000
let trabalhos = 0

/**
 * Uma conta longa por que alguém espera. Corre em fatias, e entre duas o navegador acha horas vagas que não o são: o que só
 * se faz nelas fica para o fim.
 */
export async function comAlguemAEspera<R>(trabalho: () => Promise<R>): Promise<R> {
  trabalhos++
  try {
    return await trabalho()
  } finally {
    trabalhos--
  }
}

/** Para o que ninguém espera: deixa passar à frente o que a tela ainda tem por fazer, mas não para sempre. */
export async function horaVaga(): Promise<void> {
  const ate = performance.now() + TRABALHO_MAIS_LONGO_MS
  do {
    if (typeof requestIdleCallback !== 'function' || document.visibilityState === 'hidden') return proximaTarefa()
    await new Promise<void>(pronto => requestIdleCallback(() => pronto(), { timeout: VAGA_NO_MAXIMO_EM_MS }))
  } while (trabalhos && performance.now() < ate)
}

export const esperar = (ms: number): Promise<void> => new Promise(pronto => setTimeout(pronto, ms))
