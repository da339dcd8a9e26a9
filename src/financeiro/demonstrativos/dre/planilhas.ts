/*
 * Prepares the rows and names of two spreadsheets, the DRE by scope and the contract comparison.
 * Object keys serve as column names, so renaming a key changes the exported file.
 */
import type { Mes } from '@/data/calendario/dias'
import { centavosParaCsv } from '@/data/csv/csv'
import { type LinhaDoConfronto, leituraPrevistoRealizado } from '../../margens/previstoRealizado'
import type { NomeNoEixo } from '../motor/colunas'
import type { ResultadoDaDre, ResumoDaDre } from '../resumos/montarDre'

/**
 * Turns one summary into rows that share the same scope label: revenue, costs by category,
 * expenses by category and result.
 */
function linhasDoEscopo(escopo: string, resumo: ResumoDaDre) {
  const linha = (nome: string, grupo: string, centavos: number) => ({
    Escopo: escopo,
    Linha: nome,
    Grupo: grupo,
    Valor_R$: centavosParaCsv(centavos),
  })
  // The result is read from the summary, not added up from the rows above it. As each scope closes
  // with that row, summing the whole column would mix parts with totals.
  return [
    linha('Receita bruta', 'receita', resumo.receitaBrutaCentavos),
    ...resumo.custosPorCategoria.map(({ nome, valorCentavos }) => linha(nome, 'custo', valorCentavos)),
    ...resumo.despesasPorCategoria.map(({ nome, valorCentavos }) => linha(nome, 'despesa', valorCentavos)),
    linha('RESULTADO', 'resultado', resumo.resultadoCentavos),
  ]
}

/**
 * The whole comes first, then each post, then the structure as a scope of its own. A post whose
 * name is not found is labelled with its id, so its rows can still be told apart.
 */
export const planilhaDaDre = (dre: ResultadoDaDre, nomeDe: NomeNoEixo) => ({
  nome: `DRE_${dre.competenciaDe}_a_${dre.competenciaAte}`,
  linhas: [
    ...linhasDoEscopo('CONSOLIDADO', dre),
    ...dre.porPosto.flatMap(posto => linhasDoEscopo(nomeDe('posto', posto.postoId) ?? posto.postoId, posto)),
    ...linhasDoEscopo('ESTRUTURA (não rateada)', dre.estrutura),
  ],
})

/**
 * A null skips centavosParaCsv, so a missing figure is not exported as if it were zero.
 */
const reais = (centavos: number | null) => (centavos === null ? '' : centavosParaCsv(centavos))

/**
 * Missing items and explanations are lists, joined with a bar so that each contract stays on a
 * single row.
 */
export const planilhaDoConfronto = (linhas: readonly LinhaDoConfronto[], mes: Mes, nomeDe: NomeNoEixo) => ({
  nome: `Contratos_previsto_x_realizado_${mes}`,
  linhas: linhas.map(linha => ({
    Competencia: linha.competencia,
    Contrato: linha.numero,
    Cliente: nomeDe('cliente', linha.clienteId) ?? '—',
    Receita_Prevista: reais(linha.receitaPrevistaCentavos),
    Receita_Faturada: reais(linha.receitaFaturadaCentavos),
    Nota_De_Credito: reais(linha.abatimentoCreditoCentavos),
    Custo_Previsto: reais(linha.custoPrevistoCentavos),
    Custo_Realizado: reais(linha.custoRealizadoCentavos),
    Folha_Realizada: reais(linha.folhaRealizadaCentavos),
    Margem_Prevista: reais(linha.margemPrevistaCentavos),
    Margem_Realizada: reais(linha.margemRealizadaCentavos),
    Diferenca: reais(linha.margemDiferencaCentavos),
    Leitura: leituraPrevistoRealizado(linha),
    Falta: linha.faltando.map(({ texto }) => texto).join(' | '),
    Explicacoes: linha.explicacoes.join(' | '),
  })),
})
