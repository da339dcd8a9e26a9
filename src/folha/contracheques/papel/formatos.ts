/*
 * Turns raw values of the document into text for the page: amounts in cents, dates, periods, and
 * the addresses of the logo and the QR image. The formatters accept unknown input and answer with
 * an empty text or a dash instead of failing, which lets the drawings test the result and skip a
 * label. The two address functions answer null for whatever they do not accept.
 */
import { ehMes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { competenciaPorExtenso, diaBr } from '@/data/calendario/textos'
import { ehImagemEmDados, escaparHtml } from '@/data/papel/html'
import { emLista } from '@/data/texto/basico'
import { formatarCentavosSemMoeda } from '@/data/texto/dinheiro'
import { type DocumentoDePagamento, ehDocumentoAnual } from '../documento'

export interface OpcoesDoContracheque {
  mostrarCpf?: boolean
  mostrarFgts?: boolean
  qr?: boolean
  cssExtra?: string
}

/**
 * `Number.isFinite` does not convert, so null and numeric strings give '' just as NaN does. 451021
 * becomes "4.510,21".
 */
export const quantia = (centavos: unknown): string =>
  Number.isFinite(centavos) ? formatarCentavosSemMoeda(centavos as number) : ''

/**
 * For table columns where a zero should be a blank cell.
 */
export const quantiaSeHouver = (centavos: unknown): string => (centavos ? quantia(centavos) : '')

/**
 * Unlike `quantia`, marks a missing amount with a dash; zero is still shown as money.
 */
export const dinheiro = (centavos: unknown): string => (Number.isFinite(centavos) ? `R$ ${quantia(centavos)}` : '—')

/** O dia como está escrito, sem fuso. */
export const dataEscrita = (texto: unknown): string => (typeof texto === 'string' ? diaBr(texto.slice(0, 10)) : '')

/** O dia do pagamento ou, se foram vários, o que se recebeu em cada um. */
export const quandoSePagou = (
  { pagamento, partesDoPagamento = [] }: Pick<DocumentoDePagamento, 'pagamento' | 'partesDoPagamento'>,
  emDinheiro: (centavos: number) => string = dinheiro,
): string =>
  partesDoPagamento.length > 1
    ? emLista(partesDoPagamento.map(({ em, centavos }) => `${emDinheiro(centavos)} em ${dataEscrita(em)}`))
    : dataEscrita(pagamento?.data)

/** "crédito em 04/12/2026", ou "crédito de R$ 4.510,21 em 04/12/2026 e R$ 81,06 em 30/12/2026". */
export const creditoDoPagamento = (doc: DocumentoDePagamento): string => {
  // Without a payment date there is no text at all, even if parts are listed.
  const quando = doc.pagamento?.data && quandoSePagou(doc)
  return quando ? `crédito ${doc.partesDoPagamento ? 'de' : 'em'} ${quando}` : ''
}

/**
 * "2026-02" gives "01/02/2026 a 28/02/2026"; anything that is not a month gives ''.
 */
export const periodoDaCompetencia = (mes: unknown): string =>
  ehMes(mes) ? `${diaBr(`${mes}-01`)} a ${diaBr(ultimoDiaDoMes(mes))}` : ''

export const anoDoDocumento = ({ competencia }: DocumentoDePagamento): string => String(competencia ?? '').slice(0, 4)

export const competenciaDoDocumento = (doc: DocumentoDePagamento): string =>
  ehDocumentoAnual(doc) ? anoDoDocumento(doc) : competenciaPorExtenso(doc.competencia)

/**
 * The result is already escaped markup, so it must not be escaped again.
 */
export const ouTraco = (texto: unknown): string => escaparHtml(texto) || '—'

/**
 * An embedded image may come broken over several lines, so its whitespace is removed before the
 * test. Any other logo must be an https address without spaces, quotes, angle brackets or
 * parentheses.
 */
export function enderecoDoLogo(logo: unknown): string | null {
  const texto = typeof logo === 'string' ? logo.trim() : ''
  const semEspacos = texto.replace(/\s/g, '')
  if (ehImagemEmDados(semEspacos)) return semEspacos
  return /^https:\/\/[^\s"'<>()]+$/i.test(texto) ? texto : null
}

const PROIBIDO_NO_QR = /<script|\bon[a-z]+\s*=|javascript:|<foreignObject|href\s*=/i

/** Vai como imagem, e não como marcação: o que escapar à lista não chega a ser parte da página. */
export function enderecoDoQr(svg: unknown): string | null {
  const texto = typeof svg === 'string' ? svg.trim() : ''
  if (!/^<svg[\s>]/.test(texto) || PROIBIDO_NO_QR.test(texto)) return null
  // A browser needs the namespace to draw an SVG loaded as an image, though not one written
  // inline.
  const inteiro = texto.includes('xmlns=') ? texto : texto.replace('<svg', '<svg xmlns="http://www.w3.org/2000/svg"')
  // `btoa` fails on characters above 255, so the text is first turned into UTF-8 bytes, one
  // character per byte.
  return `data:image/svg+xml;base64,${btoa(Array.from(new TextEncoder().encode(inteiro), byte => String.fromCharCode(byte)).join(''))}`
}
