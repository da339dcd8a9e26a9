import { createHash } from 'node:crypto'
import { trabalho } from '@nuvem/servidor/trabalhos/trabalho'
import type { Folhas } from '@/data/pdf/servidor/escreverFolhas'
import type { ChaveParaAssinar } from '../../certificado/servidor/assinarPdf'
import { TETO_DE_UM_ENVIO } from '../../envelope/constantes'
import type { NivelDoDocMdp } from '../docMdp'
import type { Carimbo } from './carimbos'
import type { ArquivoParaJuntar } from './juntarDocumentos'

export interface ParaSelar {
  titulo: string
  /** Em nome de quem sai o PDF. */
  empresa: string
  arquivos: ArquivoParaJuntar[]
  carimbos: Carimbo[]
  registro: Folhas
  /** O caminho → a assinatura desenhada. */
  desenhos: ReadonlyMap<string, Uint8Array>
  /** O arquivo que as pessoas assinaram com certificado. */
  digital: Uint8Array | null
  lacre: (ChaveParaAssinar & { motivo: string; docMdp: NivelDoDocMdp }) | null
}

export interface PdfPronto {
  bytes: Uint8Array
  /** SHA-256 em hexadecimal. */
  hash: string
}

/** O PDF final: os documentos com as assinaturas no lugar, o relatório e o lacre por cima de tudo. */
export default trabalho(async (pedido: ParaSelar): Promise<{ final: PdfPronto; digital: PdfPronto | null }> => {
  const { titulo, empresa, arquivos, carimbos, registro, desenhos, digital, lacre } = pedido
  // Abrir o leitor de PDF pesa: só a linha que sela o carrega.
  const { juntarDocumentos } = await import('./juntarDocumentos')
  const { porLetras } = await import('@/data/pdf/servidor/letras')
  const { porCarimbos } = await import('./carimbos')
  const { escreverFolhas } = await import('@/data/pdf/servidor/escreverFolhas')
  const { assinadorDaChave, assinarPdf } = await import('../../certificado/servidor/assinarPdf')

  const fechar = async (bytes: Uint8Array, docMdp?: NivelDoDocMdp): Promise<PdfPronto> => {
    const fechado = lacre ? await assinarPdf(bytes, assinadorDaChave(lacre), { motivo: lacre.motivo, docMdp }) : bytes
    return { bytes: fechado, hash: createHash('sha256').update(fechado).digest('hex') }
  }
  const { pdf, paginas } = await juntarDocumentos(arquivos)
  const letras = await porLetras(pdf)
  porCarimbos(pdf, letras, paginas, carimbos)
  escreverFolhas(pdf, letras, registro, desenhos)
  pdf.setMetadata({ title: titulo, author: empresa, creator: empresa })
  return {
    final: await fechar(await pdf.save({ subsetFonts: true }), lacre?.docMdp),
    digital: digital && (await fechar(digital)),
  }
}, TETO_DE_UM_ENVIO)
