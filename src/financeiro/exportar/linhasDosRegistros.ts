/*
 * Turns bills and expenses into CSV rows whose keys are the column headings, with ids replaced by
 * names and money and dates already formatted. Both exports index the registries once and then map
 * over the records. A name that cannot be found gives a fallback text instead of dropping the row,
 * so the exported totals still include it.
 */
import { comoContaRateada } from '@/beneficios/pagar/rateioDoBeneficio'
import { formatarData } from '@/data/calendario/textos'
import { centavosParaCsv, type LinhaDeCsv } from '@/data/csv/csv'
import { type ContratoDaEmpresa, empresaDaFatura } from '@/data/empresa/faturas'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { Despesa } from '@/data/lancamentos/despesa'
import type { Fatura } from '@/faturamento/tipos'
import { type CentroDeCusto, rotuloDoCentro } from '../plano/centrosDeCusto'
import { classificador } from '../plano/classificacao'
import type { CategoriaFinanceira } from '../plano/planoDeContas'
import { abrirRateios, idDaContaDaLinha } from '../rateio'

type ComNome = readonly { id: string; nome: string }[]

const SEM_EMPRESA = 'sem empresa'

/**
 * Indexes the registry once and returns the lookup. A missing or unknown id gives undefined, which
 * lets each column choose its own fallback with ??.
 */
function nomesDe(cadastro: ComNome) {
  const porId = mapaPorId(cadastro)
  return (id: string | null | undefined) => porId.get(id ?? '')?.nome
}

export function linhasDoFaturamento(
  faturas: readonly Fatura[],
  cadastros: { empresas: ComNome; clientes: ComNome; contratos: readonly ContratoDaEmpresa[] },
): LinhaDeCsv[] {
  const empresa = nomesDe(cadastros.empresas)
  const cliente = nomesDe(cadastros.clientes)
  // Kept as a map of whole contracts, since empresaDaFatura needs the contract to find the company
  // of a bill.
  const contratos = mapaPorId(cadastros.contratos)
  return faturas.map(fatura => ({
    ID: fatura.id,
    Empresa: empresa(empresaDaFatura(fatura, contratos)) ?? SEM_EMPRESA,
    Cliente: cliente(fatura.clienteId) ?? 'N/A',
    Valor_R$: centavosParaCsv(fatura.valorCentavos),
    Vencimento: formatarData(fatura.dataVencimento),
    Status: fatura.status,
  }))
}

export function linhasDasDespesas(
  despesas: readonly Despesa[],
  cadastros: {
    empresas: ComNome
    postos: ComNome
    centros: readonly CentroDeCusto[]
    categorias: readonly CategoriaFinanceira[]
  },
): LinhaDeCsv[] {
  const empresa = nomesDe(cadastros.empresas)
  const posto = nomesDe(cadastros.postos)
  const classificar = classificador(cadastros.categorias)
  // Benefit orders first take the shape of a split account, then all splits are opened into one
  // line per part. The order matters: opened first, the split held by a benefit order would stay
  // in one line. Parts print the id of their account, so rows of one account can be grouped; an id
  // that differs from the account's is what marks a part.
  return abrirRateios(despesas.map(comoContaRateada)).despesas.map(linha => ({
    ID: idDaContaDaLinha(linha.id),
    Empresa: empresa(linha.empresaId) ?? SEM_EMPRESA,
    Centro_Custo: posto(linha.postoId) ?? rotuloDoCentro(linha.centroCustoId, cadastros.centros) ?? 'SEDE',
    Categoria: classificar(linha).categoria?.nome || linha.categoria || linha.categoriaLegado || 'sem categoria',
    Valor_R$: centavosParaCsv(linha.valorCentavos),
    Competencia: formatarData(linha.dataCompetencia),
    Fornecedor: linha.fornecedorNome ?? '',
    Vencimento: linha.dataVencimento ? formatarData(linha.dataVencimento) : '',
    Status: linha.status,
    Parte_Do_Rateio: idDaContaDaLinha(linha.id) === linha.id ? '' : 'sim',
  }))
}
