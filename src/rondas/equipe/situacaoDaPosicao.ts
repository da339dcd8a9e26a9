import type { PosicaoAoVivo } from '@/comunicacao/posicao/posicaoAoVivo'
import { agruparPor } from '@/data/empresa/agruparPor'
import { minutosEntre } from '@/data/mapa/posicao'
import { compararTexto } from '@/data/texto/basico'
import type { Aparelho } from '@/shell/aparelho/aparelho'

export interface Bateria {
  /** De 0 a 100. */
  nivel: number
  carregando: boolean
}

export type Frescor = 'agora' | 'ha-pouco' | 'parada'

export const minutosSemSinal = ({ em }: Pick<PosicaoAoVivo, 'em'>, agora: number): number => minutosEntre(em, agora)

export function frescorDa(posicao: Pick<PosicaoAoVivo, 'em'>, agora: number): Frescor {
  const minutos = minutosSemSinal(posicao, agora)
  if (minutos <= 5) return 'agora'
  return minutos <= 15 ? 'ha-pouco' : 'parada'
}

const COMPUTADORES: readonly string[] = ['Windows', 'Mac', 'Linux']

/** A do telefone que cada pessoa usou por último; o computador dela não anda na rua. */
export function bateriasDaEquipe(aparelhos: readonly Aparelho[]): Map<string, Bateria> {
  const telefones = aparelhos.filter(
    ({ usuarioUid, bateria, plataforma }) =>
      usuarioUid && typeof bateria === 'number' && !COMPUTADORES.includes(plataforma),
  )
  const ultimos = [...agruparPor(telefones, ({ usuarioUid }) => usuarioUid)].map(
    ([uid, dela]) => [uid, dela.toSorted((a, b) => compararTexto(a.bateriaEm, b.bateriaEm)).at(-1)!] as const,
  )
  return new Map(ultimos.map(([uid, { bateria, carregando }]) => [uid, { nivel: bateria!, carregando: !!carregando }]))
}
