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

export const esperar = (ms: number): Promise<void> => new Promise(pronto => setTimeout(pronto, ms))
