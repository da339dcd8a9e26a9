import type { PosicaoAoVivo } from '@/comunicacao/posicao/posicaoAoVivo'
import { agruparPor } from '@/data/empresa/agruparPor'
import { minutosEntre } from '@/data/mapa/posicao'
import { compararTexto } from '@/data/texto/basico'
import { mesmoTipo } from '@/escalas/batidas/tiposDeBatida'
import type { Batida } from '@/ponto/tipos'
import type { Aparelho } from '@/shell/aparelho/aparelho'

export interface Bateria {
  /** De 0 a 100. */
  nivel: number
  carregando: boolean
}

/** Com a saída batida, o telefone ainda manda a posição que estava a ler. */
const MINUTOS_ATE_SE_CALAR = 5

/** Sem quem foi para casa: o telefone cala-se quando a pessoa bate a saída, e isso não é falta de sinal. */
export function semQuemSaiu(posicoes: readonly PosicaoAoVivo[], batidas: readonly Batida[]): PosicaoAoVivo[] {
  const porPessoa = agruparPor(
    batidas.filter(({ desconsiderada }) => !desconsiderada),
    ({ funcionarioId }) => funcionarioId,
  )
  return posicoes.filter(({ funcionarioId, em }) => {
    const ultima = porPessoa
      .get(funcionarioId ?? '')
      ?.toSorted((a, b) => (a.data < b.data ? -1 : 1))
      .at(-1)
    return !ultima || !mesmoTipo(ultima.tipo, 'Saída') || minutosEntre(ultima.data, em) > MINUTOS_ATE_SE_CALAR
  })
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
