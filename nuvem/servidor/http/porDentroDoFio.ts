import type { WebSocket } from 'ws'

type Descomprimir = (pedaco: Buffer, acaba: boolean, pronto: (erro: Error | null, dados?: Buffer) => void) => void

/** O que o pacote não deixa dizer de cada ligação: os ajustes dele valem para todas. */
interface PorDentro {
  _receiver: { _maxPayload: number }
  _extensions: Record<string, { _maxPayload: number; decompress: Descomprimir }>
}
const porDentro = (fio: WebSocket) => fio as unknown as PorDentro

/**
 * Até quanto guarda esta ligação de uma mensagem por acabar: um estranho teria o espaço de quem entrou, e comprimida, uma
 * mensagem de poucos bytes enchia-o.
 */
export function limitar(fio: WebSocket, bytes: number): void {
  const { _receiver, _extensions } = porDentro(fio)
  for (const leitor of [_receiver, ...Object.values(_extensions)]) leitor._maxPayload = bytes
}

/** Poucos bytes já lidos podem trazer dezenas de mensagens comprimidas, e deixar de ler o fio não as segura. */
export function aoDescomprimir(fio: WebSocket, quando: (descomprimir: () => void) => void): void {
  for (const extensao of Object.values(porDentro(fio)._extensions)) {
    const descomprimir = extensao.decompress.bind(extensao)
    extensao.decompress = (...pedaco) => quando(() => descomprimir(...pedaco))
  }
}
