import type { OpcoesDaCompra } from '@/beneficios/compraDeBeneficio'
import type { DescontoDosAcertos } from '@/beneficios/contaCorrente/acertosDosPedidos'
import type { Dia, Mes } from '@/data/calendario/dias'
import type { RiscoComNome } from '../adicionais/riscoDoPosto'
import type { EfeitoNoSalario } from '../contrato/escalaZeradaSalario'
import type { LancamentoDaConta } from '../lancamentos/tipos'
import type { EncargosDaEmpresa } from '../parametros/encargos'
import type { OutroPagamentoNoMes } from '../tabelas/irrf'
import type { JaComplementado, ReciboDeFeriasDoMes } from './tipos'
import type { TrabalhoDoMes } from './variaveis'

/** O mês da pessoa. Só com os obrigatórios, a conta é a de um mês em que nada aconteceu. */
export interface OpcoesDoCalculo {
  competencia: Mes
  encargos: EncargosDaEmpresa
  postoRisco: RiscoComNome | null
  /** De quem mudou de posto no mês: o risco de cada um, e os avos que a pessoa passou nele. */
  riscosDoMes?: readonly { risco: RiscoComNome | null; avos: readonly number[] }[]
  faltas?: number
  /** As datas dessas faltas, quando se sabem: o motivo de cada uma diz que vales ela tira. */
  diasDeFalta?: readonly Dia[]
  trabalho?: TrabalhoDoMes
  afastamento?: EfeitoNoSalario
  feriasDaCompetencia?: readonly ReciboDeFeriasDoMes[]
  lancamentos?: readonly LancamentoDaConta[]
  /** De onde saem os dias dos vales; sem isto, estimam-se pelo perfil. */
  lugar?: Omit<OpcoesDaCompra, 'competencia'>
  /** O desconto dos vales de meses anteriores que os pedidos deste mês creditaram. */
  descontoDosAcertos?: DescontoDosAcertos
  /** O que o adiantamento fechado pagou à pessoa. Sem fechamento, vale o percentual da ficha. */
  quinzenalPago?: { centavos: number; pct: number }
  /** Outros adiantamentos já pagos no mês. */
  adiantamentosCentavos?: number
  adiadoDoMesAnteriorCentavos?: number
  /** O que mais se paga à pessoa no mês em que esta folha se paga. */
  outrosPagamentos?: readonly OutroPagamentoNoMes[]
  jaComplementado?: JaComplementado
  pagaComAAnterior?: boolean
}
