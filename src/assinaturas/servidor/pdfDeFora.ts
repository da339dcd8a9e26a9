import { AsyncLocalStorage } from 'node:async_hooks'
import { inflateSync } from 'node:zlib'
import { PDF, PdfArray, PdfDict, PdfName, PdfNumber, type PdfObject, PdfRef, PdfStream } from '@libpdf/core'

const O_MAIS_QUE_ABRE = 256 * 2 ** 20

/** Quantas vezes um filtro aumenta, no pior caso, o que recebe. O dos documentos antigos só se sabe depois de aberto. */
const AUMENTA = new Map([
  ['ASCII85Decode', 4],
  ['RunLengthDecode', 64],
  ['CCITTFaxDecode', Infinity],
])

const PESO_DE_CADA_UM_NO_INDICE = 128

/** Por estas chaves abre-se o que é das letras e dos campos, mesmo que diga ser uma figura. */
const NUNCA_SAO_FIGURAS = new Set(['CIDToGIDMap', 'Encoding', 'FontFile', 'FontFile2', 'FontFile3', 'N', 'ToUnicode'])

/** O que diz, para quem não vê, o que é cada pedaço do texto: pode ser quase todo o documento, e ninguém o abre por aqui. */
const ESTRUTURA = 'StructTreeRoot'

class Conta {
  constructor(private resta: number) {}

  get passou(): boolean {
    return this.resta < 0
  }

  private somar(bytes: number): void {
    this.resta -= bytes
    if (this.passou) throw new Error('o PDF abre em demais')
  }

  /** Abre filtro a filtro, sem nunca ter na mão mais do que ainda cabe. Só para contar, não arruma o que saiu. */
  abrir(fluxo: PdfStream, soContar = false): Uint8Array {
    this.somar(PESO_DE_CADA_UM_NO_INDICE * quantosNoIndice(fluxo))
    const filtros = emLista(fluxo.get('Filter')).filter(um => um instanceof PdfName)
    const parametros = emLista(fluxo.get('DecodeParms')).filter(um => um instanceof PdfDict)
    const aberto = filtros.reduce((dados, filtro, i) => {
      const arrumar = soContar && i === filtros.length - 1 ? undefined : parametros[i]
      return this.passarPor(filtro, arrumar, dados)
    }, fluxo.data)
    this.somar(aberto.length)
    return aberto
  }

  private passarPor(filtro: PdfName, parametros: PdfDict | undefined, dados: Uint8Array): Uint8Array {
    if (filtro.value === 'FlateDecode')
      try {
        const aberto = inflateSync(dados, { maxOutputLength: this.resta + 1 })
        if (!parametros) return aberto
      } catch (erro) {
        // Dos que têm outro defeito, a biblioteca ainda aproveita alguma coisa.
        if ((erro as NodeJS.ErrnoException).code === 'ERR_BUFFER_TOO_LARGE') this.somar(Infinity)
      }
    else if (dados.length * (AUMENTA.get(filtro.value) ?? 1) > this.resta) this.somar(Infinity)
    const so = new PdfStream([['Filter', filtro]], dados)
    if (parametros) so.set('DecodeParms', parametros)
    return abrirFluxo.call(so)
  }
}

const emLista = (valor: PdfObject | undefined): PdfObject[] =>
  valor instanceof PdfArray ? valor.toArray() : valor ? [valor] : []

/** Um índice diz quantos objetos tem, e pode dizê-lo sem trazer um byte para cada um. */
function quantosNoIndice(fluxo: PdfStream): number {
  if (!fluxo.has('W')) return 0
  const partes = fluxo.getArray('Index')?.toArray() ?? [undefined, fluxo.get('Size')]
  return partes.reduce(
    (soma, parte, i) => (i % 2 && parte instanceof PdfNumber && parte.value > 0 ? soma + parte.value : soma),
    0,
  )
}

const contas = new AsyncLocalStorage<Conta>()
const abrirFluxo = PdfStream.prototype.getDecodedData

// A biblioteca abre por aqui todos os fluxos, já decifrados.
PdfStream.prototype.getDecodedData = function () {
  return contas.getStore()?.abrir(this) ?? abrirFluxo.call(this)
}

/** Cada fluxo que o documento alcança, e por que chave: o mesmo vem tantas vezes quantas se aponta para ele. */
function* fluxosDe(pdf: PDF): Generator<{ fluxo: PdfStream; chave: string }> {
  const vistos = new Set<PdfObject>()
  const catalogo = pdf.getCatalog()
  const porVer: { valor: PdfObject; chave: string }[] = [{ valor: catalogo, chave: '' }]
  for (let um = porVer.pop(); um; um = porVer.pop()) {
    const { valor, chave } = um
    const objeto = valor instanceof PdfRef ? pdf.getObject(valor) : valor
    if (objeto instanceof PdfStream) yield { fluxo: objeto, chave }
    if (!(objeto instanceof PdfDict || objeto instanceof PdfArray) || vistos.has(objeto)) continue
    vistos.add(objeto)
    if (objeto instanceof PdfArray) for (const item of objeto) porVer.push({ valor: item, chave })
    else
      for (const [{ value: nome }, item] of objeto)
        if (nome !== ESTRUTURA || objeto !== catalogo) porVer.push({ valor: item, chave: nome })
  }
}

const ehFigura = (fluxo: PdfStream): boolean => fluxo.getName('Subtype')?.value === 'Image'

/**
 * Um PDF pequeno pode abrir em muitos gigabytes, e levar a memória de todos: antes de o abrir conta-se o que sai dele.
 * As figuras não contam, porque aqui ninguém as abre, e uma página digitalizada são 26 MB. Sem resposta, não se lê.
 */
export async function abrirPdfDeFora(
  bytes: Uint8Array,
  /** Os primeiros bytes que já se aceitaram: vários arquivos juntos podem abrir em mais do que cada um. */
  jaAceitos = 0,
): Promise<PDF | null> {
  const contados = new Set<PdfStream>()
  const conta = new Conta(O_MAIS_QUE_ABRE)
  const aberto = await contas.run(conta, async () => {
    const pdf = await PDF.load(bytes).catch(() => null)
    for (const { fluxo, chave } of pdf ? fluxosDe(pdf) : []) {
      const { buffer, byteOffset } = fluxo.data
      const jaAceito = buffer === bytes.buffer && byteOffset - bytes.byteOffset < jaAceitos
      if (jaAceito || contados.has(fluxo) || (ehFigura(fluxo) && !NUNCA_SAO_FIGURAS.has(chave))) continue
      contados.add(fluxo)
      try {
        conta.abrir(fluxo, true)
      } catch {
        // O que não se abre não ocupa nada.
        if (conta.passou) break
      }
    }
    return pdf
  })
  return conta.passou ? null : aberto
}
