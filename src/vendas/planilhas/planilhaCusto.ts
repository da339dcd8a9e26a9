/*
 * Prices a cost sheet, working in cents from pay to monthly price. `calcularPlanilha` runs the
 * steps in a fixed order, because each needs the sums before it: remuneration, charges as
 * percentages of it, supplies, then administration, profit and tax over the resulting cost. The
 * outcome is one flat list of rows plus the totals. The row ids act as a contract, since the
 * summary and the printed paper select rows by them. The other functions here supply defaults for
 * new sheets and describe what a sheet sells.
 */
import { novoId } from '@nuvem/comum/caminhos'
import type { Cargo } from '@/cadastro/tipos'
import { somaDe } from '@/data/empresa/somaDe'
import { inteiroPositivo } from '@/data/texto/numeros'
import { DIAS_COMUNS, diasPorMes } from '../precos/diasDaEscala'
import {
  CASCATA_PADRAO,
  ENCARGOS_PADRAO,
  type EncargoCalculado,
  linhasDoGrupo,
  ROTULOS_DA_CASCATA,
  somaDosPct,
} from '../precos/encargosGrupos'
import { TRIBUTO_PADRAO_PCT } from '../precos/parametros'
import { sobreOCusto, TRANSPORTE } from '../precos/precificacaoAutomatica'
import { custoDoInsumo, positivo } from '../precos/precoPosto'
import type { FuncaoDaPlanilha, InsumoDaPlanilha, PlanilhaDeCusto, StatusDaPlanilha } from './tipos'

export const STATUS_DA_PLANILHA: readonly StatusDaPlanilha[] = ['Rascunho', 'Enviada', 'Aprovada', 'Perdida']
/**
 * Used both for new sheets and, in the summary, for sheets that lack the field.
 */
const KITS_POR_ANO = 4
const ESCALA_COMUM = '12x36'

/**
 * A function rather than a constant, so that each new row gets its own id.
 */
export const novaFuncao = () => ({ id: novoId(), funcao: '', quantidade: 1, salarioCentavos: 0 })

/** O da tabela de cargos; o que se digitou à mão fica, também quando só se corrige o nome da função. */
export function salarioAoEscolher(
  funcao: string,
  { salarioCentavos }: Pick<FuncaoDaPlanilha, 'salarioCentavos'>,
  cargos: readonly Cargo[],
): number | undefined {
  // A salary counts as coming from the table when it is empty or equals the base salary of any
  // job. With jobs at 200000 and 250000, a current 200000 changes to 250000 when the second is
  // chosen, while a typed 213000 stays. A typed value that happens to equal a table salary is
  // replaced as well.
  const veioDaTabela = !salarioCentavos || cargos.some(cargo => cargo.salarioBaseCentavos === salarioCentavos)
  const daTabela = cargos.find(({ nome }) => nome === funcao)?.salarioBaseCentavos
  // If the job is unknown or has no base salary, the current value is kept, even when it is
  // undefined.
  return (veioDaTabela && daTabela) || salarioCentavos
}

/**
 * Returns fresh objects on each call; the charges and the cascade are copied so that editing one
 * sheet cannot alter the shared defaults. A null `taxaUnicaPct` means administration and profit
 * are charged separately.
 */
export const novaPlanilhaDeCusto = (): Omit<PlanilhaDeCusto, 'id'> => ({
  titulo: '',
  status: 'Rascunho',
  funcoes: [novaFuncao()],
  encargos: { ...ENCARGOS_PADRAO },
  simplesNacional: false,
  insumos: [
    { id: 'uniforme', nome: 'Uniforme', por: 'pessoa', mensalCentavos: 5_000 },
    { id: 'epi', nome: 'EPI', por: 'pessoa', mensalCentavos: 3_500 },
    { id: 'exame', nome: 'Exame médico ocupacional (ASO, PCMSO, PPP)', por: 'pessoa', mensalCentavos: 1_500 },
    {
      id: 'transporte',
      nome: 'Vale-transporte',
      por: 'pessoa',
      valorDiaCentavos: 0,
      dias: 22,
      participacaoPct: 6,
      participacaoSobre: 'salario',
    },
    {
      id: 'refeicao',
      nome: 'Refeição',
      por: 'pessoa',
      valorDiaCentavos: 0,
      dias: 22,
      participacaoPct: 10,
      participacaoSobre: 'beneficio',
    },
  ],
  cascata: { ...CASCATA_PADRAO },
  taxaUnicaPct: null,
  tributoPct: TRIBUTO_PADRAO_PCT,
  kitsUniformePorAno: KITS_POR_ANO,
})

export interface LinhaDoCalculo {
  /** "ga-inss", "ga", "gd", "enc-total", "i-…", "c-…" ou "imposto". */
  id: string
  /** As de nível 2 detalham a de nível 1, e não se somam a ela. */
  nivel: 1 | 2
  rotulo: string
  /**
   * Absent on the supply rows, which are amounts and not rates.
   */
  pct?: number
  /**
   * Negative for the employee's share of a benefit.
   */
  centavos: number
}

export interface CalculoDaPlanilha {
  /**
   * Charges, then supplies, then price rows. Remuneration has no row here and is found only in its
   * own field.
   */
  linhas: LinhaDoCalculo[]
  remuneracaoCentavos: number
  encargosCentavos: number
  /**
   * Net of what employees contribute.
   */
  insumosCentavos: number
  custoTotalCentavos: number
  totalCentavos: number
  pessoas: number
  porPessoaCentavos: number
}

/**
 * The one place where a quantity becomes a headcount, so pay, supplies and the per-person price
 * count the same people.
 */
const pessoasDe = ({ quantidade }: FuncaoDaPlanilha) => inteiroPositivo(quantidade)

/**
 * Two people at 190000 plus 28000 give (190000 + 28000) × 2 = 436000 cents.
 */
export const remuneracaoDaFuncao = (funcao: FuncaoDaPlanilha): number =>
  (inteiroPositivo(funcao.salarioCentavos) + inteiroPositivo(funcao.adicionalCentavos)) * pessoasDe(funcao)

/**
 * The order matters: `linhasDosEncargos` takes the first two entries as groups A and B.
 */
const GRUPOS = [
  { id: 'ga', rotulo: 'Total do Grupo A' },
  { id: 'gb', rotulo: 'Total do Grupo B' },
  { id: 'gc', rotulo: 'Total do Grupo C' },
] as const

function linhasDosEncargos(planilha: Omit<PlanilhaDeCusto, 'id'>, remuneracaoCentavos: number): LinhaDoCalculo[] {
  // Each row is rounded to whole cents, and group totals add the rounded rows so that what is
  // shown adds up. On 10050 cents, two charges of 1% give 101 + 101 = 202, whereas 2% at once
  // would give 201.
  const sobreARemuneracao = (pct: number) => Math.round((remuneracaoCentavos * pct) / 100)
  const grupos = GRUPOS.map(({ id, rotulo }) => {
    const encargos = linhasDoGrupo(id, planilha.encargos, planilha)
    const linhas = encargos.map(
      (encargo: EncargoCalculado): LinhaDoCalculo => ({
        id: encargo.id,
        nivel: 2,
        rotulo: encargo.rotulo,
        pct: encargo.pct,
        centavos: sobreARemuneracao(encargo.pct),
      }),
    )
    return { id, rotulo, linhas, pct: somaDosPct(encargos), centavos: somaDe(linhas, linha => linha.centavos) }
  })
  const [a, b] = grupos
  // Group D is A applied to B: with A at 36% and B at 20% it is 36 × 20 / 100 = 7.2% of the
  // remuneration.
  const pctDoD = (a!.pct * b!.pct) / 100
  const centavosDoD = sobreARemuneracao(pctDoD)
  // 'enc-total' must stay last, because `calcularPlanilha` reads the charges' total from the final
  // row.
  return [
    ...grupos.flatMap(({ linhas, id, rotulo, pct, centavos }): LinhaDoCalculo[] => [
      ...linhas,
      { id, nivel: 1, rotulo, pct, centavos },
    ]),
    {
      id: 'gd',
      nivel: 1,
      rotulo: 'Grupo D — incidência do Grupo A sobre o Grupo B',
      pct: pctDoD,
      centavos: centavosDoD,
    },
    {
      id: 'enc-total',
      nivel: 1,
      rotulo: 'Total dos encargos',
      pct: somaDosPct(grupos) + pctDoD,
      centavos: somaDe(grupos, grupo => grupo.centavos) + centavosDoD,
    },
  ]
}

/** Por pessoa, a parte de cada uma sai do salário dela. */
function custoDoInsumoNoPosto(insumo: InsumoDaPlanilha, funcoes: readonly FuncaoDaPlanilha[]) {
  const salario = (funcao: FuncaoDaPlanilha | undefined) => inteiroPositivo(funcao?.salarioCentavos)
  // A per-person item is costed function by function, since the employee's share depends on each
  // salary. Any other item is costed once, with quantity 1 and the first function's salary.
  const custos =
    insumo.por === 'pessoa'
      ? funcoes.map(funcao => custoDoInsumo(insumo, pessoasDe(funcao), salario(funcao)))
      : [custoDoInsumo(insumo, 1, salario(funcoes[0]))]
  return {
    bruto: somaDe(custos, custo => custo.brutoCentavos),
    participacao: somaDe(custos, custo => custo.participacaoCentavos),
  }
}

function linhasDoInsumo(insumo: InsumoDaPlanilha, lugar: number, funcoes: readonly FuncaoDaPlanilha[]) {
  const { bruto, participacao } = custoDoInsumoNoPosto(insumo, funcoes)
  // An item with no gross cost gets no row at all, and `insumosSemValor` relies on that absence to
  // find benefits left without a value.
  if (!bruto) return []
  // The id uses the position in the list, not the item's own id. `insumosSemValor` rebuilds it
  // from the same position, so both must walk the full list in the same order.
  const id = `i-${lugar}`
  // The level 1 row carries the net amount: a gross of 30800 with an employee share of 11400 gives
  // 19400, and the two details follow it.
  const total: LinhaDoCalculo = { id, nivel: 1, rotulo: insumo.nome, centavos: bruto - participacao }
  if (!participacao) return [total]
  return [
    total,
    { id: `${id}-bruto`, nivel: 2, rotulo: 'Custo do benefício', centavos: bruto },
    { id: `${id}-parte`, nivel: 2, rotulo: 'Parte do empregado', centavos: -participacao },
  ] satisfies LinhaDoCalculo[]
}

/** Os benefícios da lista de que ninguém disse o valor: no preço, passam por grátis. */
export const insumosSemValor = (
  { insumos = [] }: Pick<PlanilhaDeCusto, 'insumos'>,
  { linhas, pessoas }: Pick<CalculoDaPlanilha, 'linhas' | 'pessoas'>,
): string[] =>
  insumos.flatMap(({ nome }, lugar) =>
    pessoas && nome.trim() && !linhas.some(({ id }) => id === `i-${lugar}`) ? nome.trim() : [],
  )

function linhasDoPreco(planilha: Omit<PlanilhaDeCusto, 'id'>, custoCentavos: number): LinhaDoCalculo[] {
  // The defaults cover sheets saved without these fields. A single fee of 0 is not the same as
  // null: it still selects the single-fee row, at 0%.
  const { cascata = CASCATA_PADRAO, taxaUnicaPct = null, tributoPct = TRIBUTO_PADRAO_PCT } = planilha
  const { administracaoCentavos, lucroCentavos, impostoCentavos } = sobreOCusto(
    custoCentavos,
    { cascata, taxaUnicaPct },
    tributoPct,
  )
  // Both forms add up to administration plus profit, and both use ids starting with 'c-', so
  // readers of the rows need not know which one applies.
  const daCascata: LinhaDoCalculo[] =
    taxaUnicaPct === null
      ? [
          {
            id: 'c-administracao',
            nivel: 1,
            rotulo: ROTULOS_DA_CASCATA.administracao,
            pct: cascata.administracao,
            centavos: administracaoCentavos,
          },
          { id: 'c-lucro', nivel: 1, rotulo: ROTULOS_DA_CASCATA.lucro, pct: cascata.lucro, centavos: lucroCentavos },
        ]
      : [
          {
            id: 'c-taxa',
            nivel: 1,
            rotulo: 'Administração e lucro',
            pct: taxaUnicaPct,
            centavos: administracaoCentavos + lucroCentavos,
          },
        ]
  return [
    ...daCascata,
    { id: 'imposto', nivel: 1, rotulo: 'Tributos sobre o faturamento', pct: tributoPct, centavos: impostoCentavos },
  ]
}

export function calcularPlanilha(planilha: Omit<PlanilhaDeCusto, 'id'>): CalculoDaPlanilha {
  const funcoes = planilha.funcoes ?? []
  const pessoas = somaDe(funcoes, pessoasDe)
  const remuneracaoCentavos = somaDe(funcoes, remuneracaoDaFuncao)
  const encargos = linhasDosEncargos(planilha, remuneracaoCentavos)
  // The charges list is never empty, as group D and the total are appended even when the
  // remuneration is 0.
  const encargosCentavos = encargos.at(-1)!.centavos
  const insumos = (planilha.insumos ?? []).flatMap((insumo, i) => linhasDoInsumo(insumo, i, funcoes))
  // Details are left out because the net row already includes them: 19400 + 30800 − 11400 would
  // count the benefit twice.
  const insumosCentavos = somaDe(insumos, linha => (linha.nivel === 1 ? linha.centavos : 0))
  const custoTotalCentavos = remuneracaoCentavos + encargosCentavos + insumosCentavos
  const doPreco = linhasDoPreco(planilha, custoTotalCentavos)
  const totalCentavos = custoTotalCentavos + somaDe(doPreco, linha => linha.centavos)
  // The price per person is rounded, so multiplying it back may miss the total by some cents:
  // 100000 among 3 gives 33333, or 99999. With no people it is 0, which avoids dividing by zero.
  return {
    linhas: [...encargos, ...insumos, ...doPreco],
    remuneracaoCentavos,
    encargosCentavos,
    insumosCentavos,
    custoTotalCentavos,
    totalCentavos,
    pessoas,
    porPessoaCentavos: pessoas ? Math.round(totalCentavos / pessoas) : 0,
  }
}

export interface ResumoDaPlanilha {
  tipoJornada: string
  pessoas: number
  diasVendidos: number
  vtValorDiaCentavos: number
  kitsUniformePorAno: number
}

/** O que a planilha vende; nulo sem pessoas. */
export function resumoDaPlanilha(planilha: Omit<PlanilhaDeCusto, 'id'>): ResumoDaPlanilha | null {
  const funcoes = planilha.funcoes ?? []
  const pessoas = somaDe(funcoes, pessoasDe)
  if (!pessoas) return null
  // The function with most people sets the working schedule, and on a tie the first one stays.
  // `reduce` has no initial value and would throw on an empty list, which the check on `pessoas`
  // rules out.
  const principal = funcoes.reduce((maior, funcao) => (pessoasDe(funcao) > pessoasDe(maior) ? funcao : maior))
  // Found by name and not by id, so an item the user added counts if its name matches, and the
  // first match wins.
  const transporte = planilha.insumos?.find(({ nome }) => TRANSPORTE.test(nome))
  const tipoJornada = principal.cargaHoraria?.trim() || ESCALA_COMUM
  // Days come from the transport item, then from the schedule, then from the common default, with
  // 0 passing to the next. The kits use `??` instead, so a typed 0 is respected.
  return {
    tipoJornada,
    pessoas,
    diasVendidos: positivo(transporte?.dias) || diasPorMes(tipoJornada) || DIAS_COMUNS,
    vtValorDiaCentavos: transporte?.valorDiaCentavos ?? 0,
    kitsUniformePorAno: planilha.kitsUniformePorAno ?? KITS_POR_ANO,
  }
}
