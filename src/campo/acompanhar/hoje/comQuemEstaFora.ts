import { type FichaComSituacao, quemJaSaiu } from '@/cadastro/situacaoDaPessoa'
import type { Dia } from '@/data/calendario/dias'
import { chaveDoDia } from '@/escalas/agenda/celulas'
import { rotulosDeAusencia } from '@/escalas/agenda/rotulosDeAusencia'
import type { FeriasConferidas } from '@/escalas/conferir/ausencias'
import type { Ausencia } from '@/escalas/jornada/ausenciasPorDia'
import { periodoNaData } from '@/escalas/jornada/escalaZerada'
import { lotacaoEmVigor } from '@/escalas/jornada/lotacao'
import type { Lotacao } from '@/escalas/tipos'
import type { RotaDoDia } from '../../visitar/rotasDoDia'

interface QuemEstaFora {
  ocorrencias: readonly Ausencia[]
  ferias: readonly FeriasConferidas[]
  /** De todas as empresas: o supervisor pode ser de outra do grupo. */
  funcionarios: readonly (FichaComSituacao & { id: string })[]
  lotacoes: readonly Lotacao[]
}

/** Diz as rotas que hoje ninguém faz: quem as tem está ausente ou afastado, ou já saiu da empresa. */
export function comQuemEstaFora(
  doDia: readonly RotaDoDia[],
  { ocorrencias, ferias, funcionarios, lotacoes }: QuemEstaFora,
  dia: Dia,
): RotaDoDia[] {
  const ausencias = rotulosDeAusencia(ocorrencias, ferias)
  const jaSaiu = quemJaSaiu(funcionarios)
  const semEscala = new Set(
    lotacoes.flatMap(lotacao =>
      lotacaoEmVigor(lotacao) && periodoNaData(lotacao.escalaZerada, dia) ? lotacao.funcionarioId : [],
    ),
  )
  const estaFora = (id: string) => ausencias.has(chaveDoDia(id, dia)) || semEscala.has(id) || jaSaiu(id, dia)
  return doDia.map(da => (!da.execucao && estaFora(da.rota.supervisorId) ? { ...da, semQuemAFaca: true } : da))
}
