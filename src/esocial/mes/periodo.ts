import type { DecimoFechado } from '@/afastamentos/decimo/decimoFechado'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import type { RubricaDaEmpresa } from '@/convencoes/rubricas/rubricaDaEmpresa'
import type { Mes } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import type { FolhaFechada } from '@/folha/folhaFechada'
import type { EventoEsocial } from '../tipos'

/** O período de apuração é um mês, ou o ano do 13º. */
export const ehAnual = (perApur: string): boolean => perApur.length === 4

export const mesDoPeriodo = (perApur: string): Mes => (ehAnual(perApur) ? `${perApur}-12` : perApur)

export const nomeDoPeriodo = (perApur: string): string => (ehAnual(perApur) ? `13º de ${perApur}` : mesBr(perApur))

export interface FechamentosDaEmpresa {
  /** As que valem: a do mês e a do anterior, se foi paga nele. */
  folhas: readonly FolhaFechada[]
  decimos?: readonly DecimoFechado[]
  pessoas: ReadonlyMap<string, Funcionario>
}

export interface DadosDoPeriodo extends FechamentosDaEmpresa {
  perApur: string
  empresa: Empresa
  tabela: readonly RubricaDaEmpresa[]
  /** Os do período e os dos períodos cujos demonstrativos ele paga. */
  eventos: readonly EventoEsocial[]
}

export const folhaEstaFechada = ({ perApur, folhas, decimos = [] }: DadosDoPeriodo): boolean =>
  ehAnual(perApur)
    ? decimos.some(({ ano, parcela }) => parcela === 'anual' && String(ano) === perApur)
    : folhas.some(({ competencia }) => competencia === perApur)
