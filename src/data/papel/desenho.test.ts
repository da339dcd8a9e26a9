/*
 * Feeds damaged or partial stored layouts to normalizarLayout and checks what comes out, so the
 * tests pin the numbers behind its limits and defaults. Most cases go through comTopo, which wraps
 * a few elements in a header and hands back the normalised ones. Since the header gets its missing
 * fields back, results hold more elements than were passed in, and several tests filter or
 * destructure to reach the ones they care about. The watermark size cases go one step further and
 * pass the result to marcaQueCabe.
 */
import { expect, test } from 'vitest'
import { elementosDoTopoPadrao, normalizarLayout, type TextoDoLayout } from './desenho'
import { marcaQueCabe } from './estilo'

/**
 * No altura is given, so the band takes the default 250, the height that the y limits expected
 * below depend on.
 */
const comTopo = (...elementos: unknown[]) => normalizarLayout({ topo: { elementos } })!.topo.elementos
const titulo = { ...elementosDoTopoPadrao()[0]! }
const png = (letras: number) => `data:image/png;base64,${'A'.repeat(letras)}`

test.each([null, 'x', [], {}, { topo: null }, { topo: [] }])('%j não é um layout', valor =>
  expect(normalizarLayout(valor)).toBeNull(),
)

test('o campo que falta volta no lugar padrão, com um id que ninguém usa', () => {
  // The line has the id 'numero' but no role, so the real number field still has to come back, and
  // under another id.
  const elementos = comTopo({ id: 'numero', tipo: 'linha' }, titulo)
  expect(elementos.map(e => [e.id, e.obrigatorio])).toEqual([
    ['numero', undefined],
    ['titulo', 'titulo'],
    ['numero-2', 'numero'],
    ['selo', 'selo'],
    ['empresa', 'empresa'],
    ['empresa-linha', 'empresaLinha'],
  ])
  expect(elementos[2]).toMatchObject({ x: 1100, y: 100 })
})

test('numa faixa baixa, os campos que voltam ficam um embaixo do outro', () => {
  // At 180 the defaults shrink by 180/225 = 0.8: the title spans 32 to 80, the number 80 to 136
  // and the seal 140 to 180, exactly the bottom edge.
  const { elementos } = normalizarLayout({ topo: { altura: 180, elementos: [] } })!.topo
  const [titulo, numero, selo] = elementos as [TextoDoLayout, TextoDoLayout, TextoDoLayout]
  expect(titulo.y + titulo.h).toBeLessThanOrEqual(numero.y)
  expect(numero.y + numero.h).toBeLessThanOrEqual(selo.y)
  expect(selo.y + selo.h).toBeLessThanOrEqual(180)
})

test('de dois que se dizem o título, o primeiro fica com o papel', () => {
  // The loser keeps its place as ordinary text; only its role is taken away.
  const elementos = comTopo(titulo, { ...titulo, id: 'outro' })
  expect(elementos.filter(e => e.obrigatorio === 'titulo').map(e => e.id)).toEqual(['titulo'])
  expect(elementos.find(e => e.id === 'outro')).toBeDefined()
})

test('um campo do documento fica inteiro na faixa, legível e com o dado que ele mostra', () => {
  const [mexido] = comTopo({
    ...titulo,
    x: -500,
    y: 240,
    w: 20,
    h: 5,
    opacidade: 0,
    rot: 45,
    conteudo: 'Oi',
    tamanho: 50,
  })
  // The height first grows from 5 to 30, and only then is y held to 250 - 30 = 220.
  expect(mexido).toMatchObject({ x: 0, y: 220, w: 150, h: 30, opacidade: 60, rot: 0, tamanho: 60 })
  expect((mexido as TextoDoLayout).conteudo).toBe('{{documento.titulo}}')
  const [comTexto] = comTopo({ ...titulo, conteudo: 'Papel: {{ Documento.Titulo }}' })
  expect((comTexto as TextoDoLayout).conteudo).toBe('Papel: {{ Documento.Titulo }}')
})

test('valores impossíveis tomam o padrão ou o limite, e o que não é elemento sai', () => {
  // 'constructor' exists on every object by inheritance, so it checks that only the table's own
  // keys count as types.
  const estranhos = [null, 3, { tipo: 'texto' }, { id: '"><script>', tipo: 'texto' }, { id: 'a', tipo: 'constructor' }]
  const [texto, ...resto] = comTopo(
    { id: 't', tipo: 'texto', cor: 'red;}', tamanho: Number.NaN, x: 9e9, fonte: 'Comic', fundo: 'url(x)', rot: '90' },
    ...estranhos,
  )
  expect(texto).toMatchObject({ cor: '#0f172a', tamanho: 100, x: 1890, fonte: 'sistema', fundo: null, rot: 0 })
  expect(resto.every(e => e.obrigatorio)).toBe(true)
})

test('as imagens do cabeçalho e do rodapé dividem o mesmo espaço', () => {
  const imagem = (id: string, letras: number) => ({ id, tipo: 'imagem', origem: 'enviada', src: png(letras) })
  // The address prefix adds 22 characters, so a and b use 680,044 of the 900,000. c would pass the
  // total and is skipped, yet the small d after it still fits.
  const layout = normalizarLayout({
    topo: { elementos: [imagem('a', 340_000), imagem('b', 340_000), imagem('grande', 400_000)] },
    rodape: { elementos: [imagem('c', 340_000), imagem('d', 1000), { ...imagem('e', 4), src: 'https://x/y.png' }] },
  })!
  const ids = [...layout.topo.elementos, ...layout.rodape!.elementos].map(e => e.id)
  expect(ids.filter(id => id.length === 1 || id === 'grande')).toEqual(['a', 'b', 'd'])
})

test.each([
  ['Só latinas 🙂 → é', 'Só latinas   é'],
  ['🙂🙂', 'RASCUNHO'],
])('a marca-d’água %j sai %j', (texto, sai) =>
  expect(normalizarLayout({ topo: {}, marcaDagua: { texto } })!.marcaDagua.texto).toBe(sai),
)

test.each([
  ['curta', 'RASCUNHO', 'retrato', 80],
  ['comprida', 'SOMENTE PARA CONFERENCIA INTERNA', 'retrato', 23],
  ['comprida num papel deitado', 'SOMENTE PARA CONFERENCIA INTERNA', 'paisagem', 34],
] as const)('a marca-d’água %s cabe na página', (_, texto, orientacao, tamanho) => {
  // Both texts are under the 40-character cut and no size is given, so each case starts from the
  // default 80 and any smaller number comes from marcaQueCabe.
  const marca = normalizarLayout({ topo: {}, marcaDagua: { texto } })!.marcaDagua
  expect(marcaQueCabe(marca, orientacao).tamanho).toBe(tamanho)
})

test('um rodapé sem elemento não existe, e texto que mal se lê no branco volta ao escuro', () => {
  const layout = normalizarLayout({
    topo: {},
    rodape: { altura: 100 },
    tema: { corTexto: '#DDDDDD', corMarca: '#AABBCC' },
  })!
  expect(layout.rodape).toBeNull()
  // Only the text colour is held to a contrast with white; the brand colour is just lower-cased.
  expect(layout.tema).toMatchObject({ corTexto: '#0f172a', corMarca: '#aabbcc' })
})
