/*
 * Finds the people whose current shift has an entry and no exit, and measures how long each has
 * been open. For each person with punches, turnoDeQuemBate reads the shift in progress and tetoDe
 * adds the ceiling that their lotação allows. Both figures are returned side by side; comparing
 * them is left to the caller.
 */
import type { Funcionario } from '@/cadastro/tipos'
import { paraMs } from '@/data/calendario/fuso'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { BatidasPorPessoa } from '@/escalas/batidas/batidasReunidas'
import type { MemoriaPorPessoa } from '@/escalas/batidas/memoriaPorPessoa'
import { cargaDaEscala } from '@/escalas/jornada/escala'
import { lotacaoAtivaPorPessoa } from '@/escalas/jornada/lotacao'
import { seNaoTemPosto } from '@/escalas/jornada/semPosto'
import type { Lotacao, Posto } from '@/escalas/tipos'
import { turnoDeQuemBate } from '../../bater/turnoDeQuemBate'
import type { Batida } from '../../tipos'

export interface TurnoEmAberto {
  funcionarioId: string
  nome: string
  postoNome: string
  inicio: string
  abertoMin: number
  tetoMin: number
  /** Falso: a lotação não diz uma jornada que se conheça, e vale a mais longa. */
  medidoPelaEscala: boolean
}

/** CLT, art. 59: até duas horas além da jornada. */
const EXTRA_NO_MAXIMO_MIN = 120
const JORNADA_MAIS_LONGA_MIN = 12 * 60

/**
 * A known jornada of 480 minutes gives a ceiling of 600. When cargaDaEscala falls back to its
 * default, which includes the case of no lotação if that yields one, 720 + 120 gives 840.
 */
function tetoDe(lotacao: Lotacao | undefined): Pick<TurnoEmAberto, 'tetoMin' | 'medidoPelaEscala'> {
  const { minutos, origem } = cargaDaEscala({ tipoJornada: lotacao?.tipoJornada })
  const medidoPelaEscala = origem !== 'padrao'
  return { medidoPelaEscala, tetoMin: (medidoPelaEscala ? minutos : JORNADA_MAIS_LONGA_MIN) + EXTRA_NO_MAXIMO_MIN }
}

interface Pedido {
  funcionarios: readonly Pick<Funcionario, 'id' | 'nome'>[]
  escalas: readonly Lotacao[]
  postos: readonly Posto[]
  batidas: BatidasPorPessoa
  agora: number
  /** De quem chama de novo a cada batida. */
  memoria?: MemoriaPorPessoa<TurnoEmAberto[]>
}

/** Quem entrou e ainda não saiu, como o relógio de ponto o vê; os mais antigos primeiro. */
export function turnosAbertos({ funcionarios, escalas, postos, batidas, agora, memoria }: Pedido): TurnoEmAberto[] {
  const lotacoes = lotacaoAtivaPorPessoa(escalas)
  const postoDe = mapaPorId(postos)
  // Returns a list of zero or one item so that flatMap drops whoever has nothing open.
  function turnoDe(id: string, nome: string, dela: readonly Batida[], lotacao?: Lotacao): TurnoEmAberto[] {
    const { feitos } = turnoDeQuemBate(dela, lotacao ? [lotacao] : [], agora)
    const inicio = feitos.get('Entrada')
    const entrou = paraMs(inicio)
    // An entry whose time cannot be read is treated like no entry, since no duration could be
    // measured from it.
    if (!inicio || entrou === null || feitos.has('Saída')) return []
    // The duration is rounded to whole minutes, so 90 seconds shows as 2, and an entry later than
    // agora shows as 0 rather than negative.
    const turno = {
      funcionarioId: id,
      nome,
      postoNome: postoDe.get(lotacao?.postoId ?? '')?.nome || seNaoTemPosto('sem posto'),
      inicio,
      abertoMin: Math.max(0, Math.round((agora - entrou) / 60_000)),
      ...tetoDe(lotacao),
    }
    return [turno]
  }
  return funcionarios
    .flatMap(({ id, nome }) => {
      const dela = batidas.get(id)
      if (!dela?.length) return []
      const lotacao = lotacoes.get(id)
      const contar = () => turnoDe(id, nome, dela, lotacao)
      // An empty list is not nullish, so a remembered "nothing open" is kept and contar does not
      // run again.
      return memoria?.(id, [agora, nome, dela, lotacao, postos], contar) ?? contar()
    })
    .sort((a, b) => b.abertoMin - a.abertoMin)
}
