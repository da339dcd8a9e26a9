/*
 * Reads the text of a bank's CNAB 240 return into plain data, and explains return lines that match
 * no Pix here. The text is cut into fixed-width records, from which come one header and the detail
 * segments: A gives the payment, B may supply the document A lacks. Dates, amounts and documents
 * go through small field readers that answer null, zero or empty text instead of throwing. The
 * label read from each payment is later decoded into file number and position, and compared with
 * the known remessas by number, bank and company.
 */
import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { nomeDoBanco } from '@/data/tabelas/bancos'
import { limparDocumento } from '@/data/texto/documento'
import type { RemessaDeEvento } from '../tiposDaNoite'
import { situacaoDasOcorrencias, type VeredictoDoBanco } from './ocorrenciasDoBanco'

const LARGURA = 240
/** Abaixo disto, um texto sem quebra de linha é um registro só. */
const DOIS_REGISTROS = 480

export interface PixDoRetorno extends VeredictoDoBanco {
  /** A etiqueta que a remessa escreveu. */
  seuNumero: string
  nome: string
  cpf: string
  valorCentavos: number
  /**
   * Read from its own field, apart from the amount ordered; it is zero when the bank left that
   * field blank.
   */
  valorRealCentavos: number
  dataRealISO: Dia | null
  ocorrencias: string[]
}

export interface ArquivoDeRetorno {
  bancoCodigo: string
  bancoNome: string
  /** O CNPJ de quem paga, só com letras e números. */
  cnpjPagador: string
  ehRetorno: boolean
  dataArquivoISO: Dia | null
  /**
   * Local date and time with no zone; null whenever the file's date is not valid, even if the hour
   * is.
   */
  geradoEmISO: string | null
  pagamentos: PixDoRetorno[]
}

/** As posições são as do leiaute, a partir de 1. */
const campo = (registro: string, de: number, ate: number): string => registro.slice(de - 1, ate)
/**
 * The field has no decimal separator, so its digits are already centavos: 000000000012345 is
 * 12345, or R$ 123,45.
 */
const centavos = (texto: string): number => Number(texto.replace(/\D/g, '')) || 0

/**
 * Turns day, month, year into ISO: 14122026 becomes 2026-12-14. Anything without exactly eight
 * digits, or that is no real day, gives null.
 */
function diaDoCampo(texto: string): Dia | null {
  const digitos = texto.replace(/\D/g, '')
  const dia = `${digitos.slice(4, 8)}-${digitos.slice(2, 4)}-${digitos.slice(0, 2)}`
  return digitos.length === 8 && ehDiaIso(dia) ? dia : null
}

/**
 * 093015 becomes 09:30:15. A blank or impossible hour falls back to midnight, so a good date is
 * not lost with it.
 */
function horaDoCampo(texto: string): string {
  const partes = /^(\d{2})(\d{2})(\d{2})$/.exec(texto)?.slice(1) ?? []
  const vale = partes.length === 3 && Number(partes[0]) < 24 && Number(partes[1]) < 60 && Number(partes[2]) < 60
  return vale ? partes.join(':') : '00:00:00'
}

/** Um CPF vem com zeros na frente, até as catorze posições do campo. */
function documentoDoCampo(texto: string): string {
  const documento = limparDocumento(texto)
  // A field of zeros counts as empty, which lets the caller move on to its next source.
  if (!documento.replace(/0/g, '')) return ''
  return documento.length === 14 && documento.startsWith('000') ? documento.slice(3) : documento
}

function registrosDo(texto: string): string[] {
  // Carriage returns go first; otherwise they would count as a column and shift the cuts of a text
  // without line breaks.
  const semRetorno = texto.replaceAll('\r', '')
  const linhas = semRetorno.split('\n').filter(linha => linha.trim())
  const corrido = semRetorno.replaceAll('\n', '')
  // Lines that lost their trailing spaces are filled up to 240 again, so every position exists.
  if (linhas.length > 1 || corrido.length < DOIS_REGISTROS) return linhas.map(linha => linha.padEnd(LARGURA))
  // Only whole records are kept: 730 characters give three, and the last 10 are dropped.
  return Array.from({ length: Math.floor(corrido.length / LARGURA) }, (_, i) =>
    corrido.slice(i * LARGURA, (i + 1) * LARGURA),
  )
}

/** Nunca falha: o que falta vem vazio, e o que o banco não disse não passa por pago. */
export function lerRetornoCnab240(texto: string): ArquivoDeRetorno {
  const registros = registrosDo(texto)
  // Column 8 tells the record type. With no header the empty text makes every header field come
  // out empty, and the details are still read.
  const cabecalho = registros.find(registro => campo(registro, 8, 8) === '0') ?? ''
  const detalhes = registros.filter(registro => campo(registro, 8, 8) === '3')
  const sequencia = (registro: string) => Number(campo(registro, 9, 13))
  // Segment B documents by sequence number, with empty ones removed so that a lookup finds either
  // a usable document or nothing.
  const documentos = new Map(
    detalhes
      .filter(registro => campo(registro, 14, 14) === 'B')
      .map(registro => [sequencia(registro), documentoDoCampo(campo(registro, 19, 32))] as const)
      .filter(([, documento]) => documento),
  )
  const bancoCodigo = campo(cabecalho, 1, 3)
  const dataArquivoISO = diaDoCampo(campo(cabecalho, 144, 151))
  return {
    bancoCodigo,
    bancoNome: nomeDoBanco(bancoCodigo) || `banco ${bancoCodigo}`,
    cnpjPagador: documentoDoCampo(campo(cabecalho, 19, 32)),
    ehRetorno: campo(cabecalho, 143, 143) === '2',
    dataArquivoISO,
    geradoEmISO: dataArquivoISO && `${dataArquivoISO}T${horaDoCampo(campo(cabecalho, 152, 157))}`,
    pagamentos: detalhes
      .filter(registro => campo(registro, 14, 14) === 'A')
      .map((registro): PixDoRetorno => {
        // Ten columns hold up to five two-character codes; blank pairs are discarded, so "00"
        // followed by spaces gives a single code.
        const ocorrencias = (campo(registro, 231, 240).match(/../g) ?? []).filter(codigo => codigo.trim())
        const ordem = sequencia(registro)
        // The document comes from segment A itself, then from a B with the same number, then from
        // the B right after it: an A numbered 7 also looks at 8.
        return {
          seuNumero: campo(registro, 74, 93).trim(),
          nome: campo(registro, 44, 73).trim(),
          cpf: documentoDoCampo(campo(registro, 204, 217)) || documentos.get(ordem) || documentos.get(ordem + 1) || '',
          valorCentavos: centavos(campo(registro, 120, 134)),
          valorRealCentavos: centavos(campo(registro, 163, 177)),
          dataRealISO: diaDoCampo(campo(registro, 155, 162)),
          ocorrencias,
          ...situacaoDasOcorrencias(ocorrencias, bancoCodigo),
        }
      }),
  }
}

const ETIQUETA = /^R(\d{6})P(\d{5})$/

/**
 * R000012P00003 gives file 12, position 3. Any other shape gives null, which means the reference
 * was not written in this format.
 */
export const decodificarEtiqueta = (seuNumero: string): { nsa: number; posicao: number } | null => {
  const [, nsa, posicao] = ETIQUETA.exec(seuNumero) ?? []
  return nsa ? { nsa: Number(nsa), posicao: Number(posicao) } : null
}

type DoArquivo = Pick<ArquivoDeRetorno, 'bancoCodigo' | 'cnpjPagador'>
type RemessaQueSePode = Pick<RemessaDeEvento, 'nsa' | 'bancoCodigo' | 'cnpjPagador'>

/** Os números dos arquivos correm por empresa e banco: duas empresas têm ambas um arquivo 12. */
export const ehDaMesmaConta = (remessa: RemessaQueSePode, { bancoCodigo, cnpjPagador }: DoArquivo): boolean =>
  (!bancoCodigo || remessa.bancoCodigo === bancoCodigo) &&
  (!cnpjPagador || !remessa.cnpjPagador || remessa.cnpjPagador === cnpjPagador)

/** Por que uma linha do retorno não é de nenhum Pix daqui. */
export function explicarSemDono(seuNumero: string, arquivo: DoArquivo, remessas: readonly RemessaQueSePode[]): string {
  // The checks go from the general to the particular, and each assumes the previous ones passed.
  // The caller must already know that no Pix matches, since the position is quoted here but not
  // looked up.
  if (!seuNumero) return 'o banco não devolveu a referência deste Pix — pagamento feito por fora do sistema?'
  const etiqueta = decodificarEtiqueta(seuNumero)
  if (!etiqueta)
    return `a referência "${seuNumero}" não foi gerada por este sistema — pagamento feito por fora dele ou por outro programa`
  const { nsa, posicao } = etiqueta
  // Several remessas may share a number, so all are kept and then narrowed by bank and by company.
  const comNumero = remessas.filter(remessa => remessa.nsa === nsa)
  if (!comNumero.length)
    return `é do arquivo NSA ${nsa}, que não está registrado aqui (outra conta, outro sistema, ou remessa apagada)`
  // A return with no bank code rules nobody out at this step.
  const doBanco = comNumero.filter(({ bancoCodigo }) => !arquivo.bancoCodigo || bancoCodigo === arquivo.bancoCodigo)
  if (!doBanco.length) return `a remessa NSA ${nsa} registrada aqui é de outro banco — este retorno é de outra conta`
  if (!doBanco.some(remessa => ehDaMesmaConta(remessa, arquivo)))
    return `a remessa NSA ${nsa} registrada aqui é de outra empresa — este retorno é de outra conta`
  return `a remessa NSA ${nsa} existe, mas não tem o Pix da posição ${posicao} — confira se é retorno de outra conta com o mesmo número de arquivo`
}
