import type { Casa } from '@nuvem/servidor/funcoes/funcao'
import { Vez } from '@nuvem/servidor/vez'
import type { Dia } from '@/data/calendario/dias'
import type { SetorDoGestor } from '../setores'
import { type ResultadoDaRodada, rodarSetor } from './rodada'

/** O que fica anotado da última rodada de cada setor. */
interface Notas {
  ultimaEm: number
  ultima: ResultadoDaRodada
  /** O dia da última rodada com hora marcada. */
  agendadaEm: Dia
}

const caminhoDaVez = (ambiente: string, setor: string) => `orgs/${ambiente}/vezes_do_gestor/${setor}`

export const lerNotas = ({ banco }: Pick<Casa, 'banco'>, ambiente: string, setor: string) =>
  banco.ler<Partial<Notas>>(caminhoDaVez(ambiente, setor))

/**
 * Uma rodada de cada vez no mesmo setor; nula quando outra está em curso. `agendadaEm`: a da hora marcada, que se faz uma
 * vez por dia, também depois de o servidor cair.
 */
export async function rodarNaVez(
  casa: Casa,
  ambiente: string,
  setor: SetorDoGestor,
  { agora = new Date(), agendadaEm }: { agora?: Date; agendadaEm?: Dia } = {},
): Promise<ResultadoDaRodada | null> {
  const vez = await Vez.tomar<Notas>(casa.banco, caminhoDaVez(ambiente, setor), notas =>
    agendadaEm && notas.agendadaEm === agendadaEm ? null : {},
  )
  if (!vez) return null
  let notas: Partial<Notas> = {}
  try {
    const ultima = await rodarSetor(casa, ambiente, setor, agora)
    notas = { ultima, ultimaEm: Date.now(), ...(agendadaEm && { agendadaEm }) }
    return ultima
  } finally {
    await vez.soltar(notas)
  }
}
