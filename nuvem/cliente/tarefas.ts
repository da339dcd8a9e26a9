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

/** Mais do que uma tela grande leva a fazer as suas contas. */
const VAGA_NO_MAXIMO_EM_MS = 5_000

/** Para o que ninguém espera: deixa passar à frente o que a tela ainda tem por fazer, mas não para sempre. */
export function horaVaga(): Promise<void> {
  if (typeof requestIdleCallback !== 'function' || document.visibilityState === 'hidden') return proximaTarefa()
  return new Promise(pronto => requestIdleCallback(() => pronto(), { timeout: VAGA_NO_MAXIMO_EM_MS }))
}

export const esperar = (ms: number): Promise<void> => new Promise(pronto => setTimeout(pronto, ms))
