import type { Empresa, Funcionario } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import type { TurnoDeBatidas } from '@/escalas/batidas/turnosDeBatidas'
import type { JornadaDaFrequencia } from '@/escalas/jornada/jornadaParaFrequencia'
import type { LotacaoVivida } from '@/escalas/jornada/lotacaoNoPeriodo'
import type { ApuracaoDoMes } from '../../frequencia/apurarMes'
import type { Batida } from '../../tipos'

export interface ParametrosDoEspelho {
  funcionario: Funcionario
  escala: LotacaoVivida | null
  /** Com que se apurou o mês: as horas que a lotação não diz são as do posto ou do contrato. */
  jornada: JornadaDaFrequencia
  postoNome: string
  ano: number
  /** De 1 a 12. */
  mes: number
  /** As batidas do mês, nos turnos e nos dias da escala em que foram apuradas. */
  marks: readonly TurnoDeBatidas[]
  /** As que o DP tirou das contas, no dia da escala delas. */
  desconsideradas?: ReadonlyMap<Dia, readonly Batida[]>
  empresa?: Pick<Empresa, 'nome' | 'cnpj'>
  freq: ApuracaoDoMes
  paraAssinaturaEletronica?: boolean
  emitidoEm?: Date
  assinaturaDaEmpresa?: { nome: string; cargo: string } | null
}
