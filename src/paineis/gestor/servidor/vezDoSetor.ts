import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import { Vez } from '@nuvem/servidor/vez'
import type { Dia } from '@/data/calendario/dias'
import type { SetorDoGestor } from '../setores'
import { type ResultadoDaRodada, rodarSetor } from './rodada'

/** O que fica anotado da última rodada de cada setor. */
export interface NotasDaVez {
  ultimaEm: number
  ultima: ResultadoDaRodada
  /** O dia da última rodada com hora marcada. */
  agendadaEm: Dia
}

const caminhoDaVez = (ambiente: string, setor: string) => `orgs/${ambiente}/vezes_do_gestor/${setor}` as const

interface Rodar {
  agora?: Date
  /** A da hora marcada: uma por dia, também depois de o servidor cair. */
  agendadaEm?: Dia
  /** A última, se acabou há menos tempo do que isto, serve de resposta. */
  servePorMs?: number
}

/** Uma rodada de cada vez no mesmo setor; nula quando outra está em curso, ou a do dia já se fez. */
export async function rodarNaVez(
  meios: Meios,
  ambiente: string,
  setor: SetorDoGestor,
  { agora = new Date(), agendadaEm, servePorMs = 0 }: Rodar = {},
): Promise<ResultadoDaRodada | null> {
  let deHaPouco: ResultadoDaRodada | null = null
  // Ao tomar a vez, e não antes: a de quem pediu ao mesmo tempo pode acabar nesse instante.
  const vez = await Vez.tomar<NotasDaVez>(
    meios.banco,
    caminhoDaVez(ambiente, setor),
    ({ ultima, ultimaEm = 0, ...notas }) => {
      deHaPouco = ultima && Date.now() - ultimaEm < servePorMs ? ultima : null
      return deHaPouco || (agendadaEm && notas.agendadaEm === agendadaEm) ? null : {}
    },
  )
  if (!vez) return deHaPouco
  let notas: Partial<NotasDaVez> = {}
  try {
    const ultima = await rodarSetor(meios, ambiente, setor, agora)
    notas = { ultima, ultimaEm: Date.now(), ...(agendadaEm && { agendadaEm }) }
    return ultima
  } finally {
    await vez.soltar(notas)
  }
}
