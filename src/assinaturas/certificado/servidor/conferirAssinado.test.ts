/*
 * Exercises the verification job and the page comparison with real PDFs signed in memory. One
 * unsigned two-page document is the starting point. Helpers alter it before or after signing, and
 * the job receives the delivered bytes together with the returned ones. The certificates hang from
 * test authorities, and only one of their roots is trusted, so a refusal can be tied to the file,
 * the signature or the chain. The last tests call the comparison alone and check a certifying
 * signature by hand.
 */
import { PDF, PdfArray, PdfDict, PdfName, PdfNumber, PdfStream } from '@libpdf/core'
import { CertificateRevocationList, ContentInfo, SignedData } from 'pkijs'
import { expect, test } from 'vitest'
import { abreEm } from '../../paraTestes'
import { autoridadeDeTeste, certificadoDaPessoaDeTeste, listaDeTeste } from '../paraTestes'
import { assinadorDaChave, assinarPdf } from './assinarPdf'
import conferirAssinado from './conferirAssinado.trabalho'
import { lerAsn1 } from './lerAsn1'
import { oQueMudou } from './oQueMudou'

const icp = autoridadeDeTeste('AC de teste')
const ana = certificadoDaPessoaDeTeste(icp.intermediaria, 'ANA LIMA', '52998224725')
const rui = certificadoDaPessoaDeTeste(icp.intermediaria, 'RUI COSTA', '11144477735')
/**
 * Same name and CPF as the accepted signer, so the root it climbs to is what gets it refused.
 */
const deFora = certificadoDaPessoaDeTeste(autoridadeDeTeste('Outra').intermediaria, 'ANA LIMA', '52998224725')
const vencido = certificadoDaPessoaDeTeste(icp.intermediaria, 'ANA LIMA', '52998224725', { validoAte: '2021-01-01' })
const raizes = { certificado: [icp.raizPem], govbr: [] }

/**
 * The first page has text and the second stays blank, so index 1 is the last page, where a visible
 * stamp is allowed.
 */
const pdf = PDF.create()
pdf.addPage({ width: 300, height: 300 }).drawText('Pague R$ 1.000,00', { x: 20, y: 200 })
pdf.addPage()
const entregue = await pdf.save()

const assinarCom = (bytes: Uint8Array, quem: typeof ana) =>
  assinarPdf(bytes, assinadorDaChave(quem), { motivo: 'Teste' })
/**
 * The job body reads only its first argument, which is why the second can be undefined here.
 */
const conferir = async (antes: Uint8Array, depois: Uint8Array) =>
  conferirAssinado.executar({ antes, depois, raizes }, undefined as never)

test('duas pessoas assinam, uma sobre a outra, e de cada uma se sabe quem é', async () => {
  const deAna = await assinarCom(entregue, ana)
  expect(await conferir(entregue, deAna)).toMatchObject({
    titular: 'ANA LIMA',
    cpf: '52998224725',
    ac: 'AC de teste',
    especie: 'certificado',
  })
  const dosDois = await assinarCom(deAna, rui)
  expect(await conferir(deAna, dosDois)).toMatchObject({ titular: 'RUI COSTA', cpf: '11144477735' })
  // Measured against the unsigned file, both signatures are new. The second signer has to be
  // compared with the file that already carries the first signature.
  await expect(conferir(entregue, dosDois)).rejects.toThrow('mais de uma assinatura')
  // The same root moves to the other list: with `certificado` empty, the chain search goes on to
  // `govbr` and reports that kind.
  const doGoverno = { antes: entregue, depois: deAna, raizes: { certificado: [], govbr: [icp.raizPem] } }
  expect(await conferirAssinado.executar(doGoverno, undefined as never)).toMatchObject({ especie: 'govbr' })
})

test('a assinatura que traz dentro a lista de revogados da autoridade confere como as outras', async () => {
  const assinado = await assinarPdf(entregue, assinadorDaChave(ana), { motivo: 'Teste', espaco: 200_000 })
  const texto = Buffer.from(assinado).toString('latin1')
  // The reserved space is counted in bytes and written in hexadecimal: 200,000 bytes give the
  // 400,000 digits matched here.
  const [envelope] = /[\da-f]{400000}/i.exec(texto)!
  const dados = new SignedData({ schema: ContentInfo.fromBER(new Uint8Array(Buffer.from(envelope, 'hex'))).content })
  const lista = await listaDeTeste(icp.intermediaria, [rui.titular])
  // The list goes in the envelope's unsigned part, so the signature made earlier still verifies.
  dados.crls = [new CertificateRevocationList({ schema: lerAsn1(lista) })]
  const comLista = new ContentInfo({ contentType: ContentInfo.SIGNED_DATA, content: dados.toSchema(true) })
  // Padding with zeros to the old length keeps later bytes in place; otherwise the signed byte
  // ranges would point to the wrong offsets.
  const hexadecimal = Buffer.from(comLista.toSchema().toBER()).toString('hex').padEnd(envelope.length, '0')
  const depois = new Uint8Array(Buffer.from(texto.replace(envelope, hexadecimal), 'latin1'))
  expect(await conferir(entregue, depois)).toMatchObject({ titular: 'ANA LIMA' })
})

/**
 * The rectangle spans y 190 to 230, over the text at 200. It is drawn before signing, so the
 * signature itself is valid and the comparison of pages has to catch the change.
 */
async function comPaginaTrocada(): Promise<Uint8Array> {
  const outro = await PDF.load(entregue)
  outro.getPage(0)!.drawRectangle({ x: 0, y: 190, width: 300, height: 40 })
  return assinarCom(await outro.save({ incremental: true }), ana)
}
async function comPaginaDeitada(): Promise<Uint8Array> {
  const outro = await PDF.load(entregue)
  outro.getPage(1)!.setRotation(180)
  return assinarCom(await outro.save({ incremental: true }), ana)
}
/**
 * Annotations are left out of the page digest; this note is refused because it is a new annotation
 * that is not a signature field.
 */
async function comNota(): Promise<Uint8Array> {
  const outro = await PDF.load(entregue)
  outro.getPage(0)!.addTextAnnotation({ rect: { x: 1, y: 1, width: 9, height: 9 }, contents: 'Não vale' })
  return assinarCom(await outro.save({ incremental: true }), ana)
}
async function comByteTrocado(): Promise<Uint8Array> {
  const assinado = await assinarCom(entregue, ana)
  // Num byte que não muda o que se lê: só a conta da assinatura o percebe.
  const lugar = Buffer.from(assinado).lastIndexOf('(Teste)') + 1
  // One letter replaces another of the same length, so no offset moves and the PDF still opens.
  assinado[lugar] = 't'.charCodeAt(0)
  return assinado
}
/**
 * The title is saved as an increment after the signed bytes, so the signature ends before the file
 * does.
 */
async function comSobra(): Promise<Uint8Array> {
  const assinado = await PDF.load(await assinarCom(entregue, ana))
  assinado.setTitle('Outro')
  return assinado.save({ incremental: true })
}
/**
 * Returned unsigned because it serves twice: as the delivered document in one test and as a
 * swapped page in the table.
 */
async function comMeioGigabyte(): Promise<Uint8Array> {
  const outro = await PDF.load(entregue)
  const texto = PdfStream.fromDict({ Filter: PdfName.of('FlateDecode') }, abreEm(512))
  outro.getPage(0)!.dict.set('Contents', outro.register(texto))
  return outro.save({ incremental: true })
}

test('vários documentos juntos podem abrir em mais do que um só, e ainda se assinam', async () => {
  const juntos = await comMeioGigabyte()
  // The heavy stream is already in the delivered file, whose length the job hands to the opener.
  // In the table below, the delivered file is the small one and the same content is refused.
  expect(await conferir(juntos, await assinarCom(juntos, ana))).toMatchObject({ titular: 'ANA LIMA' })
})

// Each phrase is a fragment of the expected message, so it also fixes which check answers first.
// The heavy file, for example, stops at opening, before its changed page is compared.
test.each<[string, () => Promise<Uint8Array>, string]>([
  ['que abre em meio gigabyte', async () => assinarCom(await comMeioGigabyte(), ana), 'não é um PDF'],
  ['sem assinatura nenhuma', async () => entregue, 'não tem uma assinatura nova'],
  ['com uma página coberta', comPaginaTrocada, 'foi mudado antes de assinar'],
  ['com uma página virada', comPaginaDeitada, 'foi mudado antes de assinar'],
  ['com uma nota por cima', comNota, 'foi mudado antes de assinar'],
  ['com um byte trocado depois', comByteTrocado, 'não confere'],
  ['com uma mudança depois da assinatura', comSobra, 'não cobre o arquivo inteiro'],
  ['com um certificado de outra raiz', () => assinarCom(entregue, deFora), 'não é da ICP-Brasil'],
  ['com um certificado vencido', () => assinarCom(entregue, vencido), 'já venceu'],
  ['que não é um PDF', async () => new Uint8Array(500), 'não é um PDF'],
])('recusa o arquivo %s', async (_, fazer, frase) => {
  // The file is built outside the expectation, so an error while building it fails the test
  // instead of passing for a refusal.
  await expect(conferir(entregue, await fazer())).rejects.toThrow(frase)
})

// With side 50, page 0 gives `carimbo` because it is not the last page, while page 1 gives null.
// With side 0 the corners coincide, so nothing is covered even on page 0.
test.each([
  ['na última página', 1, 50, null],
  ['por cima do texto', 0, 50, 'carimbo'],
  ['sem tamanho', 0, 0, null],
] as const)('o carimbo de uma assinatura %s', async (_, pagina, lado, mudou) => {
  const depois = await PDF.load(entregue)
  // The field type alone marks this as a signature place; the comparison never looks for a
  // signature value.
  const carimbo = PdfDict.of({
    Subtype: PdfName.of('Widget'),
    FT: PdfName.of('Sig'),
    Rect: new PdfArray([0, 0, lado, lado].map(n => PdfNumber.of(n))),
  })
  depois.getPage(pagina)!.dict.set('Annots', new PdfArray([depois.register(carimbo)]))
  expect(oQueMudou(await PDF.load(entregue), depois)).toBe(mudou)
})

test('a assinatura que certifica diz o que ainda se pode mudar, e cobre o que diz', async () => {
  const certificado = await assinarPdf(entregue, assinadorDaChave(ana), { motivo: 'Lacre', docMdp: 1 })
  const lido = await PDF.load(certificado)
  const ler = lido.getObject.bind(lido)
  const assinatura = lido.getCatalog().getDict('Perms', ler)!.getDict('DocMDP', ler)!
  const [referencia] = [...assinatura.getArray('Reference', ler)!] as PdfDict[]
  expect(referencia!.getDict('TransformParams', ler)?.getNumber('P')?.value).toBe(1)

  // The range holds start and length twice. Skipping the first number leaves the length of the
  // first stretch and the start of the second.
  const [, ate, de] = [...assinatura.getArray('ByteRange', ler)!].map(n => (n as PdfNumber).value) as number[]
  expect(certificado.length).toBeGreaterThan(de!)
  // The second stretch runs to the end of the file, not to its declared length, so verification
  // fails if the signature leaves a tail uncovered.
  const coberto = Buffer.concat([certificado.subarray(0, ate), certificado.subarray(de)])
  // The gap between the stretches includes the angle brackets of the hexadecimal string; the +1
  // and -1 drop them.
  const envelope = Buffer.from(Buffer.from(certificado.subarray(ate! + 1, de! - 1)).toString('latin1'), 'hex')
  const dados = new SignedData({ schema: ContentInfo.fromBER(new Uint8Array(envelope)).content })
  expect(await dados.verify({ signer: 0, data: new Uint8Array(coberto).buffer, checkChain: false })).toBe(true)
  // Quem assina não certifica: trancaria o documento a quem falta.
  await expect(conferir(entregue, certificado)).rejects.toThrow('trancou')
})
