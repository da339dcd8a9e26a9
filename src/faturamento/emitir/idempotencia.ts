import { paraMs } from '@/data/calendario/fuso'
import { hexadecimalAoAcaso } from '@/data/texto/aoAcaso'
import { soDigitos } from '@/data/texto/basico'

export const novaChaveDeIdempotencia = (): string => hexadecimalAoAcaso(16)

const digitosDoInstante = (instante: unknown): string =>
  typeof instante === 'string' ? soDigitos(instante) : String(paraMs(instante) ?? '')

/** Aprovar duas vezes o mesmo pedido dá a mesma chave; um pedido novo sobre o mesmo alvo, outra. */
export function chaveDeIdempotenciaDoPedido({ id, criadoEm }: { id: string; criadoEm?: unknown }): string {
  const digitos = digitosDoInstante(criadoEm).slice(-13)
  const chave = `ap${digitos && `${digitos}_`}${id.replace(/[^\w-]/g, '').slice(-40)}`
  return chave.length < 8 ? novaChaveDeIdempotencia() : chave
}
