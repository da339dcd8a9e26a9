import { createHash, type Hash } from 'node:crypto'
import {
  type PDF,
  PdfArray,
  PdfBool,
  PdfDict,
  PdfName,
  PdfNumber,
  type PdfObject,
  PdfRef,
  PdfStream,
  PdfString,
} from '@libpdf/core'

/** O que uma assinatura muda de direito no catálogo. */
const DA_ASSINATURA = ['AcroForm', 'DSS', 'Extensions', 'Metadata', 'Pages', 'Perms', 'Type', 'Version']
/** O que uma página herda do que está acima dela. */
const HERDADOS = ['Resources', 'MediaBox', 'CropBox', 'Rotate']

const semNada = (objeto: PdfObject | null | undefined): objeto is null | undefined => !objeto || objeto.type === 'null'

/** Resume um objeto e tudo o que ele alcança; a ordem das chaves e a numeração dos objetos não contam. */
function resumir(pdf: PDF, raizes: (PdfObject | null | undefined)[]): string {
  const vistos = new Map<string, number>()
  const hash: Hash = createHash('sha256')
  const dizer = (...partes: (string | number | Uint8Array)[]) => {
    for (const parte of partes) hash.update(typeof parte === 'number' ? String(parte) : parte)
    hash.update('\0')
  }
  function doDict(dict: PdfDict, menos: string[] = []) {
    const chaves = [...dict.keys()].map(({ value }) => value).filter(chave => !menos.includes(chave))
    for (const chave of chaves.sort()) {
      dizer('/', chave)
      andar(dict.get(chave))
    }
    dizer('>')
  }
  function andar(objeto: PdfObject | null | undefined) {
    if (semNada(objeto)) return dizer('nulo')
    if (objeto instanceof PdfRef) {
      const chave = `${objeto.objectNumber} ${objeto.generation}`
      const visto = vistos.get(chave)
      if (visto !== undefined) return dizer('visto', visto)
      vistos.set(chave, vistos.size)
      return andar(pdf.getObject(objeto))
    }
    if (objeto instanceof PdfStream) {
      dizer('fluxo', objeto.data.length, objeto.data)
      return doDict(objeto, ['Length'])
    }
    if (objeto instanceof PdfDict) return doDict(objeto)
    if (objeto instanceof PdfArray) {
      dizer('[', objeto.length)
      for (let i = 0; i < objeto.length; i++) andar(objeto.at(i))
      return
    }
    if (objeto instanceof PdfString) return dizer('texto', objeto.bytes)
    if (objeto instanceof PdfName || objeto instanceof PdfNumber || objeto instanceof PdfBool)
      return dizer(objeto.type, String(objeto.value))
    throw new Error(`objeto de PDF desconhecido: ${objeto.type}`)
  }
  for (const raiz of raizes) andar(raiz)
  return hash.digest('hex')
}

const sem = (dict: PdfDict, chaves: readonly string[]): PdfDict => {
  const copia = dict.clone()
  for (const chave of chaves) copia.delete(chave)
  return copia
}

/** A página e o que ela herda, sem as anotações. */
function resumoDaPagina(pdf: PDF, pagina: PdfDict): string {
  const ler = pdf.getObject.bind(pdf)
  const acima: (PdfObject | undefined)[] = []
  for (let no = pagina.getDict('Parent', ler); no; no = no.getDict('Parent', ler)) {
    const este = no
    acima.push(...HERDADOS.map(chave => este.get(chave)))
    if (acima.length > 200) throw new Error('a árvore das páginas não acaba')
  }
  return resumir(pdf, [sem(pagina, ['Annots', 'Parent']), ...acima.filter(um => !semNada(um))])
}

function anotacoesDe(pdf: PDF, pagina: PdfDict) {
  const ler = pdf.getObject.bind(pdf)
  const lista = pagina.getArray('Annots', ler)
  return Array.from({ length: lista?.length ?? 0 }, (_, i) => {
    const item = lista!.at(i)
    const dict = item instanceof PdfRef ? ler(item) : item
    if (!(dict instanceof PdfDict)) throw new Error('uma anotação que não se lê')
    const doCampo = dict.getDict('Parent', ler)
    const ehAssinatura = [dict, doCampo].some(um => um?.getName('FT', ler)?.value === 'Sig')
    const cantos = dict.getArray('Rect', ler)
    const [x1, y1, x2, y2] = [0, 1, 2, 3].map(n =>
      Number((cantos?.at(n, ler) as { value?: unknown } | undefined)?.value),
    )
    return {
      resumo: resumir(pdf, [sem(dict, ['P', 'Parent'])]),
      // Um lugar de assinatura que faz mais alguma coisa já não é só isso.
      ehAssinatura: ehAssinatura && !['A', 'AA'].some(chave => dict.has(chave) || doCampo?.has(chave)),
      semTamanho: x1 === x2 || y1 === y2,
    }
  })
}

/**
 * Um PDF pode crescer e trocar as páginas, com a assinatura por cima a conferir. Só pode ter entrado o lugar de uma
 * assinatura; e o carimbo dela, que taparia o texto de quem assina a seguir, só na última página, feita para isso.
 */
export function oQueMudou(antes: PDF, depois: PDF): 'conteudo' | 'carimbo' | null {
  const catalogo = (pdf: PDF) => resumir(pdf, [sem(pdf.getCatalog(), DA_ASSINATURA)])
  const temOutroFormulario = depois.getCatalog().getDict('AcroForm', depois.getObject.bind(depois))?.has('XFA')
  const [velhas, novas] = [antes.getPages(), depois.getPages()]
  if (temOutroFormulario || velhas.length !== novas.length || catalogo(antes) !== catalogo(depois)) return 'conteudo'
  let entraram = 0
  let tapou = false
  for (const [i, { dict }] of velhas.entries()) {
    const outra = novas[i]!.dict
    if (resumoDaPagina(antes, dict) !== resumoDaPagina(depois, outra)) return 'conteudo'
    const [deAntes, todas] = [anotacoesDe(antes, dict), anotacoesDe(depois, outra)]
    if (deAntes.some(({ resumo }, n) => todas[n]?.resumo !== resumo)) return 'conteudo'
    const daqui = todas.slice(deAntes.length)
    if (daqui.some(({ ehAssinatura }) => !ehAssinatura)) return 'conteudo'
    entraram += daqui.length
    tapou ||= i < velhas.length - 1 && daqui.some(({ semTamanho }) => !semTamanho)
  }
  if (entraram > 1) return 'conteudo'
  return tapou ? 'carimbo' : null
}
