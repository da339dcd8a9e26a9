/*
 * Turns the rows of a payslip sheet into one receipt per person and period. It finds the header
 * among the first rows, wraps each later row in a function that fetches a cell by column name,
 * drops rows that name nobody and groups the rest. Each group then becomes a receipt, with its
 * lines taken row by row and its personal data from whichever row has it. Amounts that can't be
 * read stay as NaN, so that later steps can refuse them.
 */
import { agruparPor } from '@/data/empresa/agruparPor'
import { type Celula, textoDaCelula } from '@/data/planilha/celula'
import type { VerbaDoContracheque } from '../documento'
import { centavosDaPlanilha, competenciaDaPlanilha, dataDaPlanilha } from './celulas'
import { type Coluna, colunasQueFaltam, type LugaresDasColunas, lugaresDasColunas } from './colunas'
import type { ReciboImportado } from './tipos'

/**
 * When `faltam` has entries, no row was read and the counters are all zero.
 */
export interface PlanilhaLida {
  colunas: LugaresDasColunas
  faltam: string[]
  recibos: ReciboImportado[]
  linhasIgnoradas: number
  verbasSemValor: number
  tiposDoArquivo: string[]
  totalDeLinhas: number
}

export const NADA_LIDO: PlanilhaLida = {
  colunas: {},
  faltam: [],
  recibos: [],
  tiposDoArquivo: [],
  linhasIgnoradas: 0,
  verbasSemValor: 0,
  totalDeLinhas: 0,
}

type Linha = (coluna: Coluna) => Celula

const LINHAS_ATE_O_CABECALHO = 15
/**
 * Rows join only if these cells are written alike, so two vacations or two payroll types of one
 * person stay separate, and so do two spellings of one CPF.
 */
const DO_RECIBO: readonly Coluna[] = ['cnpj', 'cpf', 'matricula', 'nome', 'competencia', 'tipo', 'feriasInicio']

const texto = (celula: Celula) => textoDaCelula(celula).trim()
const distintos = (linhas: readonly Linha[], coluna: Coluna) =>
  [...new Set(linhas.map(linha => texto(linha(coluna))))].filter(Boolean)

/** Aberto e salvo pela planilha, também num CSV, o documento perde os zeros da frente. */
const comZeros = (celula: Celula, algarismos: number) =>
  texto(celula).replace(/^\d+$/, d => d.padStart(algarismos, '0'))

const verbaDa = (linha: Linha): VerbaDoContracheque => ({
  codigo: texto(linha('codigo')) || null,
  descricao: texto(linha('descricao')) || '(sem descrição)',
  referencia: texto(linha('referencia')) || null,
  provento: centavosDaPlanilha(linha('provento')),
  desconto: centavosDaPlanilha(linha('desconto')),
})

/**
 * NaN differs from 0, so a line with an unreadable amount is kept and can be refused later; only
 * empty and zero lines go.
 */
const temValor = ({ provento, desconto }: VerbaDoContracheque) => (provento ?? 0) !== 0 || (desconto ?? 0) !== 0

/** O que é da pessoa pode vir repetido em todas as linhas dela, ou numa só. */
function reciboDas(linhas: readonly Linha[]): ReciboImportado {
  // The first row with something written in the column wins; if none has it, the cell is empty.
  const celula: Linha = coluna => linhas.find(linha => texto(linha(coluna)))?.(coluna) ?? ''
  const escrito = (coluna: Coluna) => texto(celula(coluna))
  const quantia = (coluna: Coluna) => centavosDaPlanilha(celula(coluna))
  const data = (coluna: Coluna) => dataDaPlanilha(celula(coluna))
  // An empty total of deductions is taken as 0, but an empty total of earnings or an empty net
  // becomes NaN, just like one that can't be read.
  return {
    competencia: competenciaDaPlanilha(celula('competencia')),
    nome: escrito('nome'),
    matricula: escrito('matricula'),
    funcao: escrito('funcao'),
    cbo: escrito('cbo'),
    cpf: comZeros(celula('cpf'), 11),
    cnpj: comZeros(celula('cnpj'), 14),
    departamento: escrito('departamento'),
    banco: escrito('banco'),
    formaPg: escrito('formaPg'),
    admissao: data('admissao'),
    pagamento: data('pagamento'),
    feriasInicio: data('feriasInicio'),
    feriasFim: data('feriasFim'),
    verbas: linhas.map(verbaDa).filter(temValor),
    totalProventos: quantia('totalProventos') ?? Number.NaN,
    totalDescontos: quantia('totalDescontos') ?? 0,
    liquido: quantia('liquido') ?? Number.NaN,
    salarioBase: quantia('salarioBase'),
    baseInss: quantia('baseInss'),
    baseIrrf: quantia('baseIrrf'),
    baseFgts: quantia('baseFgts'),
    fgtsMes: quantia('fgtsMes'),
    dependentesIrrf: /^\d{1,2}$/.test(escrito('dependentesIrrf')) ? Number(escrito('dependentesIrrf')) : null,
    mensagens: distintos(linhas, 'mensagem'),
  }
}

/** Uma linha por verba, cada uma dizendo de quem é. */
export function lerRecibos(planilha: readonly (readonly Celula[])[]): PlanilhaLida {
  const cheias = planilha.filter(celulas => celulas.some(texto))
  const candidatas = cheias.slice(0, LINHAS_ATE_O_CABECALHO).map(lugaresDasColunas)
  const achadas = candidatas.map(lugares => Object.keys(lugares).length)
  // The row with the most recognised titles is the header, and the first one wins a tie. An empty
  // sheet gives -1 here, hence no columns, and the check for missing ones ends the reading.
  const cabecalho = achadas.indexOf(Math.max(...achadas))
  const colunas = candidatas[cabecalho] ?? {}
  const faltam = colunasQueFaltam(colunas)
  // Past this point the name column surely exists, which the `!` on `colunas.nome` depends on.
  if (faltam.length) return { ...NADA_LIDO, colunas, faltam }

  const linhas = cheias.slice(cabecalho + 1).map((celulas): Linha => {
    // A column the sheet lacks looks up index -1 and, like a row that is too short, yields an
    // empty cell.
    return coluna => celulas[colunas[coluna] ?? -1] ?? ''
  })
  const titulo = cheias[cabecalho]![colunas.nome!]
  // A row that repeats the header's own name title is a header printed again, not a person.
  // Footers such as "Total geral" drop out for having no name, CPF or registration.
  const dePessoas = linhas.filter(
    linha => linha('nome') !== titulo && (['nome', 'cpf', 'matricula'] as const).some(coluna => texto(linha(coluna))),
  )
  const porRecibo = agruparPor(dePessoas, linha => DO_RECIBO.map(coluna => texto(linha(coluna))).join('|'))
  // Lines described but without value are counted over the rows of people only, so footers don't
  // inflate the number.
  return {
    colunas,
    faltam,
    totalDeLinhas: linhas.length,
    linhasIgnoradas: linhas.length - dePessoas.length,
    recibos: [...porRecibo.values()].map(reciboDas),
    verbasSemValor: dePessoas.filter(linha => texto(linha('descricao')) && !temValor(verbaDa(linha))).length,
    tiposDoArquivo: distintos(dePessoas, 'tipo'),
  }
}
