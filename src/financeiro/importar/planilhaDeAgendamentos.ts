/*
 * Turns the cells of an exported spreadsheet into rows ready to import, along with warnings for
 * whoever checks them. `lerPlanilhaDeAgendamentos` finds the heading, maps its columns to fields,
 * examines whole columns for date and number habits, and only then reads row by row through
 * `lerLinha`. A row without a usable due date or amount is skipped with its reason; a bad optional
 * date only leaves that field empty. Each accepted row gets a key derived from its content, by
 * which a later import can recognise it.
 */
import { type Dia, ehDiaIso, montarDia, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { type Celula, centavosDaCelula } from '@/data/planilha/celula'
import { avisoDoMesAntesDoDia } from '@/data/planilha/mesAntesDoDia'
import { normalizarTexto, palavras, textoAparado } from '@/data/texto/basico'

/** O sistema financeiro cuja exportação se lê: fica em `importacao.origem` e no começo de cada chave. */
export const ORIGEM_DA_IMPORTACAO = 'nibo'
export const SISTEMA_DE_ORIGEM = ORIGEM_DA_IMPORTACAO.toUpperCase()
export const NOTA_DA_IMPORTACAO = `Importado do ${SISTEMA_DE_ORIGEM}`

/**
 * Names are written without accents or capitals because headings are normalised before the
 * comparison. Within a field the earlier name is preferred, and between fields the order here
 * decides who claims a column first.
 */
export const COLUNAS_DA_PLANILHA = {
  vencimento: ['vencimento', 'data de vencimento', 'dt vencimento'],
  valor: ['valor'],
  descricao: ['descricao', 'historico', 'observacao'],
  referencia: ['referencia'],
  previsto: ['previsto para', 'previsto'],
  valorAberto: ['valor em aberto', 'em aberto'],
  contraparte: [
    'nome do contato',
    'stakeholder',
    'fornecedor/cliente',
    'fornecedor',
    'cliente',
    'favorecido',
    'pagador',
    'nome',
    'contato',
  ],
  categoria: ['categoria', 'plano de contas'],
  centroCusto: ['centro de custo', 'centro custo'],
  conta: ['conta bancaria', 'conta corrente', 'banco', 'conta'],
  competencia: ['competencia', 'data de competencia', 'mes de referencia'],
  pagamento: [
    'data de pagamento',
    'data pag/rec/transferencia',
    'data pag',
    'pagamento',
    'data de quitacao',
    'quitacao',
    'data de recebimento',
    'recebimento',
    'baixa',
  ],
  status: ['status', 'situacao'],
  documento: ['cpf/cnpj', 'cnpj', 'cpf'],
  detalhamento: ['detalhamento'],
  coligada: ['coligada', 'empresa'],
}

/**
 * Singular forms are enough: a final "s" is removed before the lookup, so "PAGAS" is found as
 * "paga".
 */
const PALAVRAS_DE_PAGO = ['pago', 'paga', 'quitado', 'quitada', 'recebido', 'recebida', 'conciliado', 'liquidado']

const LINHAS_ATE_O_CABECALHO = 12
/**
 * Spreadsheet serial of 1970-01-01; subtracting it turns a serial into days since that date.
 */
const SERIAL_DE_1970 = 25_569

type Campo = keyof typeof COLUNAS_DA_PLANILHA
type Lida = Celula | null | undefined

export interface LinhaImportada {
  linha: number
  descricao: string
  /**
   * Always positive; a minus or parentheses in the sheet survive only in `sinalNegativo`.
   */
  valorCentavos: number
  vencimentoISO: Dia
  competenciaISO: Dia | null
  /** Só o tem a que já se pagou. */
  pagamentoISO: Dia | null
  previstoISO: Dia | null
  pago: boolean
  contraparte: string
  referencia: string | null
  documento: string | null
  empresaTexto: string | null
  categoriaTexto: string | null
  centroCustoTexto: string | null
  contaTexto: string | null
  sinalNegativo: boolean
  observacao: null
  /**
   * Unique within one sheet, since repeated rows receive a numbered suffix.
   */
  chave: string
}

export interface PlanilhaLida {
  linhas: LinhaImportada[]
  avisos: string[]
  colunas: Partial<Record<Campo, string | null>>
}

const comparavel = (celula: Lida) => normalizarTexto(celula).trim()

/** Primeiro os nomes iguais: senão a conta do banco sairia do "Nome do contato", que a contém. */
function mapearColunas(cabecalho: readonly Lida[]) {
  const titulos = cabecalho.map(comparavel)
  const mapa: Partial<Record<Campo, number>> = {}
  const campos = Object.entries(COLUNAS_DA_PLANILHA) as [Campo, string[]][]
  const achar = (combina: (titulo: string, nome: string) => boolean) => {
    for (const [campo, aceitos] of campos) {
      // Recalculated for every field, so a column claimed a moment ago in the same pass is already
      // out of reach.
      const deOutro = new Set(Object.values(mapa))
      const coluna = aceitos
        .map(nome => titulos.findIndex((titulo, i) => !deOutro.has(i) && combina(titulo, nome)))
        .find(lugar => lugar >= 0)
      // `??=` keeps the column found by exact name when the looser second pass comes to the same
      // field.
      if (coluna !== undefined) mapa[campo] ??= coluna
    }
  }
  achar((titulo, nome) => titulo === nome)
  achar((titulo, nome) => titulo.includes(nome))
  const nomes: PlanilhaLida['colunas'] = Object.fromEntries(
    campos.map(([campo]) => [campo, campo in mapa ? textoAparado(cabecalho[mapa[campo]!]) : null]),
  )
  // `nomes` keeps the headings as written, for the messages, with null for fields that have no
  // column.
  return { mapa, nomes }
}

export function lerDataDaPlanilha(celula: Lida): Dia | null {
  if (typeof celula === 'number')
    return celula > 20_000 && celula < 80_000 ? somarDias('1970-01-01', Math.floor(celula) - SERIAL_DE_1970) : null
  const texto = textoAparado(celula)
  // The pattern is open at the end, so a time after the date is ignored. Two-digit years belong to
  // the 2000s: 5/3/24 is 2024-03-05. Text of another shape is tried as an ISO date by its first
  // ten characters.
  const [, dia, mes, ano] = /^(\d{1,2})\/(\d{1,2})\/(\d{2,4})/.exec(texto) ?? []
  const lido = ano
    ? montarDia(Number(ano) + (ano.length === 2 ? 2000 : 0), Number(mes), Number(dia))
    : texto.slice(0, 10)
  // Calendar check: 31/02/2024 has the right shape but ends as null.
  return ehDiaIso(lido) ? lido : null
}

/**
 * Proof that a column uses commas for thousands, as in "1,250.00"; `SO_MILHARES` describes cells
 * such as "12,500", which are ambiguous without that proof.
 */
const MILHARES_E_CENTAVOS = /\d,\d{3}\.\d/
const SO_MILHARES = /^\d{1,3}(,\d{3})+$/

/**
 * Returns null for what cannot be read, but a legible zero comes back as 0 cents, and it is up to
 * the caller to refuse it. Numeric cells skip all the text rules.
 */
export function lerValorDaPlanilha(
  celula: Lida,
  virgulaNosMilhares = false,
): { centavos: number; negativo: boolean } | null {
  if (typeof celula === 'number')
    return Number.isFinite(celula) ? { centavos: centavosDaCelula(Math.abs(celula)), negativo: celula < 0 } : null
  const texto = textoAparado(celula).replace(/R\$|\s/gi, '')
  const semSinal = texto.replace(/[()+-]/g, '')
  // Parentheses are the accounting way to write a negative, so "(1.234,56)" counts like
  // "-1.234,56". It is tested on the text that still has its signs.
  const negativo = /^-|^\(.*\)$/.test(texto)
  // Só com pontos, "1.234" tem milhares e "1234.567" é uma conta com todas as casas.
  if (/^[\d.]*\d$/.test(semSinal)) return { centavos: centavosDaCelula(semSinal), negativo }
  // Em "12,500.00" a vírgula, que vem antes do ponto, separa os milhares.
  const comPonto = /,.*\.\d+$/.test(semSinal) || (virgulaNosMilhares && SO_MILHARES.test(semSinal))
  // "1.234,56" becomes 1234.56. "12,500" becomes 12500 when the column uses commas for thousands,
  // and otherwise 12.5, that is 1250 cents. Only the first comma turns into a point, so a text
  // with two decimal commas is not a number and gives null.
  const numero = comPonto ? semSinal.replaceAll(',', '') : semSinal.replaceAll('.', '').replace(',', '.')
  if (!numero || !Number.isFinite(Number(numero))) return null
  return { centavos: centavosDaCelula(Number(numero)), negativo }
}

/**
 * Overrules any paid word: "Não pago" and "Pago parcialmente" both contain "pago" but still leave
 * something owing.
 */
const dizQueAindaDeve = (status: string) =>
  palavras(status).some(palavra => palavra === 'nao' || palavra.startsWith('parcia'))

/** Palavras inteiras: "A pagar" contém "paga". */
const dizQueFoiPago = (status: string) =>
  !dizQueAindaDeve(status) && palavras(status).some(palavra => PALAVRAS_DE_PAGO.includes(palavra.replace(/s$/, '')))

function chaveDaLinhaImportada(
  linha: Pick<LinhaImportada, 'vencimentoISO' | 'valorCentavos' | 'contraparte' | 'descricao'>,
): string {
  const { vencimentoISO, valorCentavos } = linha
  // These four parts are the identity of a row. Changing them, their order or the calculation
  // would give new keys to rows already imported, and the same file would no longer be recognised.
  const texto = [vencimentoISO, valorCentavos, comparavel(linha.contraparte), comparavel(linha.descricao)].join('|')
  let resumo = 0
  for (let i = 0; i < texto.length; i++) resumo = (Math.imul(resumo, 31) + texto.charCodeAt(i)) | 0
  // `>>> 0` makes the 32-bit result unsigned, so its base 36 text has no minus sign. The amount is
  // added after it, so rows that differ in amount cannot share a key even if their hashes
  // coincide.
  return `${ORIGEM_DA_IMPORTACAO}-${(resumo >>> 0).toString(36)}-${valorCentavos}`
}

/** Um texto é o motivo de a linha ser pulada. */
function lerLinha(
  linha: number,
  celula: (campo: Campo) => Lida,
  avisar: (aviso: string) => void,
  virgulaNosMilhares: boolean,
  hoje: Dia,
): LinhaImportada | string {
  const texto = (campo: Campo) => textoAparado(celula(campo))
  const naoExiste = (campo: Campo, nome: string) => `${nome} "${texto(campo)}" não é uma data que existe`
  const diaOpcional = (campo: Campo, nome: string) => {
    const dia = lerDataDaPlanilha(celula(campo))
    // An empty cell is normal and passes in silence; only one with unreadable text earns a
    // warning.
    if (!dia && texto(campo)) avisar(`${naoExiste(campo, nome)} — o campo entrou vazio.`)
    return dia
  }
  const vencimentoISO = lerDataDaPlanilha(celula('vencimento'))
  if (!vencimentoISO) return texto('vencimento') ? naoExiste('vencimento', 'o vencimento') : 'sem data de vencimento'
  // The open amount is used only when the main one is missing or illegible. A readable 0 in
  // `valor` keeps its place and the row is refused below.
  const [valor] = (['valor', 'valorAberto'] as const).flatMap(
    campo => lerValorDaPlanilha(celula(campo), virgulaNosMilhares) ?? [],
  )
  if (!valor?.centavos || !Number.isSafeInteger(valor.centavos)) return 'valor vazio ou ilegível'
  const contraparte = texto('contraparte')
  // The set avoids "Luz — Luz" when both columns say the same.
  const escrita = [...new Set([texto('descricao'), texto('detalhamento')])].filter(Boolean).join(' — ')
  const titulo = {
    vencimentoISO,
    valorCentavos: valor.centavos,
    contraparte,
    descricao: escrita || contraparte || NOTA_DA_IMPORTACAO,
  }
  const competenciaISO = diaOpcional('competencia', 'a competência')
  const diaDePagar = diaOpcional('pagamento', 'a data de pagamento')
  // ISO dates compare correctly as text. A payment dated today has already arrived; only a later
  // one is still to come.
  const porChegar = !!diaDePagar && diaDePagar > hoje
  const pago = (!!diaDePagar && !porChegar) || dizQueFoiPago(texto('status'))
  // The date prevails over the status here: "Pago parcialmente" with a past payment date is
  // recorded as paid in full, hence the warning.
  if (pago && diaDePagar && dizQueAindaDeve(texto('status')))
    avisar(`o status diz "${texto('status')}", mas há data de pagamento — entra como PAGA por inteiro.`)
  if (porChegar && !pago) avisar(`a data de pagamento "${diaBr(diaDePagar)}" ainda não chegou — entra EM ABERTO.`)
  // O que já se pagou não sai do caixa num dia que ainda não chegou.
  const pagamentoISO = pago ? [diaDePagar ?? vencimentoISO, hoje].sort()[0]! : null
  return {
    ...titulo,
    linha,
    competenciaISO,
    pagamentoISO,
    previstoISO: diaOpcional('previsto', 'o "previsto para"') ?? (pago ? null : diaDePagar),
    pago,
    referencia: texto('referencia') || null,
    documento: texto('documento') || null,
    empresaTexto: texto('coligada') || null,
    categoriaTexto: texto('categoria') || null,
    centroCustoTexto: texto('centroCusto') || null,
    contaTexto: texto('conta') || null,
    sinalNegativo: valor.negativo,
    observacao: null,
    chave: chaveDaLinhaImportada(titulo),
  }
}

const COLUNAS_DE_DATA = ['vencimento', 'competencia', 'pagamento', 'previsto'] satisfies Campo[]

/**
 * Both words must appear in the same row, each inside some cell, so "Data de Vencimento" and
 * "Valor (R$)" qualify.
 */
const ehCabecalho = (celulas: readonly Lida[]) =>
  ['vencimento', 'valor'].every(nome => celulas.some(celula => comparavel(celula).includes(nome)))

/**
 * The current day is taken once, so the whole sheet is judged against the same date even if
 * midnight passes meanwhile. Without a heading it returns no rows and a single warning.
 */
export function lerPlanilhaDeAgendamentos(planilha: readonly (readonly Lida[])[], dia = hoje()): PlanilhaLida {
  const cabecalho = planilha.slice(0, LINHAS_ATE_O_CABECALHO).findIndex(ehCabecalho)
  if (cabecalho < 0) {
    const aviso = `Não achei o cabeçalho (procuro uma linha com "Vencimento" e "Valor"). É a exportação de agendamentos do ${SISTEMA_DE_ORIGEM}?`
    return { linhas: [], avisos: [aviso], colunas: {} }
  }
  const { mapa, nomes } = mapearColunas(planilha[cabecalho]!)
  const linhas: LinhaImportada[] = []
  // Column warnings enter the list before any row is read, so they are shown first. For a field
  // with no column, index -1 yields undefined in each row.
  const avisos = COLUNAS_DE_DATA.flatMap(campo => {
    const aviso = avisoDoMesAntesDoDia(planilha.map(celulas => celulas[mapa[campo] ?? -1]))
    return aviso ? `Coluna ${nomes[campo]}: ${aviso}` : []
  })
  // Onde uma célula diz "12,500.00", a vírgula de "12,500" também separa milhares.
  const virgulaNosMilhares = planilha.some(celulas => MILHARES_E_CENTAVOS.test(textoAparado(celulas[mapa.valor ?? -1])))
  const vezes = new Map<string, number>()
  for (const [i, celulas] of planilha.entries()) {
    // Titles above the heading and blank rows are passed over without a warning. The index still
    // counts them, so `i + 1` is the line number seen in the spreadsheet.
    if (i <= cabecalho || !celulas.some(textoAparado)) continue
    const avisar = (aviso: string) => avisos.push(`Linha ${i + 1}: ${aviso}`)
    const lida = lerLinha(i + 1, campo => celulas[mapa[campo] ?? -1], avisar, virgulaNosMilhares, dia)
    if (typeof lida === 'string') {
      avisar(`${lida} — pulada.`)
      continue
    }
    // Equal rows are kept as separate bills: the keys become k, k-2, k-3. The count follows sheet
    // order, so reading the same file again gives the same keys.
    const vez = (vezes.get(lida.chave) ?? 0) + 1
    vezes.set(lida.chave, vez)
    linhas.push(vez === 1 ? lida : { ...lida, chave: `${lida.chave}-${vez}` })
  }
  if (!nomes.contraparte) avisos.push('Não achei a coluna do fornecedor/cliente — os lançamentos entram sem nome.')
  if (!nomes.status && !nomes.pagamento) avisos.push('Sem coluna de status nem de pagamento — tudo entra EM ABERTO.')
  return { linhas, avisos, colunas: nomes }
}

export function resumoDaImportacao(linhas: readonly LinhaImportada[]) {
  const somar = (pagas: boolean) =>
    linhas.reduce((total, { pago, valorCentavos }) => total + (pago === pagas ? valorCentavos : 0), 0)
  const pagos = somar(true)
  const abertos = somar(false)
  // The total is the sum of the two parts, so the three figures agree. With no rows all of them
  // are 0.
  return { total: pagos + abertos, pagos, abertos, qtd: linhas.length }
}
