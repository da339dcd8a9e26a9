/*
 * Checks the automatic placing of signature fields end to end: jsPDF writes real PDFs, pdf.js
 * reads their text back, and posicionarCampos gets that text with a list of people. The cases
 * cover marks, signature lines, free space at the end, the limit per envelope and the reasons
 * given when no place is found. Positions are compared as fractions of the page, with y growing
 * downwards. A few tests skip the PDF and feed hand-made items to the functions.
 */
import { jsPDF } from 'jspdf'
import { expect, test, vi } from 'vitest'
import { MAXIMO_DE_CAMPOS } from '../envelope/constantes'
import type { CampoDeAssinatura } from '../tipos'
import { nomeBateComRotulo, type PessoaDoPosicionamento } from './distribuirLinhas'
import type { TextoDaPagina } from './linhasDaPagina'
import { camposDasMarcas } from './marcas'
import { posicionarCampos, resumoDoPosicionamento } from './posicionarCampos'
import { textoDasPaginas } from './textoDasPaginas'

// Vitest lifts this mock above the imports, so textoDasPaginas already gets this reader, built on
// the legacy pdf.js build; verbosity 0 silences its warnings.
vi.mock('@/data/pdf/leitor', async () => {
  const { getDocument } = await import('pdfjs-dist/legacy/build/pdf.mjs')
  const semAvisos = (pedido: object) => getDocument({ ...pedido, verbosity: 0 })
  return { leitorDePdfComWorker: async () => ({ getDocument: semAvisos }) }
})

const ANA = { id: 'ana', nome: 'Ana Beatriz Moura' }
const RUI = { id: 'rui', nome: 'Rui Prado' }
const LIA = { id: 'lia', nome: 'Lia Sá', papel: 'testemunha' } as const
const IVO = { id: 'ivo', nome: 'Ivo Reis', papel: 'testemunha' } as const
const RISCO = '_'.repeat(30)

type Escrito = readonly [texto: string, x: number, y: number]

/** Um A4 em milímetros, com os textos de cada página. */
async function paginasCom(...paginas: Escrito[][]): Promise<TextoDaPagina[]> {
  const pdf = new jsPDF({ unit: 'mm', format: 'a4' })
  for (const [i, textos] of paginas.entries()) {
    // jsPDF starts with one page, so just the later ones are added.
    if (i) pdf.addPage()
    for (const [texto, x, y] of textos) pdf.setFontSize(11).text(texto, x, y)
  }
  return textoDasPaginas(pdf.output('arraybuffer'))
}

let ultimo = 0
const posicionar = (
  paginas: TextoDaPagina[],
  pessoas: PessoaDoPosicionamento[],
  existentes: readonly CampoDeAssinatura[] = [],
) => posicionarCampos(paginas, 'doc', pessoas, existentes, () => `c${++ultimo}`)

const deQuem = (campos: readonly CampoDeAssinatura[]) =>
  campos.map(({ pagina, tipo, signatarioId }) => `${pagina} ${tipo} ${signatarioId}`)

test('as marcas viram campos, também a que o PDF partiu em pedaços; a de ninguém é dita, e a repetida não dobra', async () => {
  const comeco = 'Eu concordo. {{assin'
  // The second piece must start exactly where the first ends. The size has to match the 11 used in
  // paginasCom, or the measured width would leave a gap or an overlap.
  const largura = new jsPDF({ unit: 'mm' }).setFontSize(11).getTextWidth(comeco)
  const paginas = await paginasCom([
    [comeco, 20, 100],
    ['atura_1}}', 20 + largura, 100],
    ['{{Rubrica_2}} e {{texto_1}}', 20, 150],
    ['{{assinatura_3}}', 20, 200],
  ])
  const primeira = posicionar(paginas, [ANA, RUI])
  expect(deQuem(primeira.campos)).toEqual(['1 assinatura ana', '1 visto rui', '1 texto ana'])
  expect(primeira.campos.map(({ rotulo }) => rotulo)).toEqual([null, null, 'Campo 1'])
  // Four marks are read, but the headline counts the 3 that were placed; the one for a third
  // person in a list of two gets its own line and turns the tone to atencao.
  expect(primeira).toMatchObject({
    como: 'marcas',
    tom: 'atencao',
    linhas: [
      'Encontramos 3 marcas no documento ({{assinatura_1}}…) e já posicionamos os campos — confira.',
      '{{assinatura_3}} na página 1 — não há a 3ª pessoa na lista',
    ],
  })
  const [assinatura] = primeira.campos
  // The baseline is at 100 mm of 297, about 0.337 of the height, and the field must cross it.
  expect(assinatura!.y).toBeLessThan(100 / 297)
  expect(assinatura!.y + assinatura!.h).toBeGreaterThan(100 / 297)

  const segunda = posicionar(paginas, [ANA, RUI], primeira.campos)
  expect(segunda.campos).toEqual([])
  expect(segunda.linhas[0]).toBe('As marcas do documento já têm campo.')
})

test('as linhas vão pelo nome, às testemunhas e pela ordem; a lacuna de um parágrafo não é lugar de assinar', async () => {
  const paginas = await paginasCom(
    [
      [`O valor de ${RISCO} reais será pago no dia combinado`, 20, 60],
      ['Visto:', 140, 280],
      [RISCO.slice(0, 15), 153, 280],
    ],
    [
      [RISCO, 20, 100],
      ['CONTRATANTE', 30, 105],
      [RISCO, 120, 100],
      ['Ana B. Moura', 130, 105],
      [`Testemunha 2: ${RISCO}`, 20, 150],
      [RISCO, 20, 180],
      ['Fiador', 30, 185],
    ],
  )
  // Ana takes the line with her name, so CONTRATANTE goes to Rui by order. “Testemunha 2” goes to
  // Ivo, the second witness, and Lia stays without a place although “Fiador” is left over.
  const { campos, linhas, tom } = posicionar(paginas, [ANA, RUI, LIA, IVO])
  // Quem já tem onde pôr o visto ainda tem de assinar.
  expect(deQuem(campos)).toEqual(['1 visto ana', '2 assinatura rui', '2 assinatura ana', '2 assinatura ivo'])
  expect(tom).toBe('atencao')
  expect(linhas).toEqual([
    'Encontramos 4 lugares de assinatura e já posicionamos — confira.',
    'Página 1: Ana (linha “Visto”) — pela ordem da lista.',
    'Página 2: Rui (linha “CONTRATANTE”) — pela ordem da lista.',
    'Página 2: Ana — pelo nome escrito junto da linha.',
    'Página 2: Ivo (linha “Testemunha 2”) — linha de testemunha.',
    'Lia ficou sem lugar neste documento — a assinatura vai na página de registro (ou arraste um campo).',
    '“Fiador” na página 2: sobrou — ninguém mais na lista para assinar ali.',
  ])
  // The left edge at 20 of 210 mm rounds to 10%, and the bottom rests on the rule: 100 of 297 mm
  // rounds to 34%.
  const doRui = campos[1]!
  expect([doRui.x, doRui.y + doRui.h].map(n => Math.round(n * 100))).toEqual([10, 34])
})

test('o mesmo rótulo em duas páginas é da mesma pessoa, e procurar de novo não repete os campos', async () => {
  const linha: Escrito = [`CONTRATANTE: ${RISCO}`, 20, 100]
  const paginas = await paginasCom([linha], [['Anexo', 20, 20]], [linha])
  const { campos, linhas } = posicionar(paginas, [ANA])
  expect(deQuem(campos)).toEqual(['1 assinatura ana', '3 assinatura ana'])
  expect(linhas[1]).toBe('Página 1: Ana (linha “CONTRATANTE”) — pela ordem da lista.')
  // Fields passed as existing count as a place for Ana, so nobody is reported as missing and the
  // tone stays ok.
  expect(posicionar(paginas, [ANA], campos)).toMatchObject({
    campos: [],
    linhas: ['As linhas de assinatura do documento já têm campo.'],
    tom: 'ok',
  })
})

test('sem marca nem linha, assina-se no espaço livre do fim: dois por fileira, e o último no meio', async () => {
  const paginas = await paginasCom([['Declaro que recebi o uniforme.', 20, 40]])
  const { como, campos, linhas } = posicionar(paginas, [ANA, RUI, LIA])
  expect(como).toBe('livre')
  expect(linhas[0]).toContain('Reservamos o lugar de cada uma das 3 pessoas no espaço livre do fim da página 1')
  const [um, dois, tres] = campos as [CampoDeAssinatura, CampoDeAssinatura, CampoDeAssinatura]
  expect(dois.y).toBe(um.y)
  expect(dois.x).toBeGreaterThan(um.x + um.w)
  expect(tres.y).toBeGreaterThan(um.y + um.h)
  expect(tres.x + tres.w / 2).toBeCloseTo(0.5)
})

test.each([
  ['digitalizado', [], 'Este PDF parece ser só imagem'],
  ['cheio', Array.from({ length: 40 }, (_, i): Escrito => ['texto corrido', 20, 20 + i * 6.5]), 'nem espaço livre'],
])('num PDF %s não há lugar, e diz-se por quê', async (_, textos, frase) => {
  const resultado = posicionar(await paginasCom(textos), [ANA])
  expect(resultado).toMatchObject({ como: 'nada', campos: [], tom: 'atencao' })
  expect(resultado.linhas[0]).toContain(frase)
})

test('o que passa do máximo de um envio fica de fora e é dito', async () => {
  const paginas = await paginasCom([['{{assinatura_1}} {{visto_1}}', 20, 100]])
  // The limit is on the whole envelope, so fields of another document use it up too.
  const cheio = (quantos: number) =>
    Array.from({ length: quantos }, () => ({ documentoId: 'outro' }) as CampoDeAssinatura)
  // With 199 of 200 taken there is room for one: the signature stays and the visto is cut. With
  // all 200 taken the headline goes as well, and the limit sentence stands alone.
  const comUmLugar = posicionar(paginas, [ANA], cheio(MAXIMO_DE_CAMPOS - 1))
  expect(deQuem(comUmLugar.campos)).toEqual(['1 assinatura ana'])
  expect(comUmLugar.linhas[1]).toBe('1 campo(s) não couberam: o máximo é 200 por envio.')
  expect(posicionar(paginas, [ANA], cheio(MAXIMO_DE_CAMPOS)).linhas).toEqual([
    '2 campo(s) não couberam: o máximo é 200 por envio.',
  ])
})

test('numa página virada, o campo fica onde se vê a marca', () => {
  // Um A4 em pé com /Rotate 90: o texto sobe no papel e lê-se deitado na tela.
  const vista = { w: 842, h: 595, transform: [0, 1, 1, 0, 0, 0] }
  // The view matrix turns (x, y) into (y, x), so the mark at (300, 400) on paper shows at (400,
  // 300) on a screen of 842 × 595, running to the right.
  const item = { str: '{{assinatura_1}}', transform: [0, 12, -12, 0, 300, 400], width: 90, height: 12 }
  const { campos } = posicionar([{ pagina: 1, itens: [item], vista }], [ANA])
  const { x, y, h } = campos[0]!
  expect(x).toBeCloseTo(400 / 842)
  expect(Math.abs(y + h / 2 - 300 / 595)).toBeLessThan(0.02)
})

// An initial can stand for a name and “de” is skipped, but a first name alone is not enough, and
// an empty name does not match.
test.each([
  ['Ana Paula Souza', 'Ana Souza', true],
  ['Ana P. Souza', 'Ana Paula de Souza', true],
  ['Ana', 'Ana Souza', false],
  ['Diretora', '', false],
])('o rótulo "%s" é de "%s"? %s', (rotulo, nome, bate) => expect(nomeBateComRotulo(rotulo, nome)).toBe(bate))

test('os lugares de um papel do sistema: só os que se entendem', () => {
  // These are fractions of the page, so y = 1.1 falls outside and that place is dropped, as is the
  // unknown carimbo. The mark is trimmed but keeps its capital letter in texto.
  const lugar = { pagina: 1, x: 0.1, y: 0.8, w: 0.3, h: 0.05 }
  expect(
    camposDasMarcas([
      { ...lugar, marca: ' Rubrica_2 ' },
      { ...lugar, marca: 'assinatura_1', y: 1.1 },
      { ...lugar, marca: 'carimbo_1' },
    ]),
  ).toEqual([{ ...lugar, tipo: 'visto', pessoa: 2, texto: '{{Rubrica_2}}' }])
})

test('o resumo de um PDF que serve a muita gente', async () => {
  // A nada result has no summary of its own, so the blank page shows the first line written by
  // posicionarCampos.
  const resumo = async (...textos: Escrito[]) => resumoDoPosicionamento(posicionar(await paginasCom(textos), [ANA]))
  expect(await resumo([`Assinatura: ${RISCO}`, 20, 100])).toContain('Achamos a linha de assinatura no PDF')
  expect(await resumo()).toContain('só imagem')
})
