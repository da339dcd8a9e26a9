import type { Funcionario } from '@/cadastro/tipos'
import { calendariosDosPostos } from '@/data/calendario/calendarioDoPosto'
import { type Dia, somarMeses } from '@/data/calendario/dias'
import type { Calendario } from '@/data/calendario/feriados'
import { lotacaoNoPeriodo, postoPorDia, postosDoDia } from '@/escalas/jornada/lotacaoNoPeriodo'
import type { Lotacao, Posto } from '@/escalas/tipos'

/** As férias marcam-se com até dois anos de avanço. */
const MESES_A_FRENTE = 24

/** Os feriados do posto em que cada pessoa está em cada dia: os da cidade também adiam o começo das férias e o pagamento delas. */
export function feriadosDeQuemSai(
  postos: readonly Posto[],
  parametros: Parameters<typeof calendariosDosPostos>[1],
  hoje: Dia,
) {
  const { vivido } = calendariosDosPostos(postos, parametros)
  const ate = somarMeses(hoje, MESES_A_FRENTE)
  /** Com as lotações da pessoa, também as encerradas. */
  return (pessoa: Pick<Funcionario, 'id' | 'desligamentoEm'>, lotacoes: readonly Lotacao[]): Calendario =>
    vivido(
      postoPorDia(lotacoes, pessoa, ate) ?? lotacaoNoPeriodo(lotacoes, pessoa, { de: hoje, ate })?.postoId,
      postosDoDia(lotacoes, pessoa),
    )
}
