/*
 * Turns expense lines into spreadsheet rows, where the object keys serve as column names. Split
 * accounts are expected already opened, one line per part.
 */
import { centavosParaCsv, type LinhaDeCsv } from '@/data/csv/csv'
import { idDaContaDaLinha, type LinhaDaDespesa } from '../../rateio'
import { valorDoDestino } from '../destinos'
import type { NomesDasDespesas } from '../useCadastrosDasDespesas'

/**
 * A destination without a name is written as 'ESTRUTURA'. The last column marks parts: 'd#1'
 * belongs to account 'd', so it gets 'sim'; 'a' is its own account and stays blank.
 */
export const linhasDoCsv = (linhas: readonly LinhaDaDespesa[], nomes: NomesDasDespesas): LinhaDeCsv[] =>
  linhas.map(linha => ({
    Fornecedor: linha.fornecedorNome ?? '',
    Descricao: linha.descricao ?? '',
    Categoria: nomes.categoriaDe(linha),
    Centro_Custo: nomes.nomeDoDestino(valorDoDestino(linha)) ?? 'ESTRUTURA',
    Competência: linha.dataCompetencia ?? '',
    Vencimento: linha.dataVencimento ?? '',
    Pagamento: linha.dataPagamento ?? '',
    Valor_R$: centavosParaCsv(linha.valorCentavos),
    Status: linha.status,
    Nota: linha.referencia ?? '',
    Parte_Do_Rateio: idDaContaDaLinha(linha.id) === linha.id ? '' : 'sim',
  }))
