import type { Empresa } from '@/cadastro/tipos'
import type { Dia, Mes } from '@/data/calendario/dias'
import type { PeriodoDeApuracao } from '@/data/calendario/periodoDeApuracao'
import type { FaltaEmAberto } from '@/ponto/frequencia/faltas'
import type { MesCalculado } from '../calculo/calcularMes'
import type { ContextoDaFolha } from '../calculo/contexto'
import type { CabecalhoDaFolha, FolhaFechada } from '../folhaFechada'
import type { CheckupDoMes } from './checkupDoMes'

/** O mês na tela, como todo painel o recebe. `pessoas` é a conta de agora, mesmo num mês fechado. */
export interface Previa extends MesCalculado {
  competencia: Mes
  /** Vazia: todas. */
  empresaId: string
  hoje: Dia
  contexto: ContextoDaFolha
  empresas: readonly Empresa[]
  fechadas: readonly CabecalhoDaFolha[]
  /** O fechamento que vale para a empresa escolhida. */
  fechada: FolhaFechada | null
  periodo: PeriodoDeApuracao
  checkup: CheckupDoMes
  /** As que já esperam justificativa há dias. */
  faltasEmAberto: FaltaEmAberto[]
  /** Algo mudou e a conta está sendo refeita: os números ainda são os de antes. */
  carregando: boolean
  erro: string | null
}

/** O mês como saiu da conta, sem o que depende do momento. */
export type MesConferido = Omit<Previa, 'carregando' | 'erro'>

/** O mês com a conta só das primeiras pessoas: o que depende de todas ainda não se diz. */
export type PreviaEmConta = Omit<Previa, 'checkup'> & { checkup: null }
