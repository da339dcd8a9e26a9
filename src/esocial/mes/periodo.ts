import type { PendenciaDoEvento } from '@/cadastro/esocial/pendencia'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import type { RubricaDaEmpresa } from '@/convencoes/rubricas/rubricaDaEmpresa'
import type { Dia, Mes } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import type { DecimoFechado } from '@/folha/decimo/decimoFechado'
import type { CabecalhoDaComplementar } from '@/folha/diferencas/tipos'
import type { FolhaFechada } from '@/folha/folhaFechada'
import type { VerbaDaFolha } from '@/folha/verbas'
import type { EventoEsocial } from '../tipos'

/** O período de apuração é um mês, ou o ano do 13º. */
export const ehAnual = (perApur: string): boolean => perApur.length === 4

export const mesDoPeriodo = (perApur: string): Mes => (ehAnual(perApur) ? `${perApur}-12` : perApur)

export const nomeDoPeriodo = (perApur: string): string => (ehAnual(perApur) ? `13º de ${perApur}` : mesBr(perApur))

export interface ItemDaFolha {
  verba: VerbaDaFolha
  /** O da rubrica com que um lançamento foi feito; sem ele, vale a da verba. */
  codRubr?: string
  vrRubrCentavos: number
  /** A gratificação de todo mês, que a licença-maternidade também paga. */
  contaComoSalario?: true
}

/** Um recibo: o que se deve a uma pessoa num período (S-1200) e se paga num dia (S-1210). */
export interface Demonstrativo {
  funcionarioId: string
  nome: string
  perApur: string
  ideDmDev: string
  /** Nulo enquanto ninguém o informou, e nos dias de férias pagos noutro mês. */
  dtPgto: Dia | null
  fechadaEm: string
  itens: ItemDaFolha[]
  /** Não se paga: só se informa, para que o governo cobre o FGTS. */
  baseFgtsDoAcidente?: number
  /** Já está nos itens, dentro do salário e do que conta como ele. */
  salarioMaternidade?: number
  liquidoCentavos: number
  /** De quem recebeu em mais de um dia: a diferença, depois de se reabrir o que já se tinha pago. */
  pagamentos?: readonly { dtPgto: Dia; liquidoCentavos: number }[]
  pendencias: PendenciaDoEvento[]
}

export interface FechamentosDaEmpresa {
  /** As que valem: a do mês e a do anterior, se foi paga nele. */
  folhas: readonly FolhaFechada[]
  decimos?: readonly DecimoFechado[]
  /** Os delas todas, se já foram feitos. */
  demonstrativos?: readonly Demonstrativo[]
  pessoas: ReadonlyMap<string, Funcionario>
  /** De `declaradasAntesDaSaida`. */
  declaradas?: ReadonlySet<string>
}

export interface DadosDoPeriodo extends FechamentosDaEmpresa {
  perApur: string
  empresa: Empresa
  tabela: readonly RubricaDaEmpresa[]
  /** As pagas no mês: quem as declara é o contador. */
  complementares?: readonly CabecalhoDaComplementar[]
  /** Os do período, com os que outro estabelecimento manda por todos, e os dos períodos cujos demonstrativos ele paga. */
  eventos: readonly EventoEsocial[]
}

export const folhaEstaFechada = ({ perApur, folhas, decimos = [] }: DadosDoPeriodo): boolean =>
  ehAnual(perApur)
    ? decimos.some(({ ano, parcela }) => parcela === 'anual' && String(ano) === perApur)
    : folhas.some(({ competencia }) => competencia === perApur)
