/*
 * Distributes finished drawings over sheets of paper or phone cards. A pagination is made by
 * giving `porFolha`, `emDuasVias` or `noCelular` a drawing; the result takes the documents and
 * options and returns the page body. On the way, `comAResposta` adds the person's reply where the
 * drawing lacks it. `loteDoPosto` goes further, grouping documents by workplace and putting a
 * delivery cover before each group.
 */
import { agruparPor } from '@/data/empresa/agruparPor'
import { escaparHtml } from '@/data/papel/html'
import { compararTexto } from '@/data/texto/basico'
import type { DocumentoDePagamento } from '../documento'
import { cabecalho, caixa, type Desenho, demonstrativo, recibo, respostaDoPortal, tabela } from './blocos'
import { competenciaDoDocumento, type OpcoesDoContracheque, ouTraco } from './formatos'

/** O corpo da página: os documentos, repartidos em folhas. */
export type Paginacao = (docs: readonly DocumentoDePagamento[], opcoes: OpcoesDoContracheque) => string

const CORTE = caixa('corte', '<span>corte</span>')

/** Com mais verbas do que isto, a letra diminui para que o documento continue no seu pedaço da folha. */
const VERBAS_FOLGADAS: Record<number, number> = { 1: 12, 2: 6, 3: 12 }

/**
 * With two to a sheet, six items keep the normal letter and seven make it tight. For a capacity
 * missing from the table, `?? verbas` compares the count with itself, so the letter is never
 * reduced.
 */
const folha = (partes: readonly string[], cabem = 1, verbas = 0): string =>
  `<section class="folha cabem-${cabem}${verbas > (VERBAS_FOLGADAS[cabem] ?? verbas) ? ' apertada' : ''}">${partes.map(parte => `<article>${parte}</article>`).join(CORTE)}</section>`

/** O desenho sem lugar para a assinatura leva a resposta da pessoa na última linha. */
function comAResposta(desenho: Desenho, doc: DocumentoDePagamento, opcoes: OpcoesDoContracheque): string {
  // The search is for the exact markup of the reply, so a drawing that already printed it does not
  // get it twice. An empty reply counts as found and changes nothing.
  const papel = desenho(doc, opcoes)
  const resposta = respostaDoPortal(doc)
  return papel.includes(resposta) ? papel : papel + resposta
}

export const porFolha =
  (cabem: number, desenho: Desenho): Paginacao =>
  (docs, opcoes) => {
    const partes = docs.map(doc => comAResposta(desenho, doc, opcoes))
    // Five documents at two per sheet give three sheets, starting at 0, 2 and 4; the last holds
    // one.
    const folhas = Array.from({ length: Math.ceil(partes.length / cabem) }, (_, i) => i * cabem)
    return folhas
      .map(inicio => {
        // The letter size belongs to the sheet, so its longest document decides for all of them.
        // `docs` and `partes` share the same indexes.
        const verbas = docs.slice(inicio, inicio + cabem).map(doc => doc.verbas.length)
        return folha(partes.slice(inicio, inicio + cabem), cabem, Math.max(...verbas))
      })
      .join('')
  }

/**
 * Each document is repeated next to itself, as a, a, b, b, so both copies fall on the same sheet.
 */
export const emDuasVias =
  (desenho: Desenho): Paginacao =>
  (docs, opcoes) =>
    porFolha(2, desenho)(
      docs.flatMap(doc => [doc, doc]),
      opcoes,
    )

export const noCelular =
  (desenho: Desenho): Paginacao =>
  (docs, opcoes) =>
    docs.map(doc => `<section class="folha celular">${comAResposta(desenho, doc, opcoes)}</section>`).join('')

/**
 * Needs at least one document, because the heading and the period are taken from the first.
 */
function capaDoPosto(posto: string, docs: readonly DocumentoDePagamento[]): string {
  const primeiro = docs[0]!
  const protocolo = docs.map(({ pessoa }) => [ouTraco(pessoa.nome), ouTraco(pessoa.matricula), '____/____/______', ''])
  return [
    cabecalho(primeiro, { titulo: 'Lote de contracheques' }),
    `<h1>${escaparHtml(posto)}</h1>`,
    `<p>${docs.length} contracheque(s) · ${escaparHtml(competenciaDoDocumento(primeiro))}</p>`,
    caixa('assinatura', '<span>Supervisor responsável pela entrega:</span>', caixa('risco')),
    tabela(['Colaborador', 'Matrícula', 'Data da entrega', 'Assinatura ou digital'], protocolo, 0, 'protocolo'),
  ].join('')
}

const comRecibo = porFolha(1, (doc, opcoes) => demonstrativo(doc, opcoes) + recibo(doc))

export const loteDoPosto: Paginacao = (docs, opcoes) =>
  [...agruparPor(docs, ({ lote, pessoa }) => lote || pessoa.posto || 'Sem local de trabalho')]
    .map(([posto, doPosto]) => {
      // The cover and the payslips use this same sorted list, so the signatures follow the order
      // of the pile. `toSorted` leaves the group itself unchanged.
      const porNome = doPosto.toSorted((a, b) => compararTexto(a.pessoa.nome, b.pessoa.nome))
      return folha([capaDoPosto(posto, porNome)]) + comRecibo(porNome, opcoes)
    })
    .join('')
