/*
 * Checks that small PDFs which open into hundreds of megabytes are refused, while large ordinary
 * ones are still read. The helpers build each file in memory, and the tests pass it to the reading
 * task, where a refusal shows as 0 pages. The limit being exercised is 256 MB of opened content,
 * with scanned figures left out of the count. The last test also runs the search for signing
 * places on the same kind of file.
 */
import { deflateSync } from 'node:zlib'
import { PDF, PdfArray, PdfDict, PdfName, PdfStream } from '@libpdf/core'
import { jsPDF } from 'jspdf'
import { expect, test } from 'vitest'
import acharLugares from '../integracoes/servidor/acharLugares.trabalho'
import { abreEm } from '../paraTestes'
import lerPdf from './lerPdf.trabalho'

const MB = 2 ** 20
/**
 * Content of an object stream: "1 0 " is the 4-byte header (object 1 at offset 0), which is why
 * semIndice declares First 4.
 */
const LISTA_DE_PAGINAS = '1 0 <</Type/Catalog/Pages 2 0 R>>'

const nomes = (...filtros: string[]) => new PdfArray(filtros.map(um => PdfName.of(um)))
const SO_FLATE = { Filter: PdfName.of('FlateDecode') }
const FIGURA = { Type: PdfName.of('XObject'), Subtype: PdfName.of('Image') }

async function comPagina(preencher: (pdf: PDF, pagina: PdfDict) => void): Promise<Buffer> {
  const pdf = PDF.create()
  preencher(pdf, pdf.addPage().dict)
  return Buffer.from(await pdf.save())
}
/**
 * The bytes go in as they are, so they must already be encoded the way the dictionary's Filter
 * says.
 */
const comConteudo = (dados: Uint8Array, dict: Parameters<typeof PdfDict.of>[0] = SO_FLATE) =>
  comPagina((pdf, pagina) => pagina.set('Contents', pdf.register(PdfStream.fromDict(dict, dados))))

/**
 * There is no cross-reference table, and the catalog sits inside object 4, so the pages can't be
 * reached until that stream is opened. This puts the weight on loading, before the walk through
 * the document begins.
 */
const semIndice = (dict: string, dados: Buffer) =>
  Buffer.concat([
    Buffer.from(
      '%PDF-1.7\n2 0 obj\n<</Type/Pages/Count 1/Kids[3 0 R]>>\nendobj\n3 0 obj\n<</Type/Page/Parent 2 0 R>>\nendobj\n' +
        `4 0 obj\n<</Type/ObjStm/N 1/First 4${dict}/Length 1>>\nstream\n`,
    ),
    dados,
    Buffer.from('\nendstream\nendobj\n%%EOF'),
  ])

test.each<[string, (mb: number) => Buffer | Promise<Buffer>]>([
  ['o texto de uma página', mb => comConteudo(abreEm(mb))],
  [
    'um texto comprimido duas vezes',
    mb => comConteudo(deflateSync(abreEm(mb)), { Filter: nomes('FlateDecode', 'FlateDecode') }),
  ],
  [
    'um texto que só repete',
    mb =>
      comConteudo(deflateSync(Buffer.alloc((mb * MB) / 64, '\x81 ', 'latin1')), {
        Filter: nomes('FlateDecode', 'RunLengthDecode'),
      }),
  ],
  [
    'uma letra que diz ser uma figura',
    mb =>
      comPagina((pdf, pagina) => {
        // Claims to be an image, but is reached through ToUnicode, a key whose streams are counted
        // whatever they claim to be.
        const letra = pdf.register(PdfStream.fromDict({ ...SO_FLATE, ...FIGURA }, abreEm(mb)))
        pagina.set('Resources', PdfDict.of({ Font: PdfDict.of({ F1: PdfDict.of({ ToUnicode: letra }) }) }))
      }),
  ],
  [
    'um texto protegido, que abre sem senha',
    async mb => {
      const pdf = await PDF.load(await comConteudo(abreEm(mb)))
      pdf.setProtection({ ownerPassword: 'de quem o fez' })
      return Buffer.from(await pdf.save())
    },
  ],
  ['a lista das páginas', mb => semIndice('/Filter/FlateDecode', abreEm(mb, LISTA_DE_PAGINAS))],
  [
    'a lista das páginas, que diz ser uma figura',
    mb => semIndice('/Subtype/Image/Filter/FlateDecode', abreEm(mb, LISTA_DE_PAGINAS)),
  ],
  [
    'um índice de objetos que não existem',
    async mb => {
      const pdf = (await comConteudo(Buffer.from(''), {})).toString('latin1')
      const anterior = /startxref\s+(\d+)/.exec(pdf)![1]
      // The index declares mb × 10 000 entries with zero-width fields, so they take no bytes. At
      // 128 bytes each, 1 gives 1.28 MB and 600 gives 768 MB, past the limit. Prev keeps the real
      // index reachable; latin1 makes string length equal byte offset, and the + 1 skips the
      // newline before object 900.
      return Buffer.from(
        `${pdf}\n900 0 obj\n<</Type/XRef/W[0 0 0]/Index[1000 ${mb * 10_000}]/Size 1/Root 2 0 R/Prev ${anterior}/Length 1>>\n` +
          `stream\n \nendstream\nendobj\nstartxref\n${pdf.length + 1}\n%%EOF`,
        'latin1',
      )
    },
  ],
])('um PDF pequeno não se lê quando abre em 600 MB: %s', async (_, fazer) => {
  // The 1 MB twin is the control: it has the same shape and must read as one page, so the refusal
  // of the other comes from its size and not from a malformed file.
  const [pouco, muito] = await Promise.all([fazer(1), fazer(600)])
  expect(muito.length).toBeLessThan(MB)
  const ler = (bytes: Buffer) => lerPdf.executar({ bytes: new Uint8Array(bytes) }, undefined as never)
  expect(await ler(pouco)).toMatchObject({ paginas: 1, cortado: false })
  expect(await ler(muito)).toMatchObject({ paginas: 0, cortado: false })
})

test.each<[string, () => Buffer | Promise<Buffer>]>([
  ['o antigo, com 600 kB de texto', () => comConteudo(Buffer.alloc(600_000), { Filter: PdfName.of('LZWDecode') })],
  ['o de 48 MB de objetos', () => semIndice('/Filter/FlateDecode', deflateSync(LISTA_DE_PAGINAS.padEnd(48 * MB)))],
  [
    'o que diz, a quem não vê, o que é cada célula de uma tabela sem fim',
    () =>
      comPagina(pdf => {
        // 300 MB is over the limit, yet the walk skips this key on the catalog, so it is never
        // counted.
        pdf.getCatalog().set('StructTreeRoot', pdf.register(PdfStream.fromDict(SO_FLATE, abreEm(300))))
      }),
  ],
])('um PDF grande e comum lê-se: %s', async (_, fazer) => {
  expect(await lerPdf.executar({ bytes: new Uint8Array(await fazer()) }, undefined as never)).toMatchObject({
    paginas: 1,
  })
})

test('40 páginas digitalizadas, que abririam em 1 GB de figuras, leem-se, e acha-se onde cada um assina', async () => {
  const escrito = new jsPDF()
  escrito.text('_'.repeat(30), 20, 200).text('Ana Lima', 20, 208)
  const pdf = await PDF.load(new Uint8Array(escrito.output('arraybuffer')))
  for (let i = 1; i < 40; i++) {
    // 39 figures of 26 MB make 1014 MB, but images reached through XObject don't count.
    const figura = pdf.register(PdfStream.fromDict({ ...SO_FLATE, ...FIGURA }, abreEm(26)))
    pdf.addPage().dict.set('Resources', PdfDict.of({ XObject: PdfDict.of({ Im0: figura }) }))
  }
  const bytes = await pdf.save()
  expect(await lerPdf.executar({ bytes }, undefined as never)).toMatchObject({ paginas: 40 })

  const achar = (documento: Uint8Array) =>
    acharLugares.executar(
      { documentos: [{ id: 'd', bytes: documento }], pessoas: [{ id: 'ana', nome: 'Ana Lima' }] },
      undefined as never,
    )
  const protegido = await PDF.load(bytes)
  protegido.setProtection({ ownerPassword: 'de quem o fez' })
  // Encrypting must not change the outcome: the same place is found in the plain and the protected
  // copy.
  for (const um of [bytes, await protegido.save()])
    expect(await achar(um)).toMatchObject([{ tipo: 'assinatura', pagina: 1, signatarioId: 'ana' }])
  // Page metadata is no figure, so its 600 MB count and the search comes back empty. This stays
  // last because it alters the pdf that the earlier checks were saved from.
  pdf.getPage(0)!.dict.set('Metadata', pdf.register(PdfStream.fromDict(SO_FLATE, abreEm(600))))
  expect(await achar(await pdf.save())).toEqual([])
})
