/*
 * Builds the demonstration lots for the month before today, using the same ledger and lot
 * functions that the export relies on. It assembles the month's book from the demonstration
 * collections, derives the entries twice, once from slightly altered expenses and once from the
 * real ones, and feeds the first result in as the history of the second. The later lots therefore
 * hold the differences between the two. Each lot is finally hashed over its neutral text and
 * stored as a document.
 */
import { createHash } from 'node:crypto'
import type { Empresa } from '@/cadastro/tipos'
import { type Dia, mesAnterior } from '@/data/calendario/dias'
import { VALORES } from '@/data/contador/valorDoContador'
import { type Acervo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { FATURAS_DOS_EVENTOS, type FaturaGuardada, tituloDaColecao } from '@/financeiro/periodo/tituloDaColecao'
import { type CategoriaFinanceira, planoDeContasEfetivo } from '@/financeiro/plano/planoDeContas'
import { CONTADORA_DE_EXEMPLO, EMPRESA_DO_CONTADOR as empresaId } from '../convidar/demonstracao/contadores'
import { arquivoNeutroDoLote } from './arquivoDoLote'
import { contasDoEscritorio } from './contasDoMes'
import { type LivroDoMes, lancamentosDoMes } from './livroDoMes'
import { lotesDoMes } from './lotesDoMes'
import { EXPORTACOES } from './tipos'

function gerar(hoje: Dia, acervo: Acervo) {
  const competencia = mesAnterior(hoje.slice(0, 7))
  const dp = mapaPorId(acervo<{ id: string; categoriasFinanceiras?: CategoriaFinanceira[] }>('config')).get('dp')
  const livro: LivroDoMes = {
    empresaId,
    competencia,
    categorias: mapaPorId(planoDeContasEfetivo(dp?.categoriasFinanceiras)),
    faturas: ['faturas', FATURAS_DOS_EVENTOS].flatMap(colecao =>
      acervo<FaturaGuardada>(colecao).map(fatura => tituloDaColecao(colecao, fatura)),
    ),
    despesas: acervo('despesas'),
    contratos: mapaPorId(acervo('contratos')),
    clientes: mapaPorId(['eventos_clientes', 'clientes'].flatMap(acervo<{ id: string; nome: string }>)),
    centros: mapaPorId(acervo<{ id: string; codigo?: string }>('centros_custo')),
  }
  const contaDe = contasDoEscritorio(acervo(VALORES), empresaId, competencia, hoje)
  const empresa = mapaPorId(acervo<Empresa>('empresas')).get(empresaId)!
  const comum = {
    empresa,
    competencia,
    geradoPorNome: CONTADORA_DE_EXEMPLO.nome,
    contasDe: [CONTADORA_DE_EXEMPLO.uid],
    deOutroEscritorio: false,
  }
  // Both generations fall on the first day of the current month, some hours apart, so the second
  // is later than the first.
  const noDiaUm = (hora: string) => new Date(`${hoje.slice(0, 7)}-01T${hora}Z`)
  // The entries as they stand today; they also supply the ids of the two expenses to alter.
  const atual = lancamentosDoMes(livro, contaDe)

  // No primeiro lote, uma conta tinha outro valor e outra ainda não estava lançada.
  const [corrigida, atrasada] = atual.lancamentos
    .filter(({ origem }) => origem.tipo === 'despesa')
    .map(um => um.origem.id)
  // The late expense is removed and the corrected one is raised by 120,00, so today's data yields
  // one new entry and one correction against this older version.
  const despesas = livro.despesas
    .filter(({ id }) => id !== atrasada)
    .map(uma => (uma.id === corrigida ? { ...uma, valorCentavos: uma.valorCentavos + 120_00 } : uma))
  const antigo = lancamentosDoMes({ ...livro, despesas }, contaDe)
  const anteriores = lotesDoMes({ ...comum, ...antigo, anteriores: [], primeiroNumero: 1, agora: noDiaUm('12:10:00') })
  // Numbering goes on from the lots already made: if the first pass gave one lot, the second
  // starts at 2.
  const primeiroNumero = anteriores.length + 1
  const seguintes = lotesDoMes({ ...comum, ...atual, anteriores, primeiroNumero, agora: noDiaUm('19:40:00') })
  return [...anteriores, ...seguintes].map(lote => {
    // The hash must come from the same function the list uses to rebuild the text, or the
    // demonstration lots would show as not matching.
    const hash = createHash('sha256').update(arquivoNeutroDoLote(lote.cabecalho, lote.lancamentos)).digest('hex')
    return documento(EXPORTACOES, { ...lote, hash })
  })
}

export const parte: ParteDaDemonstracao = {
  depoisDe: [
    'contador/valores',
    'faturamento/cobrar',
    'faturamento/creditos',
    'faturamento/medir',
    'financeiro/pagar',
    'financeiro/aprovar',
    'financeiro/comprar',
    'financeiro/reembolsar',
    'financeiro/recorrentes',
    'eventos/faturas',
  ],
  gerar,
}
