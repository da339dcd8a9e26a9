/*
 * Works out the hazard additions owed on top of a person's salary and the contractual pay that
 * results, in whole cents. The unhealthy-work addition is a percentage of a base the company
 * chooses; the dangerous-work one is a percentage of the person's own salary. When both come out
 * above zero, company policy either adds them up or keeps a single one. Missing data does not
 * raise an error here: the amount becomes zero and a notice in Portuguese travels up with the
 * result, so callers must show the notices along with the numbers.
 */
import { acharCargo } from '@/cadastro/cargos'
import type { Cargo, Funcionario } from '@/cadastro/tipos'
import type { BaseParaCalculo } from '@/data/base/linhas'
import type { Dia } from '@/data/calendario/dias'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { centavosInteiros, tabelaDoMes } from './tabelasLegais'

/** `config/dp.risco`: como a empresa paga a insalubridade e a periculosidade. */
export interface ParametrosDeRisco {
  baseInsalubridade?: 'minimo-nacional' | 'minimo-estadual' | 'piso-categoria' | 'valor-fixo' | 'salario-contratual'
  /** Preenchido pela empresa; zerado, vale o da Base. */
  salarioMinimoCentavos?: number
  salarioMinimoEstadualCentavos?: number
  baseInsalubridadeFixaCentavos?: number
  /** Nunca menos que 30. */
  percentualPericulosidade?: number
  /**
   * Only 'ambos' pays the two together; 'um' and an absent value both lead to the choice of one.
   */
  cumulacao?: 'ambos' | 'um'
}

type FichaComRisco = Pick<
  Funcionario,
  'salarioCentavos' | 'cargo' | 'insalubridadePct' | 'adicionalPericulosidade' | 'opcaoAdicional'
>
interface Ajustes {
  cargos: readonly Cargo[]
  risco?: ParametrosDeRisco
}

const PERICULOSIDADE_MINIMA_PCT = 30

const NAO_CALCULADA = 'a insalubridade não foi calculada.'
const AVISO_RISCO_SEM_PARAMETROS =
  'A base da insalubridade ainda não foi escolhida em Parâmetros DP: a conta usou o salário mínimo nacional.'

/**
 * Returns zero when the latest table found belongs to another year. For a day in January 2027 with
 * a table in force since 2026, the base is zero and the person gets a notice instead of an amount
 * from the old wage.
 */
function salarioMinimo(dia: Dia, baseLegal?: BaseParaCalculo): number {
  const { valor, vigenteDe } = tabelaDoMes<number>('folha.salario_minimo', dia.slice(0, 7), baseLegal)
  // O mínimo de um ano nunca serve para outro.
  return vigenteDe.slice(0, 4) === dia.slice(0, 4) ? valor : 0
}

function baseDaInsalubridade(
  ficha: FichaComRisco,
  { cargos, risco = {} }: Ajustes,
  dia: Dia,
  baseLegal?: BaseParaCalculo,
) {
  // Each entry pairs a base with the notice to give if it is zero. The whole table is built on
  // every call, whichever base is chosen. A national minimum typed by the company comes before the
  // legal table, which is read only when that field gives zero.
  const bases = {
    'minimo-nacional': [
      centavosInteiros(risco.salarioMinimoCentavos) || salarioMinimo(dia, baseLegal),
      'O salário mínimo não está preenchido nos Parâmetros DP',
    ],
    'minimo-estadual': [
      centavosInteiros(risco.salarioMinimoEstadualCentavos),
      'O salário mínimo estadual não está preenchido nos Parâmetros DP',
    ],
    'piso-categoria': [
      centavosInteiros(acharCargo(cargos, ficha.cargo)?.salarioBaseCentavos),
      'O cargo deste colaborador não tem piso cadastrado',
    ],
    'valor-fixo': [
      centavosInteiros(risco.baseInsalubridadeFixaCentavos),
      'A base fixa da insalubridade está zerada nos Parâmetros DP',
    ],
    'salario-contratual': [centavosInteiros(ficha.salarioCentavos), 'A ficha não tem salário'],
  } as const
  // Two different fallbacks: no choice means the national minimum, while a stored value that
  // matches no entry means the contractual salary.
  const [valor, falta] = bases[risco.baseInsalubridade ?? 'minimo-nacional'] ?? bases['salario-contratual']
  return { valor, avisos: valor ? [] : [`${falta} — ${NAO_CALCULADA}`] }
}

export interface AdicionaisDeRisco {
  insalubridade: number
  periculosidade: number
  avisos: string[]
}

/**
 * Expects both amounts above zero. A registered option decides even when it is the smaller amount;
 * without one the larger is paid, and a tie goes to periculosidade. The amount left out is
 * returned as zero and quoted in the notice, so the sum of the two fields stays correct.
 */
function umDosDois(
  { opcaoAdicional }: FichaComRisco,
  insalubridade: number,
  periculosidade: number,
): AdicionaisDeRisco {
  const fica = opcaoAdicional ?? (periculosidade >= insalubridade ? 'periculosidade' : 'insalubridade')
  const motivo = opcaoAdicional
    ? 'conforme a opção registrada do colaborador'
    : 'pagando o maior, porque não há opção registrada'
  const semOpcao = opcaoAdicional
    ? []
    : ['A opção entre os dois é do EMPREGADO (art. 193 §2º), e não está registrada na ficha desta pessoa.']
  return fica === 'periculosidade'
    ? {
        insalubridade: 0,
        periculosidade,
        avisos: [
          `Os dois adicionais incidem: ${motivo}, entrou só a periculosidade. A insalubridade de ${formatarCentavos(insalubridade)} ficou de fora (art. 193 §2º).`,
          ...semOpcao,
        ],
      }
    : {
        insalubridade,
        periculosidade: 0,
        avisos: [
          `Os dois adicionais incidem: ${motivo}, entrou só a insalubridade. A periculosidade de ${formatarCentavos(periculosidade)} ficou de fora (art. 193 §2º).`,
          ...semOpcao,
        ],
      }
}

export function adicionaisDeRisco(
  ficha: FichaComRisco,
  ajustes: Ajustes,
  dia: Dia,
  baseLegal?: BaseParaCalculo,
): AdicionaisDeRisco {
  const { risco = {} } = ajustes
  const pct = Math.max(0, ficha.insalubridadePct ?? 0)
  // Without a percentage the base is not looked up, so people with no such addition receive no
  // notices about missing wages or floors.
  const base = pct ? baseDaInsalubridade(ficha, ajustes, dia, baseLegal) : { valor: 0, avisos: [] }
  const avisos = [...(pct && !risco.baseInsalubridade ? [AVISO_RISCO_SEM_PARAMETROS] : []), ...base.avisos]
  const insalubridade = Math.round((base.valor * pct) / 100)
  // A blank or non-numeric setting counts as 0 and is raised to 30; 25 also becomes 30, while 35
  // is kept.
  const percentual = Math.max(PERICULOSIDADE_MINIMA_PCT, Number(risco.percentualPericulosidade) || 0)
  // Taken on the salary alone, without the other addition: 200000 cents at 30% gives 60000.
  const periculosidade = ficha.adicionalPericulosidade
    ? Math.round((centavosInteiros(ficha.salarioCentavos) * percentual) / 100)
    : 0
  // This test comes after rounding and after the base lookup. If the unhealthy-work base is
  // missing, its amount is zero, there is nothing to choose between, and the dangerous-work
  // addition is paid in full with the notice attached.
  if (!insalubridade || !periculosidade) return { insalubridade, periculosidade, avisos }
  if (risco.cumulacao === 'ambos')
    return {
      insalubridade,
      periculosidade,
      avisos: [
        ...avisos,
        'Pagando os DOIS adicionais acumulados. O TST decidiu em tese vinculante (IRR Tema 17) que o art. 193 §2º VEDA a cumulação, ainda que os fatos geradores sejam distintos. A empresa assumiu esse risco por convenção ou liberalidade.',
      ],
    }
  const escolhido = umDosDois(ficha, insalubridade, periculosidade)
  return { ...escolhido, avisos: [...avisos, ...escolhido.avisos] }
}

export interface RemuneracaoContratual {
  /** Salário mais os adicionais. */
  centavos: number
  salarioCentavos: number
  adicionaisCentavos: number
  temSalario: boolean
  avisos: string[]
}

export function remuneracaoContratual(
  ficha: FichaComRisco,
  ajustes: Ajustes,
  dia: Dia,
  baseLegal?: BaseParaCalculo,
): RemuneracaoContratual {
  const salarioCentavos = centavosInteiros(ficha.salarioCentavos)
  // Leaves before the additions are computed, so a person without salary gets zero even where the
  // minimum wage would have given a base, and the only notice is the one about the salary.
  if (!salarioCentavos)
    return {
      centavos: 0,
      salarioCentavos: 0,
      adicionaisCentavos: 0,
      temSalario: false,
      avisos: ['A ficha não tem salário: preencha na aba Contrato.'],
    }
  const { insalubridade, periculosidade, avisos } = adicionaisDeRisco(ficha, ajustes, dia, baseLegal)
  const adicionaisCentavos = insalubridade + periculosidade
  return {
    centavos: salarioCentavos + adicionaisCentavos,
    salarioCentavos,
    adicionaisCentavos,
    temSalario: true,
    avisos,
  }
}
