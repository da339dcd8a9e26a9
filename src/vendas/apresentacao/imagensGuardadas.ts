import { abrirImagem, tamanhoReduzido } from '@/data/aparelho/fotos'
import { addItem } from '@/data/gravacao/itens'
import { lerDocumentoAtual } from '@/data/gravacao/leituraAnterior'
import { ehImagemDoEstudio, imagemValida } from './imagens'
import { ehId } from './partesDoRegistro'

const COLECAO = 'apresentacoes_imagens'

/** Coleção `apresentacoes_imagens`: os decks só levam o id. Lê-se uma a uma, nunca em lista. */
export interface ImagemDoEstudio {
  id: string
  dataUrl: string
  nome: string
  largura: number
  altura: number
}

const ACEITAS = ['image/png', 'image/jpeg', 'image/webp', 'image/gif']
const LADOS = [1600, 1200, 900]

async function decodificar(arquivo: Blob): Promise<HTMLImageElement> {
  const endereco = URL.createObjectURL(arquivo)
  try {
    return await abrirImagem(endereco)
  } catch (erro) {
    throw new Error('não consegui ler a imagem', { cause: erro })
  } finally {
    URL.revokeObjectURL(endereco)
  }
}

function desenhar(imagem: HTMLImageElement, lado: number, fundo?: string): HTMLCanvasElement {
  const tela = document.createElement('canvas')
  ;[tela.width, tela.height] = tamanhoReduzido(imagem.naturalWidth, imagem.naturalHeight, lado)
  const pincel = tela.getContext('2d')
  if (!pincel) throw new Error('este aparelho não conseguiu preparar a imagem')
  if (fundo) {
    pincel.fillStyle = fundo
    pincel.fillRect(0, 0, tela.width, tela.height)
  }
  pincel.drawImage(imagem, 0, 0, tela.width, tela.height)
  return tela
}

/** A imagem reduzida até caber num registro. O PNG fica PNG enquanto cabe; o resto vira JPEG. */
async function prepararImagem(arquivo: File): Promise<Pick<ImagemDoEstudio, 'dataUrl' | 'largura' | 'altura'>> {
  if (!ACEITAS.includes(arquivo.type)) throw new Error('use uma imagem PNG, JPG ou WebP')
  const imagem = await decodificar(arquivo)
  for (const lado of LADOS) {
    const emPng = arquivo.type === 'image/png' ? desenhar(imagem, lado).toDataURL('image/png') : ''
    // O JPEG não tem transparência: sem fundo, o recorte sairia preto.
    const tela = desenhar(imagem, lado, '#ffffff')
    const dataUrl = ehImagemDoEstudio(emPng) ? emPng : tela.toDataURL('image/jpeg', 0.84)
    if (ehImagemDoEstudio(dataUrl)) return { dataUrl, largura: tela.width, altura: tela.height }
  }
  throw new Error('a imagem ficou pesada demais mesmo reduzida — use uma foto menor')
}

/** Guarda a imagem e devolve o id que os slides citam. */
export async function enviarImagemDoEstudio(arquivo: File): Promise<string> {
  const preparada = await prepararImagem(arquivo)
  return addItem(COLECAO, { ...preparada, nome: arquivo.name.slice(0, 120) })
}

/** Uma imagem guardada nunca muda: cada uma se lê uma vez só enquanto a página está aberta. */
const lidas = new Map<string, string>()

async function lerImagem(id: string): Promise<void> {
  try {
    const dataUrl = imagemValida((await lerDocumentoAtual(COLECAO, id))?.dataUrl)
    if (dataUrl) lidas.set(id, dataUrl)
  } catch (erro) {
    console.warn('estúdio: imagem não carregou (tenta de novo na próxima vez)', id, erro)
  }
}

/** Id → a imagem em dados; as que não vieram faltam. */
export async function carregarImagensDoEstudio(ids: readonly string[]): Promise<Record<string, string>> {
  const distintos = [...new Set(ids)].filter(ehId)
  await Promise.all(distintos.filter(id => !lidas.has(id)).map(lerImagem))
  return Object.fromEntries(distintos.flatMap(id => (lidas.has(id) ? [[id, lidas.get(id)!]] : [])))
}
