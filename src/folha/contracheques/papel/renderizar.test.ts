/*
 * Checks the finished HTML of the payslip pages rather than the drawing functions one by one. Most
 * cases change a single sample document, render it in some model and read the result either as
 * markup or as plain text. Together they cover escaping, printed figures, images, grouping by
 * workplace, the chart and the text that replaces the signature. Cases that run over the catalogue
 * pick up new models by themselves.
 */
import { Instante } from '@nuvem/comum/valores'
import { expect, test } from 'vitest'
import { oConferidoOuODeAgora } from '../comACiencia'
import { contrachequeDeExemplo } from '../contrachequeDeExemplo'
import type { DocumentoDePagamento } from '../documento'
import { MODELOS_DE_CONTRACHEQUE } from './modelos'
import { renderizarContracheques } from './renderizar'

const EXEMPLO = contrachequeDeExemplo('mensal', { nome: 'Alfa' })
/**
 * The merge is shallow: passing empresa or pessoa replaces the whole object of the sample.
 */
const pagina = (mudanca: Partial<DocumentoDePagamento>, modelo = 'classico') =>
  renderizarContracheques(modelo, [{ ...EXEMPLO, ...mudanca }])
/**
 * Drops everything up to the body tag, turns tags into spaces and collapses white space, so an
 * expectation can be one running sentence across several table cells. Entities are left encoded.
 */
const textoDe = (html: string) =>
  html
    .replace(/^[\s\S]*<body>/, '')
    .replace(/<[^>]+>/g, ' ')
    .replace(/\s+/g, ' ')

test.each(MODELOS_DE_CONTRACHEQUE)('no modelo $id, marcação em qualquer texto sai como texto', ({ id, tipos }) => {
  const empresa = { nome: 'Alfa', cnpj: '1', endereco: 'Rua', cor: '#123456', logo: 'https://alfa.example/a.png' }
  // The reviver visits every string at any depth and appends markup to it. Only tipo is spared,
  // since it must remain a valid document type; numbers pass unchanged.
  const envenenado = JSON.parse(JSON.stringify(contrachequeDeExemplo(tipos[0]!, empresa)), (campo, valor) =>
    typeof valor === 'string' && campo !== 'tipo' ? `${valor}"><xss>` : valor,
  )
  // The extra CSS tries to close the style element; the renderer removes each opening angle
  // bracket, so no tag can form.
  const html = renderizarContracheques(id, [envenenado], { cssExtra: '</style><xss>' })
  // Also catches fields that a drawing prints without having a value for them.
  expect(html).not.toMatch(/<xss|undefined|NaN/)
  // The name must still be there in escaped form, which shows that the text was encoded and not
  // merely dropped.
  expect(html).toContain('Maria Exemplo da Silva&quot;&gt;&lt;xss&gt;')
})

test('o clássico diz o período, cada verba, os totais e o recibo', () => {
  // February of a leap year, so the period has to end on the 29th.
  const texto = textoDe(pagina({ competencia: '2024-02' }))
  expect(texto).toContain('fevereiro de 2024 (01/02/2024 a 29/02/2024)')
  expect(texto).toContain('025 Adicional de periculosidade 30% 750,72')
  // The figures agree with each other: 3.492,03 - 485,22 = 3.006,81.
  expect(texto).toContain('Total de vencimentos 3.492,03 Total de descontos 485,22 Valor líquido R$ 3.006,81')
  // The tax base is earnings less INSS, 3.492,03 - 274,58 = 3.217,45.
  expect(texto).toContain('FGTS do mês 279,36 Base cálc. IRRF 3.217,45 Dep. IRRF 0')
  expect(texto).toContain('importância líquida de R$ 3.006,81 discriminada')
  // A code made only of spaces counts as none, and without codes the column heading goes too.
  expect(pagina({ verbas: [{ codigo: '  ', descricao: 'Salário', provento: 1 }] })).not.toContain('Cód.')
  expect(
    renderizarContracheques('classico', [EXEMPLO], { mostrarCpf: false, mostrarFgts: false, qr: false }),
  ).not.toMatch(/\*\*\*\.000|FGTS do mês|EXEM-PLO1/)
  expect(() => pagina({}, 'x')).toThrow('modelo de contracheque desconhecido: x')
})

// Columns are the company fields, the QR drawing and the image addresses expected in page order.
// Spaces inside the base64 are removed, while a plain http logo and a QR carrying an event handler
// yield no image at all.
test.each([
  ['um logo com espaço no meio', { logo: 'data:image/png;base64,AA BB' }, null, ['data:image/png;base64,AABB']],
  ['um logo sem https', { logo: 'http://alfa.example/a.png' }, null, []],
  ['um QR com evento', {}, '<svg onload="x()"></svg>', []],
  [
    'um QR seguido de outra coisa',
    {},
    '<svg></svg><iframe src=x>',
    [expect.stringMatching(/^data:image\/svg\+xml;base64,/)],
  ],
])('as imagens de um documento com %s', (_, empresa, qrSvg, imagens) => {
  const html = pagina({ empresa: { nome: 'Alfa', ...empresa }, autenticidade: { codigo: 'ABC', url: '/v/ABC', qrSvg } })
  expect([...html.matchAll(/<img src="([^"]+)"/g)].map(([, endereco]) => endereco)).toEqual(imagens)
  // An accepted QR enters as a data address inside an img, so no raw svg may appear in the page.
  expect(html).not.toMatch(/<svg|<iframe/)
  // The written code stays even when the QR drawing is refused.
  expect(textoDe(html)).toContain('Código: ABC')
})

test('o lote separa por posto, com uma capa e as pessoas por nome; o de outro cliente é outro, ainda que se chame igual', () => {
  // Caio shares the workplace Torre with others but has a different lote, which must be enough to
  // set him apart.
  const de = (nome: string, posto: string | null, lote?: string) => ({ ...EXEMPLO, pessoa: { nome, posto }, lote })
  const docs = [de('Zeca', 'Torre'), de('Bia', null), de('Álvaro', 'Torre'), de('Caio', 'Torre', 'Torre · Cais')]
  const folhas = renderizarContracheques('lote-do-posto', docs).split('<section').slice(1)
  // Each section is either a cover, read by its h1, or a slip, read by the employee's name. Only
  // one of the two groups matches, and join turns the other, undefined, into nothing.
  expect(folhas.map(folha => /<h1>(.*?)<|Colaborador<\/span><b>(.*?)</.exec(folha)!.slice(1).join(''))).toEqual([
    'Torre',
    'Álvaro',
    'Zeca',
    'Sem local de trabalho',
    'Bia',
    'Torre · Cais',
    'Caio',
  ])
})

test('o gráfico reparte os proventos, e um líquido negativo conta zero', () => {
  // Shares are taken over total earnings: 274,58 / 3.492,03 is 7,86%, printed as 8%, and the net
  // 3.006,81 gives 86%.
  expect(textoDe(pagina({}, 'cartao-grafico'))).toContain(
    '+R$ 212,40 em relação ao mês anterior INSS R$ 274,58 (8%) Vale-transporte R$ 150,14 (4%) Alimentação R$ 60,50 (2%) Líquido R$ 3.006,81 (86%)',
  )
  expect(pagina({ liquido: -5 }, 'moderno')).toContain('Líquido R$ 0,00 (0%)')
})

test.each(MODELOS_DE_CONTRACHEQUE.filter(({ grupo }) => grupo !== 'Outros documentos'))(
  'no modelo $id, quem conferiu no portal não tem linha para assinar: lê-se o que disse, e quando',
  ({ id }) => {
    // 17:32 in UTC is 14:32 in the printed text, three hours earlier.
    const em = Instante.deMillis(Date.parse('2026-10-06T17:32:00Z'))
    const publicado = { documento: EXEMPLO, hash: 'x', ciencia: { uid: 'u', em, hash: '3f9a01c27be4ffff' } }
    // The unchanged document takes on the acknowledgement; the one whose net differs from the
    // published one does not.
    const [conferido, outros] = [EXEMPLO, { ...EXEMPLO, liquido: 1 }].map(doc => oConferidoOuODeAgora(doc, publicado))
    const disse =
      'Recebi e conferi. Maria Exemplo da Silva, no Portal do Colaborador, em 06/10/2026 às 14:32. Código 3f9a01c27be4'
    const texto = textoDe(renderizarContracheques(id, [conferido!]))
    // Splitting gives one piece more than the occurrences: three pieces for the two copies of
    // duas-vias, two for the others.
    expect(texto.split(disse)).toHaveLength(id === 'duas-vias' ? 3 : 2)
    // Looks after the last statement, where a line for signing by hand would otherwise follow.
    expect(texto.split(disse).at(-1)).not.toMatch(/Declaro ter recebido|Data ____/)
    // Com outros valores, o que se imprime é o de agora, por assinar.
    expect(textoDe(renderizarContracheques(id, [outros!]))).not.toContain('Recebi e conferi')
  },
)
