/*
 * Prepares attachments in the browser, in both directions. On the way out, the first bytes of the
 * chosen file decide its path: a PDF goes through unchanged if it fits the limit, and anything
 * else is redrawn as a JPEG small enough to send. On the way in, base64 becomes a typed object URL
 * for the page to display.
 */
import { desenharReduzida, lerComoDataUrl } from '@/data/aparelho/fotos'
import { tamanhoEmTexto } from '@/data/arquivos/tamanho'
import { tipoPelosBytes } from '@/data/arquivos/tipoPelosBytes'

export const LIMITE_DO_ARQUIVO = 2 * 1024 * 1024

export interface ArquivoPreparado {
  nome: string
  tipo: 'application/pdf' | 'image/jpeg'
  base64: string
  bytes: number
}

/**
 * Tried from top to bottom, so the first result that fits is also the largest.
 */
const TENTATIVAS = [
  [1800, 0.82],
  [1400, 0.75],
  [1000, 0.7],
] as const

/** Um JPEG em fundo branco, o maior que caiba no limite. */
async function reduzirFoto(arquivo: Blob): Promise<Blob> {
  for (const [lado, qualidade] of TENTATIVAS) {
    const tela = await desenharReduzida(arquivo, lado, '#fff')
    const foto = await new Promise<Blob | null>(pronto => tela.toBlob(pronto, 'image/jpeg', qualidade))
    // toBlob gives null when it can't encode; that counts as a miss and the next, smaller size is
    // tried.
    if (foto && foto.size <= LIMITE_DO_ARQUIVO) return foto
  }
  throw new Error('A foto não coube no limite.')
}

const emBase64 = async (bytes: Blob): Promise<string> => {
  const escrito = await lerComoDataUrl(bytes).catch(() => {
    throw new Error('Não consegui ler o arquivo.')
  })
  // A data URL is a header, a comma and the base64, whose alphabet has no comma.
  return escrito.split(',')[1] ?? ''
}

/** A foto ou o PDF como se manda; a frase do erro é para quem escolheu o arquivo. */
export async function prepararArquivo(arquivo: File): Promise<ArquivoPreparado> {
  const inicio = await arquivo
    .slice(0, 8)
    .arrayBuffer()
    .catch(() => {
      throw new Error('Não deu para ler este arquivo. Escolha de novo ou tire a foto agora.')
    })
  const tipo = tipoPelosBytes(new Uint8Array(inicio))
  if (tipo === 'application/pdf') {
    if (arquivo.size > LIMITE_DO_ARQUIVO)
      throw new Error(`Este PDF tem ${tamanhoEmTexto(arquivo.size)} e o limite é 2 MB. Mande uma foto da página.`)
    const nome = arquivo.name.slice(0, 80) || 'documento.pdf'
    return { nome, tipo, base64: await emBase64(arquivo), bytes: arquivo.size }
  }
  // Unrecognised bytes still go on when the browser calls the file an image, since drawing it may
  // work.
  if (!tipo && !arquivo.type.startsWith('image/'))
    throw new Error('Este tipo de arquivo não entra aqui. Mande uma foto ou um PDF.')
  try {
    const foto = await reduzirFoto(arquivo)
    // "praia.heic" becomes "praia.jpg"; ".heic" leaves nothing and becomes "foto.jpg".
    const base = arquivo.name.replace(/\.[^.]*$/, '') || 'foto'
    return { nome: `${base.slice(0, 60)}.jpg`, tipo: 'image/jpeg', base64: await emBase64(foto), bytes: foto.size }
  } catch {
    throw new Error('Não deu para abrir esta foto. Tire outra e tente de novo.')
  }
}

const EXTENSOES: Readonly<Record<string, string>> = {
  'application/pdf': 'pdf',
  'image/png': 'png',
  'image/jpeg': 'jpg',
}

export interface AnexoRecebido {
  nome: string
  /** De `URL.createObjectURL`: quem o mostra libera. */
  url: string
  imagem: boolean
}

export function abrirAnexoRecebido({ nome, base64 }: { nome: string; base64: string }): AnexoRecebido {
  // atob yields one character per byte, so each character code is the byte itself.
  const bytes = Uint8Array.from(atob(base64), letra => letra.charCodeAt(0))
  const tipo = tipoPelosBytes(bytes)
  if (!tipo)
    throw Object.assign(new Error('Este arquivo não abre por aqui. Peça outro ao RH.'), { code: 'failed-precondition' })
  return {
    nome: `${nome.replace(/\.[^.]*$/, '') || 'arquivo'}.${EXTENSOES[tipo]}`,
    url: URL.createObjectURL(new Blob([bytes], { type: tipo })),
    imagem: tipo !== 'application/pdf',
  }
}
