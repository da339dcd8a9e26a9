/*
 * Turns the cells of a spreadsheet into batch lines. It finds the header, maps the known columns
 * to their positions, and for each filled row below it looks up the person, interprets the type
 * and the amount, and builds the entry. A problem in the header stops the whole file, while a
 * problem in a row refuses that row alone. Functions that interpret cells return a string when
 * they refuse, and that string is the message shown.
 */
import type { OpcaoDeLancamento } from '@/convencoes/rubricas/rubricasLancaveis'
import { emGavetas } from '@/data/empresa/emGavetas'
import { type Celula, centavosDaCelula, textoDaCelula } from '@/data/planilha/celula'
import { soDigitos } from '@/data/texto/basico'
import { recusado } from '../../montagem'
import { type ContextoDoLote, type EntradaDaLinha, lancamentoDaLinha, type PessoaDoMes } from '../lancamentoDaLinha'
import { NATUREZAS_DO_LANCAMENTO, type NaturezaDoLancamento } from '../naturezas'
import { minutosDigitados } from '../textos'
import { type LinhaDoLote, marcarRepetidos, type ResultadoDoLote } from './marcarRepetidos'
import {
  type ColunaDaPlanilha,
  NOMES_DAS_COLUNAS,
  naturezaPeloApelido,
  naturezaPeloNome,
  normalizar,
  rubricaPeloTipo,
} from './nomesDaPlanilha'

/**
 * The header is sought only in this many first rows, which leaves room for a title above it.
 */
const LINHAS_DO_CABECALHO = 10

/**
 * A column that was not found has no key at all; the header checks use "in" and depend on that.
 */
type Lugares = Partial<Record<ColunaDaPlanilha, number>>
/**
 * Reads a cell of the current row by column name, so the functions below need not know positions.
 */
type Celulas = (coluna: ColunaDaPlanilha) => Celula

const texto = (celula: Celula) => textoDaCelula(celula).trim()

/**
 * When a sheet has two accepted names for one column, the order in NOMES_DAS_COLUNAS decides, not
 * the order in the sheet. Position 0 is valid, hence the comparison with zero instead of a
 * truthiness test.
 */
function lugaresDasColunas(linha: readonly Celula[]): Lugares {
  const nomes = linha.map(normalizar)
  return Object.fromEntries(
    Object.entries(NOMES_DAS_COLUNAS)
      .map(([coluna, aceitos]) => [coluna, aceitos.map(nome => nomes.indexOf(nome)).find(lugar => lugar >= 0)])
      .filter(([, lugar]) => lugar !== undefined),
  )
}

/**
 * The type and one way of identifying the person are enough to recognise the row. The other
 * columns are checked afterwards, so their absence gets a message of its own.
 */
const ehCabecalho = (lugares: Lugares) => 'tipo' in lugares && ('cpf' in lugares || 'matricula' in lugares)

/**
 * Null means the header will do. Undefined arrives here when no row was recognised.
 */
function erroDoCabecalho(lugares: Lugares | undefined): string | null {
  if (!lugares)
    return 'Não achei o cabeçalho: a planilha precisa das colunas "CPF" (ou "Matrícula"), "Tipo", "Horas" ou "Valor" e "Motivo". Baixe o modelo.'
  if (!('horas' in lugares || 'valor' in lugares)) return 'Falta a coluna "Horas" ou a coluna "Valor".'
  return 'motivo' in lugares ? null : 'Falta a coluna "Motivo": todo lançamento precisa dele.'
}

/** Nula onde há mais de uma pessoa. */
function pessoasPor(pessoas: readonly PessoaDoMes[], chaveDe: (pessoa: PessoaDoMes) => string) {
  const gavetaDe = emGavetas(() => new Map<string, PessoaDoMes | null>())
  for (const pessoa of pessoas) {
    const chave = chaveDe(pessoa)
    const achadas = gavetaDe(chave)
    const antes = achadas.size
    // Setting a key that is already there does not change the size. The first person with a
    // matrícula takes it from 0 to 1 and stays; the second leaves it at 1, and the value becomes
    // null.
    if (achadas.set(chave, pessoa).size === antes) achadas.set(chave, null)
  }
  // Undefined is nobody, null is more than one; lerLinha gives each its own message.
  return (chave: string) => gavetaDe(chave).get(chave)
}

/**
 * The CPF has priority: when the cell has digits, the matrícula is not tried, even if the CPF
 * finds nobody. People whose CPF does not have 11 digits can be found only by matrícula.
 */
function procuradorDe(pessoas: readonly PessoaDoMes[]) {
  const comCpf = pessoas.filter(({ cpf }) => soDigitos(cpf).length === 11)
  const porCpf = pessoasPor(comCpf, ({ cpf }) => soDigitos(cpf))
  const porMatricula = pessoasPor(pessoas, ({ matricula }) => normalizar(matricula))
  return (celula: Celulas): { achada?: PessoaDoMes | null; procurada: string } => {
    const cpf = celula('cpf')
    const matricula = texto(celula('matricula'))
    // Guardado como número, o CPF perde os zeros da frente.
    const digitos = typeof cpf === 'number' ? String(cpf).padStart(11, '0') : soDigitos(cpf)
    if (digitos) return { achada: porCpf(digitos), procurada: `CPF ${texto(cpf)}` }
    if (matricula) return { achada: porMatricula(normalizar(matricula)), procurada: `matrícula ${matricula}` }
    return { procurada: 'sem CPF nem matrícula' }
  }
}

/** "12 de março" tem algarismos, e nem por isso é uma quantia. */
const centavosLegiveis = (celula: Celula): number | null =>
  typeof celula === 'number' || /^-?(R\$)?\s*-?[\d.,]*\d$/i.test(celula.trim()) ? centavosDaCelula(celula) : null

const valorIlegivel = (celula: Celula) => `Valor ilegível ("${texto(celula)}") — use 1.234,56.`

/** "11/2026", ou o dia em que a planilha transforma quem digita isso. */
const mesDaCelula = (celula: Celula) =>
  texto(celula).replace(/^(?:\d{2}\/)?(\d{1,2})\/(\d{4})$/, (_, mes, ano) => `${ano}-${mes.padStart(2, '0')}`)

function entradaDaRubrica(opcao: OpcaoDeLancamento, empresaId: string, celula: Celulas): EntradaDaLinha | string {
  const valorDigitadoCentavos = centavosLegiveis(celula('valor'))
  // Sem esta recusa, a rubrica de valor fixo lançaria o valor padrão no lugar do que se quis escrever.
  if (opcao.modo === 'fixo' && valorDigitadoCentavos === null && texto(celula('valor')))
    return valorIlegivel(celula('valor'))
  // "12,5%" and "12,5" both go on as "12,5".
  const percentual = texto(celula('percentual')).replace('%', '')
  // For a rubrica the "horas" column carries the quantity, still as text; it is not converted to
  // minutes here.
  return {
    natureza: opcao.natureza,
    rubrica: { opcao, empresaId, valorDigitadoCentavos, quantidade: texto(celula('horas')), percentual },
  }
}

/**
 * The unit of the natureza decides which column is read: "horas" becomes minutes, and a natureza
 * without a unit takes "valor" in cents.
 */
function entradaDaNatureza(natureza: NaturezaDoLancamento, celula: Celulas): EntradaDaLinha | string {
  const { unidade } = NATUREZAS_DO_LANCAMENTO[natureza]
  if (unidade === 'zerar') return '"Não descontar neste mês" se faz na tela, caso a caso.'
  if (unidade === 'horas') {
    const quantidadeMinutos = minutosDigitados(celula('horas'))
    if (quantidadeMinutos === null) return `Horas ilegíveis ("${texto(celula('horas'))}") — use 3:30, 3,5 ou 3h30.`
    return { natureza, quantidadeMinutos }
  }
  const valorCentavos = centavosLegiveis(celula('valor'))
  if (valorCentavos === null) return valorIlegivel(celula('valor'))
  // "11/2026" and "01/11/2026" both become "2026-11"; text in another shape passes unchanged.
  return { natureza, valorCentavos, referencia: mesDaCelula(celula('referencia')) }
}

/**
 * The order settles ambiguous types: the name of a natureza wins over a company rubrica, and the
 * rubrica wins over an apelido. Moving the apelido up would hide a rubrica written the same way.
 */
function entradaDe(celula: Celulas, empresaId: string, contexto: ContextoDoLote): EntradaDaLinha | string {
  const tipo = texto(celula('tipo'))
  const peloNome = naturezaPeloNome(tipo)
  const opcao = peloNome ? null : rubricaPeloTipo(tipo, empresaId, contexto)
  if (opcao) return entradaDaRubrica(opcao, empresaId, celula)
  const natureza = peloNome ?? naturezaPeloApelido(tipo)
  if (natureza) return entradaDaNatureza(natureza, celula)
  return `Tipo "${tipo}" não reconhecido${contexto.rubricas(empresaId).length ? ' (nem como rubrica liberada da empresa)' : ''}.`
}

export function lerPlanilhaDeLancamentos(
  planilha: readonly (readonly Celula[])[],
  pessoas: readonly PessoaDoMes[],
  contexto: ContextoDoLote,
): ResultadoDoLote & { erroDoArquivo: string | null } {
  const candidatas = planilha.slice(0, LINHAS_DO_CABECALHO).map(lugaresDasColunas)
  // With no header this is -1, the next line yields undefined, and erroDoCabecalho answers for it.
  const cabecalho = candidatas.findIndex(ehCabecalho)
  const lugares = candidatas[cabecalho]
  const erroDoArquivo = erroDoCabecalho(lugares)
  // Passing an empty list keeps the result in the same shape, with no lines, beside the error.
  if (!lugares || erroDoArquivo) return { ...marcarRepetidos([], contexto), erroDoArquivo }

  // The indexes of people are built once and serve all the rows.
  const procurar = procuradorDe(pessoas)
  function lerLinha(celula: Celulas, linha: number): LinhaDoLote {
    const { achada: pessoa, procurada } = procurar(celula)
    if (!pessoa) {
      const erro =
        pessoa === null
          ? 'Está em mais de uma ficha — lance pela tela.'
          : 'Não está na folha deste mês (desta empresa).'
      return { linha, pessoa: { id: '', nome: procurada }, ...recusado(erro) }
    }
    // The person comes first because the company decides which rubricas the type may name.
    const entrada = entradaDe(celula, pessoa.empresaId ?? '', contexto)
    if (typeof entrada === 'string') return { linha, pessoa, ...recusado(entrada) }
    return { linha, pessoa, ...lancamentoDaLinha(pessoa, { descricao: texto(celula('motivo')), ...entrada }, contexto) }
  }

  const linhas = planilha.flatMap((celulas, i) =>
    i > cabecalho && celulas.some(texto) ? lerLinha(coluna => celulas[lugares[coluna] ?? -1] ?? '', i + 1) : [],
  )
  // Refused lines count as lines: the file error appears only when no filled row follows the
  // header.
  return {
    ...marcarRepetidos(linhas, contexto),
    erroDoArquivo: linhas.length ? null : 'A planilha não tem nenhuma linha de lançamento.',
  }
}
