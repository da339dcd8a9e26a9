/*
 * Works out the insalubridade and periculosidade additions of one person, in cents. The stored
 * settings are first completed by parametrosDeRisco and the employee record is reduced by
 * dadosDeRiscoDaFicha; adicionaisDeRisco then finds both bases, applies the percentages and
 * decides whether one or both are paid. Missing settings lead to a zero or a default with a
 * warning in avisos, not to an exception. A separate text check recognises additions that were
 * entered by hand.
 */
import { procurarCargo } from '@/cadastro/cargos'
import type { Cargo, Funcionario } from '@/cadastro/tipos'
import type { BaseParaCalculo } from '@/data/base/linhas'
import type { Dia, Mes } from '@/data/calendario/dias'
import { type ComPassado, naData } from '@/data/passado/passado'
import { paraComparar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { lembrando } from '@/data/texto/lembrando'
import { aplicarAliquota, inteiroPositivo } from '@/data/texto/numeros'
import { salarioMinimoDaCompetencia, salarioMinimoEstimado } from '../tabelas/salarioMinimo'

/** `config/dp.risco`: como a empresa paga a insalubridade e a periculosidade. */
export interface ParametrosDeRisco {
  baseInsalubridade?: 'minimo-nacional' | 'minimo-estadual' | 'piso-categoria' | 'valor-fixo' | 'salario-contratual'
  /** Preenchido pela empresa; zerado, vale o da Base. */
  salarioMinimoCentavos?: number
  salarioMinimoEstadualCentavos?: number
  baseInsalubridadeFixaCentavos?: number
  /** Nunca menos que 30. */
  percentualPericulosidade?: number
  basePericulosidade?: 'salario' | 'remuneracao'
  cumulacao?: 'ambos' | 'um'
}

/**
 * configurado is false while the company has not chosen a base for insalubridade. It changes no
 * amount and only brings up the warning.
 */
export type RiscoNormalizado = Required<ParametrosDeRisco> & { configurado: boolean }

export const PERICULOSIDADE_MINIMA_PCT = 30

const PARAMETROS_DE_RISCO_PADRAO: RiscoNormalizado = {
  baseInsalubridade: 'minimo-nacional',
  salarioMinimoCentavos: 0,
  salarioMinimoEstadualCentavos: 0,
  baseInsalubridadeFixaCentavos: 0,
  percentualPericulosidade: PERICULOSIDADE_MINIMA_PCT,
  basePericulosidade: 'salario',
  cumulacao: 'um',
  configurado: true,
}

/** Quem nunca escolheu paga como a CLT manda, e é avisado. */
const PARAMETROS_DE_RISCO_SEM_ESCOLHA: RiscoNormalizado = { ...PARAMETROS_DE_RISCO_PADRAO, configurado: false }

const AVISO_RISCO_SEM_PARAMETROS =
  'A base da insalubridade ainda não foi escolhida em Parâmetros DP: a conta usou o salário mínimo nacional.'

export function parametrosDeRisco(
  guardados: ParametrosDeRisco | null | undefined,
  competencia: Mes | Dia,
  baseLegal: BaseParaCalculo,
): RiscoNormalizado {
  const risco = guardados ?? {}
  // The base alone decides this. Settings with other fields filled in but no base still count as
  // not chosen.
  const padrao = risco.baseInsalubridade ? PARAMETROS_DE_RISCO_PADRAO : PARAMETROS_DE_RISCO_SEM_ESCOLHA
  // A minimum wage typed by the company wins over the table when it is positive. The
  // periculosidade percentage cannot go below 30: 20 gives 30, 35 stays 35, and a value that is
  // not a number becomes 0 and then 30.
  return {
    baseInsalubridade: risco.baseInsalubridade || padrao.baseInsalubridade,
    salarioMinimoCentavos:
      inteiroPositivo(risco.salarioMinimoCentavos) || salarioMinimoDaCompetencia(competencia, baseLegal),
    salarioMinimoEstadualCentavos: inteiroPositivo(risco.salarioMinimoEstadualCentavos),
    baseInsalubridadeFixaCentavos: inteiroPositivo(risco.baseInsalubridadeFixaCentavos),
    percentualPericulosidade: Math.max(PERICULOSIDADE_MINIMA_PCT, Number(risco.percentualPericulosidade) || 0),
    basePericulosidade: risco.basePericulosidade ?? padrao.basePericulosidade,
    cumulacao: risco.cumulacao ?? padrao.cumulacao,
    configurado: padrao.configurado,
  }
}

/** Os parâmetros de uma estimativa: sem o salário mínimo do ano que vem, a insalubridade sumiria dela. */
export function comSalarioMinimoEstimado<P extends { risco?: ParametrosDeRisco } & ComPassado>(
  parametros: P,
  competencia: Mes | Dia,
  baseLegal: BaseParaCalculo,
): P {
  // Goes to the version valid in the month before filling anything in, so a minimum wage the
  // company had set for that time is kept and the estimate only covers a gap.
  const doMes = naData(parametros, competencia)
  const salarioMinimoCentavos =
    inteiroPositivo(doMes.risco?.salarioMinimoCentavos) || salarioMinimoEstimado(competencia, baseLegal)
  // O passado traria de volta o que se acaba de estimar.
  return { ...doMes, anteriores: undefined, risco: { ...doMes.risco, salarioMinimoCentavos } }
}

export type FichaComRisco = Pick<
  Funcionario,
  'salarioCentavos' | 'cargo' | 'insalubridadePct' | 'adicionalPericulosidade' | 'opcaoAdicional'
>

export interface AjustesDoRisco extends ComPassado {
  cargos: readonly Cargo[]
  risco?: ParametrosDeRisco
}

export interface PessoaDoRisco {
  salarioCentavos: number
  pisoCargoCentavos: number
  insalubridadePct: number
  temPericulosidade: boolean
  opcaoDoEmpregado: 'periculosidade' | 'insalubridade' | null
  outrasParcelasCentavos: number
}

// A folha pergunta pelo piso de cada pessoa, sempre na mesma tabela de cargos.
const procuras = new WeakMap<readonly Cargo[], ReturnType<typeof procurarCargo>>()

/**
 * The lookup is kept per array object, not per content, so only callers passing the same cargos
 * array share it. The WeakMap lets it go together with the array.
 */
function pisoDoCargo(cargos: readonly Cargo[], nome: unknown): number {
  const procurar = procuras.get(cargos) ?? procurarCargo(cargos)
  procuras.set(cargos, procurar)
  return inteiroPositivo(procurar(nome)?.salarioBaseCentavos)
}

/**
 * Turns missing fields into neutral values, so the calculation below needs no checks for absence:
 * no percentage is 0 and no recorded option is null.
 */
export const dadosDeRiscoDaFicha = (
  ficha: FichaComRisco,
  { cargos }: AjustesDoRisco,
  outrasParcelasCentavos = 0,
): PessoaDoRisco => ({
  salarioCentavos: inteiroPositivo(ficha.salarioCentavos),
  pisoCargoCentavos: pisoDoCargo(cargos, ficha.cargo),
  insalubridadePct: ficha.insalubridadePct ?? 0,
  temPericulosidade: !!ficha.adicionalPericulosidade,
  opcaoDoEmpregado: ficha.opcaoAdicional || null,
  outrasParcelasCentavos,
})

function baseDaInsalubridade(pessoa: PessoaDoRisco, risco: RiscoNormalizado): { valor: number; aviso?: string } {
  // A base that is not positive becomes zero with a reason attached, so the payslip shows why the
  // addition is missing.
  const ou = (valor: number, falta: string) =>
    valor > 0 ? { valor } : { valor: 0, aviso: `${falta} — a insalubridade não foi calculada.` }
  switch (risco.baseInsalubridade) {
    case 'minimo-nacional':
      return ou(risco.salarioMinimoCentavos, 'O salário mínimo não está preenchido nos Parâmetros DP')
    case 'minimo-estadual':
      return ou(risco.salarioMinimoEstadualCentavos, 'O salário mínimo estadual não está preenchido nos Parâmetros DP')
    case 'piso-categoria':
      return ou(pessoa.pisoCargoCentavos, 'O cargo deste colaborador não tem piso cadastrado')
    case 'valor-fixo':
      return ou(risco.baseInsalubridadeFixaCentavos, 'A base fixa da insalubridade está zerada nos Parâmetros DP')
    // The contractual salary is used as it is, with no warning when it is zero.
    default:
      return { valor: pessoa.salarioCentavos }
  }
}

export interface AdicionaisDeRisco {
  insalubridade: number
  periculosidade: number
  total: number
  baseInsalubridadeCentavos: number
  basePericulosidadeCentavos: number
  avisos: string[]
  /** O adicional que ficou de fora porque os dois não se somam. */
  cortadoPorCumulacao: number
}

type OsDois = Pick<AdicionaisDeRisco, 'insalubridade' | 'periculosidade'>
type Pagos = OsDois & Pick<AdicionaisDeRisco, 'avisos' | 'cortadoPorCumulacao'>

const AVISO_DOS_DOIS =
  'Pagando os DOIS adicionais acumulados. O TST decidiu em tese vinculante (IRR Tema 17) que o art. 193 §2º VEDA a cumulação, ainda que os fatos geradores sejam distintos. A empresa assumiu esse risco por convenção ou liberalidade.'
const AVISO_SEM_OPCAO =
  'A opção entre os dois é do EMPREGADO (art. 193 §2º), e não está registrada na ficha desta pessoa.'

function oQueSePaga(devidos: OsDois, { opcaoDoEmpregado }: PessoaDoRisco, { cumulacao }: RiscoNormalizado): Pagos {
  // With one of the two at zero there is nothing to choose, so the employee's option is not
  // consulted and no warning arises.
  if (!devidos.insalubridade || !devidos.periculosidade) return { ...devidos, avisos: [], cortadoPorCumulacao: 0 }
  if (cumulacao === 'ambos') return { ...devidos, avisos: [AVISO_DOS_DOIS], cortadoPorCumulacao: 0 }
  // The recorded option wins even when it pays less. Without one the larger stays, and a tie goes
  // to periculosidade: with 30_000 of insalubridade and 60_000 of periculosidade, the 60_000 is
  // paid and 30_000 ends up in cortadoPorCumulacao.
  const fica =
    opcaoDoEmpregado ?? (devidos.periculosidade >= devidos.insalubridade ? 'periculosidade' : 'insalubridade')
  const sai = fica === 'periculosidade' ? 'insalubridade' : 'periculosidade'
  const motivo = opcaoDoEmpregado
    ? 'conforme a opção registrada do colaborador'
    : 'pagando o maior, porque não há opção registrada'
  const escolha = `Os dois adicionais incidem: ${motivo}, entrou só a ${fica}. A ${sai} de ${formatarCentavos(devidos[sai])} ficou de fora (art. 193 §2º).`
  return {
    ...devidos,
    [sai]: 0,
    avisos: opcaoDoEmpregado ? [escolha] : [escolha, AVISO_SEM_OPCAO],
    cortadoPorCumulacao: devidos[sai],
  }
}

/**
 * The words must start at a word boundary, and peric counts only as a whole word. The last form
 * accepts an abbreviated start and an optional de, as in adicional de risco or adic risco.
 */
const dizAdicionalDeRisco = lembrando(texto =>
  /\b(insal|pericul|peric\b|adic\w* (de )?risco\b)/.test(paraComparar(texto)),
)

/** O que se lança à mão é uma gratificação como as outras: só o nome da rubrica, ou o motivo, diz que é o adicional. */
export const falaDeAdicionalDeRisco = (...textos: (string | null | undefined)[]): boolean =>
  textos.some(texto => !!texto && dizAdicionalDeRisco(texto))

/**
 * The percentage is scaled by 10_000 and rounded to a whole number, so four decimal places
 * survive: 20 percent becomes 200_000, and on a base of 162_100 it gives 32_420. Half a cent
 * rounds up, and a null result counts as zero.
 */
const porCento = (baseCentavos: number, pct: number): number =>
  aplicarAliquota(inteiroPositivo(baseCentavos), Math.round(pct * 10_000), 'metade_para_cima') ?? 0

export function adicionaisDeRisco(pessoa: PessoaDoRisco, risco: RiscoNormalizado): AdicionaisDeRisco {
  // Negative or missing percentages become zero. The base is then not looked up at all, so someone
  // without insalubridade gets no warning about a missing minimum wage.
  const pct = Math.max(0, pessoa.insalubridadePct || 0)
  const base = pct ? baseDaInsalubridade(pessoa, risco) : { valor: 0 }
  // Other earnings enter the periculosidade base only under remuneracao. With a salary of 200_000
  // and 50_000 of other earnings, 30 percent gives 60_000 on the salary and 75_000 on the whole.
  const outras = risco.basePericulosidade === 'remuneracao' ? inteiroPositivo(pessoa.outrasParcelasCentavos) : 0
  const basePericulosidadeCentavos = pessoa.temPericulosidade ? pessoa.salarioCentavos + outras : 0
  const devidos = {
    insalubridade: porCento(base.valor, pct),
    periculosidade: porCento(basePericulosidadeCentavos, risco.percentualPericulosidade),
  }
  const pagos = oQueSePaga(devidos, pessoa, risco)
  // The bases are reported even for an addition that was cut, so total can be lower than the bases
  // suggest. The warning about the unchosen base appears only when the person has insalubridade.
  return {
    ...pagos,
    total: pagos.insalubridade + pagos.periculosidade,
    baseInsalubridadeCentavos: base.valor,
    basePericulosidadeCentavos,
    avisos: [
      ...(pct && !risco.configurado ? [AVISO_RISCO_SEM_PARAMETROS] : []),
      ...(base.aviso ? [base.aviso] : []),
      ...pagos.avisos,
    ],
  }
}
