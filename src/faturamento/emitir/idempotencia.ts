import { ehMapa } from '@nuvem/comum/valores'
import { hexadecimalAoAcaso } from '@/data/texto/aoAcaso'
import { soDigitos } from '@/data/texto/basico'

export const novaChaveDeIdempotencia = (): string => hexadecimalAoAcaso(16)

function digitosDoInstante(instante: unknown): string {
  if (typeof instante === 'string') return soDigitos(instante)
  const { seconds, nanoseconds } = (ehMapa(instante) ? instante : {}) as Record<string, unknown>
  return typeof seconds === 'number'
    ? seconds +
        String(Number(nanoseconds) || 0)
          .padStart(9, '0')
          .slice(0, 3)
    : ''
}

/** Aprovar duas vezes o mesmo pedido dá a mesma chave; um pedido novo sobre o mesmo alvo, outra. */
export function chaveDeIdempotenciaDoPedido({ id, criadoEm }: { id: string; criadoEm?: unknown }): string {
  const digitos = digitosDoInstante(criadoEm).slice(-13)
  const chave = `ap${digitos && `${digitos}_`}${id.replace(/[^\w-]/g, '').slice(-40)}`
  return chave.length < 8 ? novaChaveDeIdempotencia() : chave
}
