import type { FichaDoContrato } from '@/cadastro/contrato/termos'
import { fichaNaData } from '@/cadastro/contrato/vigenciaContratual'
import type { BaseParaCalculo } from '@/data/base/linhas'
import type { Dia } from '@/data/calendario/dias'
import { naData } from '@/data/passado/passado'
import { inteiroPositivo } from '@/data/texto/numeros'
import {
  type RiscoComNome,
  type RiscoEfetivo,
  riscoDoPostoNaCompetencia,
  riscoEfetivoDaPessoa,
} from '@/escalas/postos/riscoDoPosto'
import { gratificacaoNoMes } from '../lancamentos/lancamentosDoMes'
import type { LancamentoDaPrevia } from '../lancamentos/tipos'
import {
  type AdicionaisDeRisco,
  type AjustesDoRisco,
  adicionaisDeRisco,
  dadosDeRiscoDaFicha,
  type FichaComRisco,
  parametrosDeRisco,
} from './adicionaisDeRisco'

export interface AdicionaisDaFicha extends AdicionaisDeRisco, RiscoEfetivo {
  percentualPericulosidade: number
  /** A insalubridade é devida e saiu zero, por falta de base. */
  semBase: boolean
}

/** Os adicionais de um mês inteiro, pelo risco da ficha e pelo que o posto tinha no dia. */
export function adicionaisDaFicha(
  ficha: FichaComRisco,
  ajustes: AjustesDoRisco,
  riscoDoPosto: RiscoComNome | null | undefined,
  dia: Dia,
  baseLegal: BaseParaCalculo,
): AdicionaisDaFicha {
  const efetivo = riscoEfetivoDaPessoa(ficha, riscoDoPostoNaCompetencia(riscoDoPosto, dia), dia)
  const { insalubridadePct, temPericulosidade } = efetivo
  const pessoa = { ...dadosDeRiscoDaFicha(ficha, ajustes), insalubridadePct, temPericulosidade }
  const parametros = parametrosDeRisco(naData(ajustes, dia).risco, dia, baseLegal)
  const adicionais = adicionaisDeRisco(pessoa, parametros)
  return {
    ...efetivo,
    ...adicionais,
    percentualPericulosidade: parametros.percentualPericulosidade,
    semBase: insalubridadePct > 0 && !adicionais.baseInsalubridadeCentavos,
    avisos: [...efetivo.avisos, ...adicionais.avisos],
  }
}

export interface RemuneracaoContratual {
  /** Salário mais os adicionais. */
  centavos: number
  salarioCentavos: number
  adicionaisCentavos: number
  temSalario: boolean
  avisos: string[]
}

const REMUNERACAO_SEM_SALARIO: Readonly<RemuneracaoContratual> = {
  centavos: 0,
  salarioCentavos: 0,
  adicionaisCentavos: 0,
  temSalario: false,
  avisos: ['A ficha não tem salário: preencha na aba Contrato.'],
}

/** O salário é o da ficha recebida: para o de outro dia, passe a de `fichaNaData`. */
export function remuneracaoContratual(
  ficha: FichaComRisco,
  ajustes: AjustesDoRisco,
  riscoDoPosto: RiscoComNome | null | undefined,
  dia: Dia,
  baseLegal: BaseParaCalculo,
): RemuneracaoContratual {
  const salarioCentavos = inteiroPositivo(ficha.salarioCentavos)
  if (!salarioCentavos) return { ...REMUNERACAO_SEM_SALARIO, avisos: [...REMUNERACAO_SEM_SALARIO.avisos] }
  const { total, avisos } = adicionaisDaFicha(ficha, ajustes, riscoDoPosto, dia, baseLegal)
  return { centavos: salarioCentavos + total, salarioCentavos, adicionaisCentavos: total, temSalario: true, avisos }
}

interface QuemRecebe {
  ficha: FichaComRisco & FichaDoContrato
  ajustes: AjustesDoRisco
  riscoDoPosto: RiscoComNome | null | undefined
  /** Os da pessoa: também os que não repetem, de qualquer mês e de qualquer empresa. */
  lancamentos: readonly LancamentoDaPrevia[]
  /** A que lhe paga o dia. */
  empresaId: string | null | undefined
}

export interface RemuneracaoMensal extends RemuneracaoContratual {
  gratificacaoCentavos: number
}

/**
 * O que a pessoa ganha por mês, num dia: o salário, os adicionais de risco e as gratificações de todo mês. É por ele que se pagam as
 * férias, o 13º e o aviso.
 */
export function remuneracaoMensal(
  { ficha, ajustes, riscoDoPosto, lancamentos, empresaId }: QuemRecebe,
  dia: Dia,
  baseLegal: BaseParaCalculo,
): RemuneracaoMensal {
  const contratual = remuneracaoContratual(fichaNaData(ficha, dia), ajustes, riscoDoPosto, dia, baseLegal)
  // Sem o salário da ficha não há conta que sirva: a gratificação sozinha passaria por ele.
  const gratificacaoCentavos = contratual.temSalario ? gratificacaoNoMes(lancamentos, dia.slice(0, 7), empresaId) : 0
  return { ...contratual, centavos: contratual.centavos + gratificacaoCentavos, gratificacaoCentavos }
}
