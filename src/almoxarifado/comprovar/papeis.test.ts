// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { rotuloDoMotivo } from '../saldos/vocabulario'
import type { Ativo } from '../tipos'
import type { DocumentoDoAlmoxarifado } from '../tiposDoMaterial'
import { imprimirComprovante, nomeDoPdf, papelDoComprovante } from './comprovante'
import type { ResultadoDoPasso } from './decisaoDoRosto'
import { frasesDoPasso } from './PassoDeConfirmacao'
import { confirmacaoDoTermo, declaracaoDoTermo, termoDosBens } from './termo'

/**
 * 18:00 UTC is the 15:00 that the sentences below expect, so these assertions also hold the texts
 * to a clock three hours behind UTC.
 */
const AGORA = '2026-03-10T18:00:00Z'
const FOTO = 'data:image/jpeg;base64,Zm90bw=='
const marca = { empresa: 'Vigia Serviços' }
/**
 * Parsing turns entities back into characters. A name such as "Ana <Lima>" therefore shows up
 * whole only if the paper escaped it; left raw, "<Lima>" would be read as a tag and vanish from
 * the text. Runs of whitespace shrink to one space, so markup layout does not matter.
 */
const textoDe = (html: string) =>
  new DOMParser().parseFromString(html, 'text/html').body.textContent.replace(/\s+/g, ' ')

const confere: ResultadoDoPasso = {
  confirmacao: { resultado: 'confere', em: AGORA, aparelho: 'iPhone', distancia: 0.4 },
  foto: FOTO,
}
/**
 * The same reason sits in both places because the step says one sentence about the face and
 * another about the photo, each with its own source.
 */
const semRosto: ResultadoDoPasso = {
  confirmacao: { resultado: 'falhou', em: AGORA, aparelho: 'iPhone', motivo: 'o aparelho não tem câmera' },
  foto: null,
  motivoSemFoto: 'o aparelho não tem câmera',
}

// Whole arrays are compared, so the order of the sentences counts, as does the absence of a face
// sentence when there is no confirmacao.
test.each<[ResultadoDoPasso, 'recebe' | 'autor', string[]]>([
  [confere, 'recebe', ['Rosto conferido às 15:00.']],
  [
    semRosto,
    'recebe',
    [
      'Reconhecimento indisponível (o aparelho não tem câmera)',
      'Sem foto (o aparelho não tem câmera). Colha a assinatura abaixo.',
    ],
  ],
  [
    { confirmacao: { resultado: 'nao-confere', em: AGORA, aparelho: 'iPhone' }, foto: FOTO },
    'autor',
    ['O rosto não conferiu', 'Foto tirada. O motivo fica gravado.'],
  ],
  [{ foto: FOTO }, 'recebe', ['Foto de comprovação tirada.']],
  [{ foto: null }, 'recebe', ['Sem foto: motivo não informado.']],
])('o passo diz o que ficou provado (%#)', (passo, de, frases) => {
  expect(frasesDoPasso(passo, de)).toEqual(frases)
})

/**
 * The angle brackets in the name and the slash in the number are deliberate: the first exercises
 * escaping, the second is the kind of number nomeDoPdf has to clean.
 */
const ENTREGA: DocumentoDoAlmoxarifado = {
  id: 'd1',
  numero: 'AX 12/3',
  tipo: 'saida',
  quando: AGORA,
  localId: 'central',
  localNome: 'Almoxarifado',
  destino: { tipo: 'pessoa', funcionarioId: 'ana', nome: 'Ana <Lima>', matricula: '77' },
  motivo: 'desgaste',
  chaveIdempotencia: 'k',
  confirmacaoFacial: confere.confirmacao!,
  linhas: [
    { itemId: 'i', nome: 'Bota', unidade: 'par', tamanho: '40', quantidade: 2, ca: '123', caValidade: '2027-01-31' },
  ],
}

test('o comprovante traz o que saiu, com que CA, e como se provou quem recebeu', async () => {
  const html = await papelDoComprovante({ documento: ENTREGA, marca, fotoDataUrl: FOTO })
  const texto = textoDe(html)
  for (const parte of [
    'Comprovante de entrega de material',
    'Ana <Lima>',
    'CA 123, válido até 31/01/2027',
    '2 pares',
    'Troca por desgaste',
    'Confirmado por reconhecimento facial em 10/03 15:00, aparelho iPhone. Foto do momento guardada no sistema.',
  ])
    expect(texto).toContain(parte)
  // Looked up in the raw HTML because an image source is an attribute, which textContent leaves
  // out.
  expect(html).toContain(FOTO)
  expect(html).toContain('Código do comprovante')
})

test('com os pop-ups bloqueados o comprovante diz o que fazer', async () => {
  // window.open answers null when the browser blocks the pop-up.
  vi.spyOn(window, 'open').mockReturnValue(null)
  expect(await imprimirComprovante({ documento: ENTREGA, marca, fotoDataUrl: null })).toBe(
    'Libere os pop-ups deste site para imprimir o comprovante.',
  )
})

test('nomes de arquivo e de motivos', () => {
  // The space and the slash both become hyphens, while an empty or null number falls back to a
  // fixed file name.
  expect([nomeDoPdf('AX 12/3'), nomeDoPdf(''), nomeDoPdf(null)]).toEqual([
    'AX-12-3.pdf',
    'comprovante.pdf',
    'comprovante.pdf',
  ])
  // One reason reads differently by kind of movement, and a reason outside the vocabulary comes
  // back as it was written.
  expect([rotuloDoMotivo('perda', 'dano'), rotuloDoMotivo('saida', 'dano'), rotuloDoMotivo('perda', 'antigo')]).toEqual(
    ['Dano no estoque', 'Reposição por dano', 'antigo'],
  )
})

const bem = (n: number, campos: Partial<Ativo> = {}): Ativo => ({
  id: `b${n}`,
  patrimonio: `PAT-${n}`,
  categoria: 'Rádio HT',
  ...campos,
})
/**
 * Eight is two more than the declaration names, which gives the "mais 2" below.
 */
const oito = Array.from({ length: 8 }, (_, i) => bem(i + 1))

// The rows cover a name with spaces around it, an empty name with an empty category, and an empty
// list, which takes the plural "tudo".
test.each<[string, Pick<Ativo, 'patrimonio' | 'categoria'>[], string]>([
  [' Ana ', [bem(1)], 'Ana recebe PAT-1 (Rádio HT) e se compromete a devolver nas mesmas condições.'],
  ['', [bem(1, { categoria: '' })], 'A pessoa recebe PAT-1 e se compromete a devolver nas mesmas condições.'],
  ['Ana', [], 'Ana recebe os bens da lista e se compromete a devolver tudo nas mesmas condições.'],
])('a declaração de "%s"', (nome, bens, frase) => {
  expect(declaracaoDoTermo(nome, bens)).toBe(frase)
})

test('a declaração nomeia seis bens e conta os outros', () => {
  const frase = declaracaoDoTermo('Ana', oito)
  expect(frase).toContain('PAT-6 (Rádio HT) e mais 2 e se compromete a devolver tudo')
  expect(frase).not.toContain('PAT-7')
})

test('o termo sai em duas vias; o de um bem só é a ficha dele', () => {
  // Spread into both terms, so the two layouts are compared on the same delivery and differ only
  // in their assets.
  const entrega = {
    pessoa: { nome: 'Ana', matricula: '77' },
    posto: 'Portaria',
    observacao: 'Com capa',
    marca,
    agoraMs: Date.parse(AGORA),
    confirmacao: confirmacaoDoTermo(semRosto, false),
  }
  const deUm = textoDe(termoDosBens({ ...entrega, itens: [{ ativo: bem(1, { serie: 'S1' }) }] }))
  // Two matches, one for each copy. The space is optional because neighbouring table cells may
  // have no whitespace between them.
  expect(deUm.match(/Número de série ?S1/g)).toHaveLength(2)
  expect(deUm).toContain('Câmera indisponível — sem assinatura nem foto')
  expect(deUm).toMatch(/Observações ?Com capa/)

  // 100_00 is in cents, so eight assets of R$ 100,00 add up to the R$ 800,00 expected below.
  const deVarios = textoDe(
    termoDosBens({ ...entrega, itens: oito.map(ativo => ({ ativo: { ...ativo, valorAquisicaoCentavos: 100_00 } })) }),
  )
  // With several assets the observation is a note under the declaration, with a colon, instead of
  // the table row used for a single one.
  expect(deVarios).toContain('Observações: Com capa')
  expect(deVarios).toMatch(/R\$\s800,00/)
  // A drawn signature alone makes no confirmation block.
  expect(confirmacaoDoTermo(null, true)).toBeNull()
  // With no face result, the text falls back to the sentence about the photo.
  expect(confirmacaoDoTermo({ foto: FOTO }, true)).toMatchObject({
    texto: 'Foto de comprovação tirada no momento da entrega.',
    forma: 'Foto tirada no momento da entrega, com assinatura',
  })
})
