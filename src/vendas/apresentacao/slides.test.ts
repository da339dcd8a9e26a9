/*
 * Exercises the path from a deck of slides to HTML, and the filters around it: which slides leave,
 * which titles and cut lists are reported, how a theme is resolved, and which colours, icons and
 * images are accepted. Most cases build a deck with `capaDeTeste` or `novoSlide`, wrap it in
 * `contextoDeTeste`, and look for fragments of the returned string, so class names, data
 * attributes and CSS variables act as the contract. Each test builds its own context; only the
 * cover layout and two small helpers are shared.
 */
import { expect, test } from 'vitest'
import type { Ator } from '@/sessao/permissoes/ator'
import { acesso } from '../acesso'
import { layoutsPorId } from '../layouts/catalogo'
import { textosDaProposta } from '../propostas/textosDaProposta'
import { htmlDoSlide } from './comporSlide'
import { corDoTema, ehEscura } from './cores'
import { novoSlide } from './deck'
import { svgDoIcone } from './icones'
import { imagemValida } from './imagens'
import { capaDeTeste, contextoDeTeste, FOTO_DE_TESTE } from './paraTestes'
import { listasCortadas, slidesDoDeck, titulosDosSlides } from './slidesDoDeck'
import { resolverTema } from './temas'
import type { ContextoDoDeck } from './tipos'

const capa = layoutsPorId.get('capa')!
/**
 * Every slide is drawn with the cover layout, whatever its own `layout` says. The index is
 * zero-based but the slide number starts at 1, and the total is fixed at 9 whatever the length of
 * the deck.
 */
const desenhar = (contexto: ContextoDoDeck, i = 0) => htmlDoSlide(contexto, contexto.deck.slides[i]!, i + 1, 9, capa)
/**
 * `outros` is spread last, so a test can replace the id as well as add `z`, `atras` or a fill.
 * Elements that must be told apart need their own id.
 */
const forma = (outros: object) => ({ id: 'f', tipo: 'forma', forma: 'retangulo', ...outros })

test('no papel o espaço vazio não se escreve; no estúdio, leva a dica dele', () => {
  const slides = [capaDeTeste('a', { espacos: { titulo: { t: 'texto', v: '<b>{{cliente}}</b> **sim**' } } })]
  const papel = desenhar(contextoDeTeste(slides))
  // Tags typed into a text come out escaped, while the `**` marks become real bold. The client
  // field is filled in between the two, so one string covers escaping, substitution and
  // formatting.
  expect(papel).toContain('&lt;b&gt;Condomínio Jardim das Acácias&lt;/b&gt; <b>sim</b></h1>')
  expect(papel).not.toContain('cp-sub')
  const estudio = desenhar(contextoDeTeste(slides, { modo: 'editor' }))
  expect(estudio).toContain('data-slide="a"')
  // The same empty subtitle that left no `cp-sub` on paper must exist in the editor, because the
  // studio needs an element to attach clicks to.
  expect(estudio).toContain('data-espaco="subtitulo"><span class="tk-dica">Subtítulo</span>')
})

test('a variante que o layout não tem vale a primeira, e um layout que sumiu não derruba o deck', () => {
  const contexto = contextoDeTeste([capaDeTeste('a', { variante: 'antiga' })])
  expect(desenhar(contexto)).toContain('tk-l-capa tk-v-marca')
  // Passing `undefined` stands for a layout id absent from the catalogue: the slide still renders,
  // with the `padrao` variant class and a visible message instead of an exception.
  const semLayout = htmlDoSlide(contexto, contexto.deck.slides[0]!, 1, 1, undefined)
  expect(semLayout).toContain('tk-v-padrao')
  expect(semLayout).toContain('Layout desconhecido')
})

// The theme background depends on the variant: `marca` takes the company colour and `foto` the
// plain theme background. An image id without a stored image falls back to that same plain
// background, and `escurecer: 60` becomes a black layer of opacity 0.6, which also makes the slide
// count as dark.
test.each([
  [{ t: 'tema' }, 'marca', 'background:#1e6b52', true],
  [{ t: 'tema' }, 'foto', 'background:#ffffff', false],
  [{ t: 'cor', cor: '#ffe08a' }, 'marca', 'background:#ffe08a', false],
  [{ t: 'imagem', id: 'sumiu' }, 'foto', 'background:#ffffff', false],
  [{ t: 'imagem', id: 'ponto', escurecer: 60 }, 'foto', 'linear-gradient(rgba(0,0,0,0.6)', true],
])('o fundo %o na variante %s sai %s', (fundo, variante, estilo, escuro) => {
  const html = desenhar(
    contextoDeTeste([capaDeTeste('a', { fundo, variante })], {
      corDaEmpresa: '#1e6b52',
      imagens: { ponto: FOTO_DE_TESTE },
    }),
  )
  expect(html).toContain(estilo)
  // The pattern accepts `tk-escuro` only inside a class attribute, so the same word elsewhere in
  // the markup cannot satisfy it.
  expect(/class="[^"]*tk-escuro/.test(html)).toBe(escuro)
})

// Text colours are recalculated against the slide's real background. On the green #16a34a the dark
// letter reads better than white, so `--prim` turns into #0f172a and the secondary text into the
// same colour as rgba(15,23,42). A white background in the dark theme likewise needs dark text.
// The empty string in the last row only fills the tuple, since every string contains it.
test.each([
  ['corporativo', '#16a34a', { t: 'tema' }, 'marca', '--prim:#0f172a', '--texto2:rgba(15,23,42'],
  ['noturno', '#1e6b52', { t: 'cor', cor: '#ffffff' }, 'foto', '--texto:#0f172a', '--fundo:#ffffff'],
  ['corporativo', '#1e6b52', { t: 'marca' }, 'foto', '--prim-escuro:#ffffff', ''],
])('no tema %s da empresa %s, as letras se leem no fundo %o', (tema, corDaEmpresa, fundo, variante, ...cores) => {
  const slides = [capaDeTeste('a', { fundo, variante }), capaDeTeste('b')]
  const contexto = contextoDeTeste(slides, { corDaEmpresa, deck: { tema } })
  for (const cor of cores) expect(desenhar(contexto)).toContain(cor)
  // The overrides belong to the slide that needs them: the neighbour on its default background
  // must carry no `--prim` and inherit the deck's theme.
  expect(desenhar(contexto, 1)).not.toContain('--prim')
})

// Insets are in thousandths of the slide: `e: 100` gives 160px of a 1600px width and `b: 50` gives
// 45px of a 900px height. Dropping the frame also drops its inset, but an inset set on the slide
// itself still applies.
test('a moldura da cor principal escurece num fundo igual a ela, e o slide pode dispensá-la com o recuo', () => {
  const moldura = { livres: [forma({ preenchimento: 'prim' })], recuo: { e: 100 } }
  const contexto = contextoDeTeste(
    [
      capaDeTeste('a'),
      capaDeTeste('b', { fundo: { t: 'marca' } }),
      capaDeTeste('c', { semMoldura: true }),
      capaDeTeste('d', { semMoldura: true, recuo: { b: 50 } }),
    ],
    { deck: { moldura } },
  )
  const [clara, daMarca, semMoldura, comRecuo] = [0, 1, 2, 3].map(i => desenhar(contexto, i)) as [
    string,
    string,
    string,
    string,
  ]
  expect(clara).toContain(`fill="${contexto.tema.prim}"`)
  expect(clara).toContain('--rec-e:160px')
  // On the brand background a `prim` shape would vanish, so it is painted with the deeper shade of
  // the same scale.
  expect(daMarca).toContain(`fill="${contexto.tema.primProfundo}"`)
  expect(semMoldura).not.toMatch(/tk-moldura|--rec-/)
  expect(comRecuo).toContain('--rec-b:45px')
})

test('os elementos livres se empilham pela ordem deles, e os de trás ficam antes do conteúdo', () => {
  const livres = [
    forma({ id: 'alto', z: 600 }),
    forma({ id: 'um', z: 5 }),
    forma({ id: 'dois', z: 5 }),
    forma({ id: 'fundo', z: 9, atras: true }),
  ]
  const html = desenhar(contextoDeTeste([capaDeTeste('a', { livres })], { modo: 'editor' }))
  // The matches come in document order. `um` and `dois` share z 5 and keep their array order, and
  // `fundo` precedes the content despite its z of 9, because `atras` outranks z.
  expect(html.match(/data-livre="\w+"|tk-miolo/g)).toEqual([
    'data-livre="fundo"',
    'tk-miolo',
    'data-livre="um"',
    'data-livre="dois"',
    'data-livre="alto"',
  ])
  // The written z-index is not the stored z: 600 comes out as 510 in front, and 9 comes out as 2
  // behind the content.
  expect(html).toMatch(/data-livre="alto"[^>]*z-index:510/)
  expect(html).toMatch(/data-livre="fundo"[^>]*z-index:2;/)
})

// `escondido` fails twice, by its hidden block and by the missing `convencao`, and the expected
// reason shows that the hidden block is checked first. `oculto` appears in neither list.
test('ficam fora o oculto, o que usa um texto escondido e o que depende de um dado que a proposta não tem', () => {
  const slides = [
    capaDeTeste('oculto', { oculto: true }),
    capaDeTeste('escondido', { espacos: { subtitulo: { t: 'bloco', id: 'slide.capa.subtitulo' } }, soSe: 'convencao' }),
    capaDeTeste('semSupervisor', { soSe: 'supervisor' }),
    capaDeTeste('sai', { espacos: { titulo: { t: 'texto', v: ' **Para**\n{{cliente}} ' } }, soSe: 'cliente' }),
    capaDeTeste('semTitulo', { espacos: {} }),
  ]
  const contexto = contextoDeTeste(slides, { valores: { cliente: 'Ana' }, ocultos: ['slide.capa.subtitulo'] })
  const { saem, fora } = slidesDoDeck(contexto, layoutsPorId)
  expect(saem.map(({ id }) => id)).toEqual(['sai', 'semTitulo'])
  expect(fora.map(({ motivo, deProposito }) => [motivo, deProposito])).toEqual([
    ['escondido nos textos da proposta (Capa: o que é a proposta)', true],
    ['falta supervisor do contrato na proposta', undefined],
  ])
  // Titles lose their marks and have line breaks collapsed, so ' **Para**\n{{cliente}} ' reads
  // 'Para Ana'. A slide without a title borrows the layout's name.
  expect(titulosDosSlides(contexto, layoutsPorId)).toEqual(['Para Ana', 'Capa'])
  // Without proposal data there is nothing to be missing, so `soSe` stops excluding slides;
  // templates depend on this to show the whole deck.
  const { dados: _, ...semProposta } = contexto
  expect(slidesDoDeck(semProposta, layoutsPorId).saem.map(({ id }) => id)).toContain('semSupervisor')
})

// A hidden list removes the slide only when the layout gives that space a `min`, which marks it as
// the main content. `metas` loses its reason to exist, while `escopo` stays and simply omits the
// excluded items.
test('a lista que a proposta escondeu não sai no slide, e leva com ela o que só mostrava essa lista', () => {
  const slides = [
    novoSlide('escopo', 'incluso', 'colunas')!,
    novoSlide('metas', 'pares', 'tabela')!,
    novoSlide('feito', 'checklist', '')!,
  ]
  const contexto = contextoDeTeste(slides, { ocultos: ['escopo.naoInclui', 'slide.metas.itens'] })
  expect(slidesDoDeck(contexto, layoutsPorId).saem.map(({ id }) => id)).toEqual(['escopo', 'feito'])
  const escopo = htmlDoSlide(contexto, contexto.deck.slides[0]!, 1, 2, layoutsPorId.get('incluso'))
  expect(escopo).toContain('Uniforme completo')
  expect(escopo).not.toMatch(/Não está incluso|Obras e adequações/)
})

// Nine items against a layout maximum of 8 yield one warning naming the slide's title. The same
// slide with the default texts yields none, so the warning comes from the length and not from the
// layout.
test('quem manda uma lista maior que o slide fica sabendo quanto o cliente não lê', () => {
  const exclusoes = Array.from({ length: 9 }, (_, i) => `Exclusão ${i + 1}`)
  const T = textosDaProposta({ 'escopo.naoInclui': exclusoes }, [], {})
  const contexto = contextoDeTeste([novoSlide('escopo', 'incluso', 'colunas')!], { T })
  expect(listasCortadas(contexto, layoutsPorId)).toEqual(['“O que o valor cobre” mostra 8 de 9 itens'])
  expect(listasCortadas(contextoDeTeste(contexto.deck.slides), layoutsPorId)).toEqual([])
})

// The rows cover no company colour, a pale colour replaced on white, the same pale colour kept on
// the dark theme with dark letters, and unusable input: unknown theme, unknown font, a colour that
// is not one, and a radius of 90 cut to 40.
test.each([
  ['corporativo', {}, null, { prim: '#4f46e5', sobrePrim: '#ffffff' }],
  ['corporativo', { prim: '#ffe08a' }, '#1e6b52', { sobrePrim: '#ffffff' }],
  ['noturno', { prim: '#ffe08a' }, '#1e6b52', { prim: '#ffe08a', sobrePrim: '#0f172a' }],
  ['sumiu', { raio: 90, fonteTitulo: 'comic' }, 'verde', { id: 'corporativo', raio: 40, fonteTitulo: 'inter' }],
])('o tema %s com %o na empresa %s se lê', (id, ajustes, empresa, esperado) =>
  expect(resolverTema(id, ajustes, empresa)).toMatchObject(esperado),
)

test('cores, ícones e imagens que vêm de um registro só entram no slide se forem o que dizem', () => {
  const tema = resolverTema('corporativo', {}, null)
  // `toString` must give the fallback although every plain object inherits that name, and 'red;x:'
  // must not reach a style attribute, where the semicolon would open another declaration.
  expect(['#ABCDEF', 'claro', 'toString', 'red;x:'].map(cor => corDoTema(cor, tema, 'nada'))).toEqual([
    '#ABCDEF',
    '#ffffff',
    'nada',
    'nada',
  ])
  // Neighbouring greys pin the exact point where a colour starts to count as dark.
  expect(['#767676', '#757575'].map(ehEscura)).toEqual([false, true])
  // A stroke of 9 is cut to 3, and an unknown icon gives an empty string instead of broken markup.
  expect(svgDoIcone('scan-face', 9)).toContain('stroke-width="3"')
  expect(svgDoIcone('nenhum')).toBe('')
  expect(imagemValida(FOTO_DE_TESTE)).toBe(FOTO_DE_TESTE)
  // SVG data, a remote address and a valid image followed by a quote are all refused, so the whole
  // string has to match, not just its beginning.
  expect(['data:image/svg+xml;base64,AA', 'https://a/b.png', `${FOTO_DE_TESTE}"x`].map(imagemValida)).toEqual([
    '',
    '',
    '',
  ])
})

// Calls the collection's write rule directly, with `antes: null` as in a creation. The type and
// the size are judged separately: the last image has an accepted PNG prefix and fails only for its
// 900,000 characters.
test('guarda-se uma imagem de verdade, do tamanho que o cliente consegue baixar', () => {
  const vendedor = { uid: 'ana', role: 'Admin', papeis: ['Admin'], isSuperAdmin: false } as unknown as Ator
  const guarda = (dataUrl: string) =>
    acesso.apresentacoes_imagens!.escreve!(
      vendedor,
      { caminho: '', antes: null, depois: { dataUrl } } as never,
      () => null,
    )
  const enorme = `data:image/png;base64,${'A'.repeat(900_000)}`
  expect([FOTO_DE_TESTE, 'data:image/svg+xml;base64,AA', enorme].map(guarda)).toEqual([true, false, false])
})
