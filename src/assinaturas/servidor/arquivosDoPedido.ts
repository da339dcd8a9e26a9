import { buffer } from 'node:stream/consumers'
import { recusa } from '@nuvem/comum/erros'
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import { tamanhoMaximoPorArquivo } from '../envelope/constantes'
import { problemaDoPdf } from '../envelope/pdf'
import type { DocumentoDoEnvelope, ModeloDeAssinatura, PedidoDeEnvelope } from '../tipos'
import { pastaDoEnvelope } from './caminhos'

export interface QuemCria {
  ambiente: string
  uid: string
  nome: string
}

const ARQUIVO = /^orgs\/([^/]+)\/assinaturas\/(rascunhos\/([^/]+)|modelos(?:\/[^/]+)*)\/([\w-]{1,64})\.pdf$/

/** Só o rascunho de quem pede, ou o PDF de um modelo deste ambiente: outro caminho abriria o documento de alguém. */
async function podeUsar({ banco }: Meios, { ambiente, uid }: QuemCria, caminho: string): Promise<boolean> {
  const [, org, pasta, dono] = ARQUIVO.exec(caminho) ?? []
  if (org !== ambiente) return false
  if (pasta?.startsWith('rascunhos/')) return dono === uid
  const [modelo] = await banco.buscar<ModeloDeAssinatura>(`orgs/${ambiente}/assinaturas_modelos`, {
    filtros: [['pdf.caminho', '==', caminho]],
    limite: 1,
  })
  return !!modelo
}

export const ehRascunho = (caminho: string): boolean => caminho.includes('/assinaturas/rascunhos/')

const emHexadecimal = (resumo = '') => Buffer.from(resumo, 'base64url').toString('hex')

/** Confere cada PDF e copia-o para a pasta do documento: o que se assina já não depende do rascunho. */
export async function copiarArquivos(
  meios: Meios,
  quem: QuemCria,
  envelopeId: string,
  documentos: PedidoDeEnvelope['documentos'],
): Promise<DocumentoDoEnvelope[]> {
  const copiados: DocumentoDoEnvelope[] = []
  for (const { rascunhoCaminho, nome } of documentos) {
    const id = ARQUIVO.exec(rascunhoCaminho)?.[4]
    if (!id || !(await podeUsar(meios, quem, rascunhoCaminho)))
      throw recusa(`"${nome}" não é um arquivo deste envio. Escolha o PDF de novo.`)
    if (copiados.some(outro => outro.id === id)) throw recusa(`"${nome}" está duas vezes neste envio.`)
    const guardado = await meios.arquivos.ler(rascunhoCaminho).catch(() => {
      throw recusa(`"${nome}" não chegou inteiro. Envie o arquivo de novo.`)
    })
    const bytes = await buffer(await meios.arquivos.abrir(guardado))
    if (bytes.length > tamanhoMaximoPorArquivo) throw recusa(`"${nome}" é grande demais para um envio.`)
    const lido = await meios.trabalhos.fazer<typeof import('./lerPdf.trabalho')>(
      'lerPdf',
      { bytes: new Uint8Array(bytes) },
      { ambiente: quem.ambiente },
    )
    const problema = problemaDoPdf(nome, lido)
    if (problema) throw recusa(problema)
    const caminho = `${pastaDoEnvelope(quem.ambiente, envelopeId)}/${id}.pdf`
    const { resumo, tamanho } = await meios.arquivos.guardar({ caminho, bytes, porUid: quem.uid })
    copiados.push({ id, nome, caminho, paginas: lido.paginas, bytes: tamanho, hashOriginal: emHexadecimal(resumo) })
  }
  return copiados
}
