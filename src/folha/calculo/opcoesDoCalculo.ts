import type { OpcoesDaCompra } from '@/beneficios/compraDeBeneficio'
import type { DescontoDosAcertos } from '@/beneficios/contaCorrente/acertosDosPedidos'
import type { EncargosDaEmpresa } from '@/cadastro/empresas/encargos'
import type { Dia, Mes } from '@/data/calendario/dias'
import type { RiscoComNome } from '@/escalas/postos/riscoDoPosto'
import type { FichaComRisco } from '../adicionais/adicionaisDeRisco'
import type { LancamentoDaConta } from '../lancamentos/tipos'
import type { EfeitoNoSalario } from '../salario/escalaZeradaSalario'
import type { OutroPagamentoNoMes } from '../tabelas/irrf'
import type { JaComplementado, ReciboDeFeriasDoMes } from './tipos'
import type { TrabalhoDoMes } from './variaveis'

/** O que a própria ficha diz dos adicionais, que vale mais do que o posto diz. */
export type AdicionaisNaFicha = Pick<FichaComRisco, 'insalubridadePct' | 'adicionalPericulosidade' | 'opcaoAdicional'>

/** Os trigésimos do mês em que o posto e a ficha foram os mesmos. */
export interface TrechoDoRisco {
  risco: RiscoComNome | null
  naFicha: AdicionaisNaFicha
  avos: readonly number[]
}

/** O mês da pessoa. Só com os obrigatórios, a conta é a de um mês em que nada aconteceu. */
export interface OpcoesDoCalculo {
  competencia: Mes
  encargos: EncargosDaEmpresa
  postoRisco: RiscoComNome | null
  /** De quem mudou de posto, ou de adicional na ficha, no meio do mês. */
  riscosDoMes?: readonly TrechoDoRisco[]
  faltas?: number
  /** As datas dessas faltas, quando se sabem: o motivo de cada uma diz que vales ela tira. */
  diasDeFalta?: readonly Dia[]
  /** O que o ponto diz dos dias sem trabalho que não se descontam. */
  diasSemTrabalho?: readonly { data: Dia; status: string }[]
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
  /** A parte dele que é da pensão alimentícia. */
  pensaoAtrasadaCentavos?: number
  /** O que mais se paga à pessoa no mês em que esta folha se paga. */
  outrosPagamentos?: readonly OutroPagamentoNoMes[]
  jaComplementado?: JaComplementado
  pagaComAAnterior?: boolean
}
