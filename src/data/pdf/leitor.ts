import type { PDFDocumentLoadingTask } from 'pdfjs-dist'
import type { DocumentInitParameters } from 'pdfjs-dist/types/src/display/api'
import jbig2 from 'pdfjs-dist/wasm/jbig2.wasm?url'
import openjpeg from 'pdfjs-dist/wasm/openjpeg.wasm?url'

export interface LeitorDePdf {
  getDocument: (opcoes: DocumentInitParameters) => PDFDocumentLoadingTask
}

export interface ItemDoPdf {
  str: string
  x: number
  y: number
}

export interface LinhaDoPdf {
  pagina: number
  /** Como o PDF a conta: de baixo para cima. */
  y: number
  texto: string
}

let enderecoDoWorker: string | null = null

/** Para quem serve o script do leitor de outro lugar. */
export function definirWorkerDoPdf(endereco: string | null): void {
  enderecoDoWorker = endereco
}

async function workerDoSistema(): Promise<string> {
  try {
    const { default: endereco } = await import('pdfjs-dist/legacy/build/pdf.worker.min.mjs?worker&url')
    return new URL(endereco, globalThis.location.href).href
  } catch (erro) {
    const motivo = erro instanceof Error ? erro.message : String(erro)
    throw new Error(`o leitor de PDF não encontrou o seu worker neste ambiente: ${motivo}`)
  }
}

const DECODIFICADORES = new Map([
  ['openjpeg.wasm', openjpeg],
  ['jbig2.wasm', jbig2],
])

/** As folhas que muitos scanners gravam (JPEG 2000 e JBIG2) só se leem com um decodificador, baixado quando faz falta. */
class DecodificadoresDeImagem {
  async fetch({ filename }: { filename: string }): Promise<Uint8Array> {
    const endereco = DECODIFICADORES.get(filename)
    if (!endereco) throw new Error(`o leitor de PDF não tem aqui ${filename}`)
    const resposta = await fetch(endereco)
    if (!resposta.ok) throw new Error(`${filename} não veio (o servidor respondeu ${resposta.status})`)
    return new Uint8Array(await resposta.arrayBuffer())
  }
}

/** A versão para navegadores de anos atrás: a outra não desenha nada num telefone que já não recebe atualizações. */
export async function leitorDePdfComWorker(): Promise<LeitorDePdf> {
  const leitor = await import('pdfjs-dist/legacy/build/pdf.mjs')
  leitor.GlobalWorkerOptions.workerSrc = enderecoDoWorker ?? (await workerDoSistema())
  return { getDocument: opcoes => leitor.getDocument({ ...opcoes, BinaryDataFactory: DecodificadoresDeImagem }) }
}

const ALTURA_DA_MESMA_LINHA = 3

/** As linhas de uma página, de cima para baixo, cada uma da esquerda para a direita. */
export function linhasDosItens(itens: readonly ItemDoPdf[], pagina: number): LinhaDoPdf[] {
  const linhas: { y: number; itens: ItemDoPdf[] }[] = []
  for (const item of itens) {
    if (!item.str.trim()) continue
    const linha = linhas.find(({ y }) => Math.abs(y - item.y) <= ALTURA_DA_MESMA_LINHA)
    if (linha) linha.itens.push(item)
    else linhas.push({ y: item.y, itens: [item] })
  }
  return linhas
    .sort((a, b) => b.y - a.y)
    .map(({ y, itens: daLinha }) => ({
      pagina,
      y,
      texto: daLinha
        .sort((a, b) => a.x - b.x)
        .map(({ str }) => str)
        .join(' ')
        .replace(/\s+/g, ' ')
        .trim(),
    }))
}

/** O leitor só explica em inglês por que não abriu o arquivo. */
const FRASES: Record<string, string> = {
  PasswordException: 'o arquivo está protegido com senha — salve uma cópia sem a senha e escolha-a.',
  InvalidPDFException: 'o arquivo não é um PDF, ou veio pela metade — baixe ou salve de novo.',
}

export async function linhasDoArquivoPdf(arquivo: Blob): Promise<LinhaDoPdf[]> {
  const leitor = await leitorDePdfComWorker()
  const abertura = leitor.getDocument({ data: new Uint8Array(await arquivo.arrayBuffer()) })
  try {
    const pdf = await abertura.promise
    const linhas: LinhaDoPdf[] = []
    for (let pagina = 1; pagina <= pdf.numPages; pagina++) {
      const { items } = await (await pdf.getPage(pagina)).getTextContent()
      const itens = items.flatMap(item =>
        'str' in item ? [{ str: item.str, x: Number(item.transform[4]), y: Number(item.transform[5]) }] : [],
      )
      linhas.push(...linhasDosItens(itens, pagina))
    }
    return linhas
  } catch (erro) {
    const frase = erro instanceof Error && FRASES[erro.name]
    throw frase ? new Error(frase, { cause: erro }) : erro
  } finally {
    await abertura.destroy()
  }
}
