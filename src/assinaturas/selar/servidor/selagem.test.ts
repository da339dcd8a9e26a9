/*
 * Exercises sealing from the stored answers to the finished PDF, against a test server with its
 * own database, storage and vault. The tests that seal share one envelope and run in order: the
 * first creates it, and the later ones reopen it by clearing its final file and putting it back in
 * progress. The others call the page geometry or the joining of documents directly and depend on
 * no stored state. PDFs are read back to check text, positions and image bytes.
 */
import { createHash } from 'node:crypto'
import { PDF, PdfArray, PdfDict, PdfName, PdfNumber, PdfStream } from '@libpdf/core'
import { noServidor } from '@nuvem/cliente/funcoes'
import { abrirPagina } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { getDocument } from 'pdfjs-dist/legacy/build/pdf.mjs'
import type { TextItem } from 'pdfjs-dist/types/src/display/api'
import { afterAll, expect, test } from 'vitest'
import { porLetras } from '@/data/pdf/servidor/letras'
import { autoridadeDeTeste, certificadoDaPessoaDeTeste } from '../../certificado/paraTestes'
import type { Atende, ConferirDocumento } from '../../contratos'
import { pastaDoEnvelope } from '../../servidor/caminhos'
import { naMesa } from '../../servidor/naMesa'
import type { ProvasDoSignatario, RespostaGuardada } from '../../servidor/provas'
import type { CampoDeAssinatura, Envelope, Signatario } from '../../tipos'
import { porCarimbos } from './carimbos'
import { juntarDocumentos } from './juntarDocumentos'
import { LACRE_NO_COFRE } from './lacreDaPlataforma'
import { paginaComoSeVe } from './paginaComoSeVe'
import selagem from './selagem.gatilho'

const servidor = await abrirServidorDosTestes({ enderecoPublico: 'https://atalaia.example' })
const { banco, arquivos, gatilhos, cofre } = servidor
const visita = await abrirPagina(servidor)
afterAll(() => visita.fechar())
const conferir = noServidor<Atende<ConferirDocumento>>('conferirDocumento', { nuvem: visita.nuvem })

const ID = 'contrato'
const PASTA = pastaDoEnvelope('alfa', ID)
const EM = '2026-03-10T15:04:05.000Z'
const CODIGO = 'ABCDEFGHJKMNPQRS'
const PNG = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
  'base64',
)

/**
 * People are born having already answered, so an envelope made with them has nobody left to wait
 * for.
 */
const pessoa = (id: string, nome: string, dados: Partial<Signatario> = {}): Signatario => ({
  id,
  nome,
  cpf: '52998224725',
  email: `${id}@x.com.br`,
  celular: null,
  papel: 'assinar',
  ordem: 1,
  canais: ['email'],
  fatores: [],
  canalDoLink: 'email',
  funcionarioId: null,
  rubricarTodas: false,
  resposta: 'assinou',
  respondeuEm: EM,
  ...dados,
})

/**
 * Position and size are fractions of the page, counted from the top left: on the 400 by 600 page
 * below, y 0.3 is 180 down and w 0.3 is 120 wide. The id repeats the type, so a type can be used
 * once per envelope, and the 'texto' field finds its value under the key of the same name in
 * textos.
 */
const campo = (y: number, signatarioId: string, tipo: CampoDeAssinatura['tipo']): CampoDeAssinatura => ({
  id: tipo,
  signatarioId,
  documentoId: 'd1',
  pagina: 1,
  tipo,
  x: 0.1,
  y,
  w: 0.3,
  h: 0.08,
  rotulo: null,
  obrigatorio: true,
})

/**
 * The trigger finds these records by the envelopeId field and matches them to people by
 * signatarioId; the document's own name just keeps one person's answer apart from another's.
 */
async function guardarResposta(signatarioId: string, resposta: Partial<RespostaGuardada>): Promise<void> {
  await banco.gravar(`orgs/alfa/assinaturas_provas/${ID}-${signatarioId}`, {
    envelopeId: ID,
    signatarioId,
    resposta: {
      em: EM,
      assinatura: null,
      rubrica: null,
      textos: {},
      hashesVistos: [],
      cpfConferido: true,
      codigo: { canal: 'email', destino: 'an***@x.com.br' },
      textosAceitos: [],
      paginasVistas: 1,
      segundos: 40,
      rede: { ip: '200.1.2.3' },
      ...resposta,
    },
  } satisfies ProvasDoSignatario)
}

/**
 * Gives one string per page, with line breaks turned into single spaces, so that a phrase is found
 * even if it was wrapped.
 */
const textoDo = async (bytes: Uint8Array) =>
  (await PDF.load(bytes)).extractText().map(({ text }) => text.replace(/\s+/g, ' '))

async function bytesDe(caminho: string): Promise<Uint8Array> {
  const partes: Buffer[] = []
  for await (const parte of await arquivos.abrir(await arquivos.ler(caminho))) partes.push(parte)
  return new Uint8Array(Buffer.concat(partes))
}

test('o PDF final leva as assinaturas no lugar, o relatório e o lacre; a verificação reconhece-o, e só a ele', async () => {
  const { intermediaria } = autoridadeDeTeste()
  const { chave, titular, cadeia } = certificadoDaPessoaDeTeste(intermediaria, 'Plataforma SA', '11144477735')
  // Kept under the empty environment, where lacreDaPlataforma looks for it. The validity must lie
  // in the future, otherwise the document would be concluded without a seal and the check on lacre
  // would fail.
  await cofre.guardar('', LACRE_NO_COFRE, { cnpj: '', validoAte: '2044-01-01T00:00:00.000Z', chave, titular, cadeia })

  const pdf = PDF.create()
  pdf.addPage({ width: 400, height: 600 }).drawText('Cláusula 1', { x: 50, y: 500 })
  const original = await pdf.save()
  // Taken from the bytes as sent: the report prints this hash, and the verification later
  // recognises the original by it.
  const hashOriginal = createHash('sha256').update(original).digest('hex')
  await arquivos.guardar({ caminho: `${PASTA}/d1.pdf`, bytes: original })
  await arquivos.guardar({ caminho: `${PASTA}/ana.png`, bytes: PNG, tipo: 'image/png' })
  await guardarResposta('ana', {
    assinatura: { tipo: 'desenhada', caminho: `${PASTA}/ana.png` },
    textos: { texto: 'Sala 7' },
  })
  // The ć does not exist in the WinAnsi encoding of the standard PDF fonts, so finding this name
  // in the report also proves that the letters used can write it.
  await guardarResposta('rui', { assinatura: { tipo: 'digitada', nome: 'Rui Šimić' } })
  await banco.gravar('orgs/alfa/config/layout', { nomeExibicao: 'Atalaia' })
  // Leads from the code to the environment and envelope, since whoever verifies gives nothing but
  // the code.
  await banco.gravar(`codigos_de_assinatura/${CODIGO}`, { ambiente: 'alfa', envelopeId: ID })
  await banco.gravar(`orgs/alfa/assinaturas/${ID}`, {
    titulo: 'Contrato de trabalho',
    modo: 'assinatura',
    situacao: 'em_curso',
    codigoVerificacao: CODIGO,
    criadoEm: EM,
    criadoPorNome: 'Marta',
    documentos: [{ id: 'd1', nome: 'contrato.pdf', caminho: `${PASTA}/d1.pdf`, paginas: 1, bytes: 1, hashOriginal }],
    signatarios: [
      pessoa('ana', 'Ana Lima', { cargo: 'Diretora' }),
      pessoa('rui', 'Rui Šimić', { rubricarTodas: true }),
    ],
    campos: [campo(0.3, 'ana', 'assinatura'), campo(0.5, 'ana', 'texto'), campo(0.7, 'rui', 'cpf')],
  } satisfies Omit<Envelope, 'id'>)
  // The callback changes nothing: passing through naMesa is enough for an envelope with all the
  // answers to move on to sealing, which fires the trigger.
  await naMesa(banco, 'alfa', ID, () => {})
  await gatilhos.esperar()

  const { final, situacao, erroNaSelagem } = (await banco.ler<Envelope>(`orgs/alfa/assinaturas/${ID}`))!
  expect({ situacao, erroNaSelagem }).toEqual({ situacao: 'concluido', erroNaSelagem: null })
  expect(final?.lacre).toEqual({ titular: 'Plataforma SA' })
  const selado = await bytesDe(final!.caminho)
  const propriedades = await PDF.load(selado)
  expect([propriedades.getAuthor(), propriedades.getCreator()]).toEqual(['Atalaia', 'Atalaia'])
  // The contract has one page, so the second one is the report.
  const [pagina, relatorio] = await textoDo(selado)
  for (const trecho of ['Cláusula 1', 'Sala 7', '***.982.247-**', 'Ana Lima · Diretora', '10/03/2026 às 12:04:05'])
    expect(pagina).toContain(trecho)
  // A hash has 64 characters, and a line break inside it would come back as a space; the first 30
  // are enough to recognise it.
  for (const trecho of ['ABCD-EFGH-JKMN-PQRS', 'Rui Šimić', 'an***@x.com.br', hashOriginal.slice(0, 30), '200.1.2.3'])
    expect(relatorio).toContain(trecho)
  // These are the opening digits of the CPF, which the mask must hide.
  expect(relatorio).not.toContain('529.982')

  // The code is given in lower case and with hyphens, unlike the stored one, so this also checks
  // that both spellings lead to the same document.
  const deUmArquivo = async (bytes: Uint8Array) =>
    (await conferir({ codigo: 'abcd-efgh-jkmn-pqrs', hash: createHash('sha256').update(bytes).digest('hex') })).arquivo
  expect(await deUmArquivo(selado)).toBe('final')
  expect(await deUmArquivo(original)).toBe('original')
  // One flipped bit changes the SHA-256, and the file is no longer recognised. It alters the array
  // in place, so the check of the intact file has to come first.
  selado[500]! ^= 1
  expect(await deUmArquivo(selado)).toBeNull()

  const { documento } = await conferir({ codigo: CODIGO })
  expect(documento).toMatchObject({ situacao: 'concluido', lacre: { titular: 'Plataforma SA' }, pessoas: [{}, {}] })
  // The pattern for the e-mail would also catch the masked address, so not even that may appear in
  // the public answer.
  expect(JSON.stringify(documento)).not.toMatch(/52998224725|@x\.com/)
  expect(await conferir({ codigo: 'ZZZZZZZZZZZZZZZZ' })).toEqual({ documento: null })
})

test('um arquivo que se perdeu fica dito, e finalizar de novo o resolve', async () => {
  const caminho = `orgs/alfa/assinaturas/${ID}`
  // Takes up the envelope concluded by the previous test. The final file must be cleared, because
  // the trigger ignores an envelope that already has one.
  await banco.atualizar(caminho, { final: null, situacao: 'em_curso' })
  const original = await bytesDe(`${PASTA}/d1.pdf`)
  await arquivos.apagar(`${PASTA}/d1.pdf`)
  await naMesa(banco, 'alfa', ID, () => {})
  await gatilhos.esperar()
  // A failed attempt does not leave the 'selando' state; it only gains a message.
  expect(await banco.ler(caminho)).toMatchObject({ situacao: 'selando', erroNaSelagem: expect.any(String) })
  await arquivos.guardar({ caminho: `${PASTA}/d1.pdf`, bytes: original })
  await naMesa(banco, 'alfa', ID, ({ envelope }) => {
    // Any value different from the previous one works, since the trigger compares the two and does
    // not read it as a date.
    envelope.selagemPedidaEm = 'de novo'
  })
  await gatilhos.esperar()
  expect(await banco.ler(caminho)).toMatchObject({ situacao: 'concluido', erroNaSelagem: null })
})

// The expected corners are in the paper's own coordinates, with the origin at the bottom left and
// the cut starting at 10, 20.
test.each([
  [0, [20, 490]],
  [90, [20, 30]],
  [180, [380, 30]],
  [270, [380, 490]],
] as const)(
  'na página girada %i°, o que se vê a 10 do alto e da esquerda cai no canto certo do papel',
  (rotacao, canto) => {
    const papel = { x: 0, y: 0, width: 400, height: 600 }
    const { altura, matriz } = paginaComoSeVe(papel, { x: 10, y: 20, width: 380, height: 480 }, rotacao)
    const [a, b, c, d, e, f] = matriz
    // The matrix expects y from the bottom, so 10 from the top is altura - 10. At 90° the visible
    // page is 480 wide and 380 high: the point (10, 370) becomes x = 390 - 370 = 20 and y = 20 +
    // 10 = 30.
    const [x, y] = [10, altura - 10]
    expect([a * x + c * y + e, b * x + d * y + f]).toEqual(canto)
  },
)

// The boxes are pairs of opposite corners, not a corner and a size: the third case shows a 400 by
// 600 piece which, turned by 270°, is seen as 600 by 400.
test.each([
  ['começa fora da origem', [600, 100, 1000, 700], null, 0],
  ['tem os cantos trocados', [400, 600, 0, 0], null, 90],
  ['está cortada e girada', [0, 0, 900, 700], [500, 100, 900, 700], 270],
] as const)('numa página que %s, a assinatura cai onde quem enviou a pôs', async (_, papel, corte, giro) => {
  const origem = PDF.create()
  const { dict } = origem.addPage({ rotate: giro })
  const caixa = (cantos: readonly number[]) => new PdfArray(cantos.map(n => PdfNumber.of(n)))
  // Written straight into the page's dictionary, so that the corners reach the file in exactly
  // this order, swapped ones included.
  dict.set('MediaBox', caixa(papel))
  if (corte) dict.set('CropBox', caixa(corte))
  const { pdf, paginas } = await juntarDocumentos([{ id: 'd1', bytes: await origem.save() }])
  const lugar = { documentoId: 'd1', pagina: 1, x: 0.25, y: 0.6, w: 0.3, h: 0.05 }
  porCarimbos(pdf, await porLetras(pdf), paginas, [{ ...lugar, marca: { texto: 'Ana' } }])

  // The result is read with pdf.js, another library than the one that wrote it, so a mistake in
  // the geometry is not cancelled out by the same mistake when reading.
  const pagina = await (await getDocument({ data: await pdf.save({ subsetFonts: true }) }).promise).getPage(1)
  const vista = pagina.getViewport({ scale: 1 })
  const [item] = (await pagina.getTextContent()).items
  // The last two numbers of the transform are where the text starts on the paper. The viewport
  // converts them to the page as seen, with y growing downwards.
  const [x, y] = vista.convertToViewportPoint(...((item as TextItem).transform.slice(4) as [number, number]))
  expect(x / vista.width).toBeCloseTo(0.25)
  // The text's baseline must fall inside the field, which goes from 0.6 to 0.65 of the height. In
  // the 600 by 400 view, that is x 150 and y between 240 and 260.
  expect(y / vista.height).toBeGreaterThan(0.6)
  expect(y / vista.height).toBeLessThan(0.65)
})

test('o que se escreveu num formulário está no PDF final, também quando só o leitor o desenhava', async () => {
  const pdf = PDF.create()
  const campo = pdf.getOrCreateForm().createTextField('salario', { defaultValue: 'R$ 2.000,00' })
  pdf.addPage().drawField(campo, { x: 50, y: 500, width: 200, height: 20 })
  // Without AP the field keeps its value but has no drawing of its own, which is the state that
  // desenharOQueFalta has to repair before the form is flattened.
  for (const lugar of campo.getWidgets()) lugar.dict.delete('AP')
  const junto = await juntarDocumentos([{ id: 'd1', bytes: await pdf.save() }])
  expect((await textoDo(await junto.pdf.save()))[0]).toContain('R$ 2.000,00')
})

test('a figura de um PDF protegido, que abre sem senha, fica no PDF final como veio', async () => {
  const original = PDF.create()
  const filtro = { Filter: PdfName.of('JBIG2Decode'), Subtype: PdfName.of('Image') }
  // Fifty equal bytes are not a real JBIG2 image. They only need to come out as they went in,
  // which would not happen if the library tried to decode and rebuild them.
  const figura = original.register(PdfStream.fromDict(filtro, new Uint8Array(50).fill(7)))
  original.addPage().dict.set('Resources', PdfDict.of({ XObject: PdfDict.of({ Im0: figura }) }))
  // With an owner password alone, the file opens without asking for one but forbids changes.
  original.setProtection({ ownerPassword: 'de quem o fez', permissions: { modify: false } })
  const { pdf } = await juntarDocumentos([{ id: 'd1', bytes: await original.save() }])
  // The dictionaries call this as a loose function to follow references, so it must stay bound to
  // its PDF.
  const ler = pdf.getObject.bind(pdf)
  const copiada = pdf.getPage(0)!.dict.getDict('Resources', ler)!.getDict('XObject', ler)!.get('Im0', ler) as PdfStream
  expect([copiada.getName('Filter')?.value, copiada.data]).toEqual(['JBIG2Decode', new Uint8Array(50).fill(7)])
})

test('uma selagem que chega tarde não leva consigo o arquivo assinado com certificado', async () => {
  // With no seal in the vault, the signed file goes through the job unchanged, and the test is
  // left with just the dispute between two runs.
  await cofre.apagar('', LACRE_NO_COFRE)
  const caminho = `orgs/alfa/assinaturas/${ID}`
  // The count in assinaturas must not be zero, or paraSelar would pass over the signed file and no
  // second PDF would be stored.
  const assinado = { caminho: `${PASTA}/assinado.pdf`, hash: '', bytes: 1, em: EM, assinaturas: 1, semAssinaturas: 1 }
  await arquivos.guardar({ caminho: assinado.caminho, bytes: await bytesDe(`${PASTA}/d1.pdf`) })
  await banco.atualizar(caminho, { final: null, situacao: 'em_curso', digital: assinado })
  const { guardar } = arquivos
  // Enquanto esta guarda os arquivos, outro servidor acaba primeiro.
  arquivos.guardar = async pedido => {
    const guardado = await guardar.call(arquivos, pedido)
    if (!pedido.caminho.includes('/digital-')) return guardado
    // Put back before the second run starts; otherwise that run would fall into this same function
    // on storing its own signed file and start yet another.
    arquivos.guardar = guardar
    // A whole sealing runs to the end while the first still waits for its file to be stored. The
    // envelope is already concluded when the first gets to naMesa, so the first one loses.
    await selagem.executar({ ambiente: 'alfa', id: ID } as never, servidor as never)
    return guardado
  }
  await naMesa(banco, 'alfa', ID, () => {})
  await gatilhos.esperar()
  const { situacao, final, digital } = (await banco.ler<Envelope>(caminho))!
  // Finding the original function back in place proves that the interruption really happened.
  expect([situacao, arquivos.guardar]).toEqual(['concluido', guardar])
  // Both files named by the envelope must still open: the late run may delete its own two, not
  // those of the winner.
  for (const pdf of [final!, digital!]) expect((await bytesDe(pdf.caminho)).length).toBeGreaterThan(0)
})
