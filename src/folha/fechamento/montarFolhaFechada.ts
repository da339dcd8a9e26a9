/*
 * Turns the calculated lines of a month into the body that is stored when the payroll closes. Each
 * line is reduced to the fields worth keeping and gains an itemised list of its amounts, and the
 * totals are then taken from those reduced lines. The totals step is also used on its own by the
 * closing plan, which changes lines after this body is built.
 */
import type { Dia, Mes } from '@/data/calendario/dias'
import { itensDosLancamentos, referenciaDoItem } from '../calculo/resultado'
import type { ResultadoDaFolha } from '../calculo/tipos'
import type { CorpoDaFolha, LinhaDaFolhaFechada, RessalvaDaFolha } from '../folhaFechada'
import { pagoNoutrosDias } from './partesDoPagamento'

/**
 * Label, result field and sign, in the order the items appear in the list.
 */
const ITENS_DA_MEMORIA = [
  ['Salário base', 'salarioBase', 1],
  ['Periculosidade', 'periculosidade', 1],
  ['Insalubridade', 'insalubridade', 1],
  ['Adicional noturno', 'adicionalNoturno', 1],
  ['Hora extra', 'horaExtra', 1],
  ['INSS', 'inss', -1],
  ['IRRF', 'irrf', -1],
  ['Vale-transporte', 'descontoVT', -1],
  ['Vale-refeição', 'descontoVR', -1],
  ['Faltas', 'descontoFaltas', -1],
  ['Adiantamentos', 'adiantamentos', -1],
] as const

/** Uma lista do que foi congelado, e não uma soma: os descontos recorrentes também estão dentro de "Adiantamentos". */
export function memoriaDaConta(r: ResultadoDaFolha): LinhaDaFolhaFechada['memoria'] {
  const fixos = ITENS_DA_MEMORIA.map(([rotulo, campo, sinal]) => ({ rotulo, centavos: sinal * r[campo] }))
  // The amount comes out negative whichever sign it was stored with: 5000 and -5000 both give
  // -5000.
  const recorrentes = r.descontosRecorrentes.map(({ descricao, valorCentavos }) => ({
    rotulo: descricao,
    centavos: -Math.abs(valorCentavos),
  }))
  const lancados = itensDosLancamentos(r).map(item => {
    const referencia = referenciaDoItem(item)
    return {
      rotulo: referencia ? `${item.rotulo} (${referencia})` : item.rotulo,
      centavos: item.lado === 'provento' ? item.centavos : -item.centavos,
    }
  })
  // Drops zero items, including the -0 that a deduction of zero becomes when multiplied by -1.
  return [...fixos, ...recorrentes, ...lancados].filter(({ centavos }) => centavos)
}

/**
 * Must run again whenever a line's r changes, or the totals and pagoNoutrosDias would describe the
 * old lines; corpoDoFechamento does so after adding what was paid before.
 */
export const comTotais = (linhas: LinhaDaFolhaFechada[]) => ({
  linhas,
  totalLiquidoCentavos: linhas.reduce((soma, { r }) => soma + r.liquido, 0),
  totalCustoCentavos: linhas.reduce((soma, { r }) => soma + r.custoTotal, 0),
  pagoNoutrosDias: pagoNoutrosDias(linhas.map(({ r }) => r)),
})

export interface LinhaAFechar
  extends Pick<
    LinhaDaFolhaFechada,
    | 'funcionarioId'
    | 'funcionarioNome'
    | 'postoNome'
    | 'faltas'
    | 'diasDeFalta'
    | 'interruptores'
    | 'salariosDoMes'
    | 'postos'
    | 'r'
  > {
  postoId?: string | null
  salarioContratualCentavos?: number | null
}

/**
 * Fields are picked by name because comoLinha spreads the whole preview person into the line, and
 * a plain copy would store that extra data too.
 */
function congelar(linha: LinhaAFechar): LinhaDaFolhaFechada {
  const { funcionarioId, funcionarioNome, postoNome, postoId, postos, faltas, salariosDoMes, r } = linha
  const { salarioContratualCentavos: salario } = linha
  // Empty lists and absent values leave no key at all. A salary is kept only when it is an
  // integer, so 0 stays while null or a fraction is omitted.
  return {
    funcionarioId,
    funcionarioNome,
    postoNome,
    postoId: postoId || null,
    ...(postos && { postos }),
    faltas,
    ...(linha.diasDeFalta?.length && { diasDeFalta: linha.diasDeFalta }),
    ...(Number.isInteger(salario) && { salarioContratualCentavos: Number(salario) }),
    ...(salariosDoMes && { salariosDoMes }),
    ...(linha.interruptores?.length && { interruptores: linha.interruptores }),
    r,
    memoria: memoriaDaConta(r),
  }
}

export interface FolhaAFechar {
  competencia: Mes
  /** Sem ela, a folha é de todas. */
  empresaId?: string | null
  fechadaPor: string
  fechadaEm: string
  pagamentoEm?: Dia | null
  linhas: readonly LinhaAFechar[]
  ressalvas?: readonly RessalvaDaFolha[]
}

/**
 * A missing empresaId or pagamentoEm is written as null, not left out, and each ressalva is cut
 * down to its three stored fields.
 */
export const montarFolhaFechada = ({
  competencia,
  empresaId,
  fechadaPor,
  fechadaEm,
  pagamentoEm,
  linhas,
  ressalvas = [],
}: FolhaAFechar): CorpoDaFolha => ({
  competencia,
  empresaId: empresaId || null,
  fechadaEm,
  fechadaPor,
  pagamentoEm: pagamentoEm ?? null,
  ressalvas: ressalvas.map(({ chave, texto, quantos }) => ({ chave, texto, quantos })),
  ...comTotais(linhas.map(congelar)),
})
