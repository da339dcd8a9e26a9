/*
 * Checks the rules of document templates by calling their functions directly, with neither browser
 * nor server. The tests follow a template's path: normalising what was stored, reading answers and
 * records into values, finding what is missing, checking the model and turning its blocks into
 * HTML. The last ones cover moving blocks and naming question keys in the editor. Three small
 * builders supply valid data, so each test writes down just what matters to it.
 */
import { describe, expect, test } from 'vitest'
import type { Cliente, Empresa, Funcionario } from '@/cadastro/tipos'
import type { Posto } from '@/escalas/tipos'
import type { Contrato } from '@/faturamento/tipos'
import { camposQueFaltam, preencherCampos, valoresDeExemplo } from './campos/preencher'
import { valoresDasRespostas } from './campos/valoresDasRespostas'
import { valoresDosCadastros } from './campos/valoresDosCadastros'
import { conferirModeloDeDocumento } from './conferirModelo'
import { moverBloco } from './folha/mudarBlocos'
import { fraseDosImpedimentos, problemasDaFolha } from './guardar/salvarModeloNoEditor'
import { limitesDoModelo, type ModeloDeDocumento, type PerguntaDoModelo } from './modelo'
import { modeloDeDocumentoEmBranco } from './modeloNovo'
import { normalizarModeloDeDocumento } from './normalizar'
import { comChaveDoNome, perguntaNova } from './paineis/mudarPerguntas'
import { blocosEmHtml } from './papel/blocosEmHtml'
import { modeloProntoComoModelo, modelosProntosDeDocumento } from './prontos/modelosProntosDeDocumento'

/**
 * Required and of one line unless told otherwise. The label equals the key, so an expected message
 * such as "r: escreva só o número." begins with the key.
 */
const pergunta = (chave: string, mais: Partial<PerguntaDoModelo> = {}): PerguntaDoModelo => ({
  chave,
  rotulo: chave,
  formato: 'texto',
  obrigatorio: true,
  ...mais,
})
/**
 * Has a name but no blocks, so what a test finds in the blocks was put there by the test itself.
 */
const modeloCom = (mais: Partial<ModeloDeDocumento>): ModeloDeDocumento => ({
  ...modeloDeDocumentoEmBranco('Declaração'),
  blocos: [],
  ...mais,
})
const texto = (id: string, escrito: string, se?: string) => ({
  id,
  tipo: 'texto' as const,
  texto: escrito,
  ...(se && { se }),
})

describe('o que estiver guardado volta inteiro e válido', () => {
  // The header "data:image/png;base64," has 22 characters; taking them off makes the whole URL
  // exactly tamanho long, which the tests at the limit need.
  const png = (tamanho: number) => `data:image/png;base64,${'A'.repeat(tamanho - 22)}`

  test('sem nome ou sem lista de blocos não há modelo', () => {
    // Each one fails in its own way: null, an array, a string, a name of spaces only, and a name
    // without a list of blocks.
    for (const estragado of [null, [], 'x', { nome: ' ', blocos: [] }, { nome: 'a' }])
      expect(normalizarModeloDeDocumento(estragado)).toBeNull()
  })

  test('o resto se conserta campo a campo', () => {
    // The text '2' is not accepted as vias and falls back to 1, while the height '900' is read as
    // a number and then held at 120.
    const modelo = normalizarModeloDeDocumento({
      nome: ' Aviso ',
      vias: '2',
      setor: 'Marte',
      versao: 7,
      blocos: [
        { id: 'a', tipo: 'texto', texto: 'um', se: 'VALOR', alinhamento: 'centro' },
        { id: 'a', tipo: 'clausula', titulo: 'Objeto', texto: 3, se: '1a', alinhamento: 'centro' },
        { id: 'x', tipo: 'video' },
        { id: 'e', tipo: 'espaco', alturaMm: '900' },
        { id: 'i', tipo: 'imagem', dataUrl: 'data:image/svg+xml;base64,AAAA' },
      ],
      campos: [
        { chave: 'valor_da_multa', formato: 'data', opcoes: ['a'] },
        { chave: 'valor_da_multa', rotulo: 'outra' },
        { chave: 'a.b' },
      ],
    })!
    // With no title given, the trimmed name takes its place.
    expect(modelo).toMatchObject({ nome: 'Aviso', titulo: 'Aviso', vias: 1, setor: 'Geral', situacao: 'rascunho' })
    expect(modelo).not.toHaveProperty('versao')
    // The unknown type and the SVG image are gone. The condition "VALOR" comes back in lower case,
    // "1a" is dropped because it cannot be a key, and a text that is not a string becomes empty.
    expect(modelo.blocos.map(({ id: _, ...bloco }) => bloco)).toEqual([
      { tipo: 'texto', texto: 'um', se: 'valor', alinhamento: 'centro' },
      { tipo: 'clausula', titulo: 'Objeto', texto: '' },
      { tipo: 'espaco', alturaMm: 120 },
    ])
    // Two blocks came in with the id "a", so one of them must have received another.
    expect(new Set(modelo.blocos.map(({ id }) => id)).size).toBe(3)
    // The second question repeats a key and the third has a dot in it, so one remains. Its label
    // is made from the key, with spaces for the underscores.
    expect(modelo.campos).toEqual([
      { chave: 'valor_da_multa', rotulo: 'valor da multa', formato: 'data', obrigatorio: false },
    ])
  })

  test('a figura que estoura o total sai, com todas as seguintes; os outros blocos ficam', () => {
    const imagem = (id: string, tamanho: number) => ({ id, tipo: 'imagem', dataUrl: png(tamanho) })
    const cheia = limitesDoModelo.imagem
    // Images a and b add up to 532,480 characters and c would pass the 600,000. Image d, with 100,
    // would still fit after them, but it goes too because it comes after the first one left out.
    // The text block between them stays.
    const blocos = [imagem('a', cheia), imagem('b', cheia), texto('t', ''), imagem('c', cheia), imagem('d', 100)]
    expect(normalizarModeloDeDocumento({ nome: 'x', blocos })!.blocos.map(({ id }) => id)).toEqual(['a', 'b', 't'])
    // One character above the limit for a single image is enough to lose it.
    expect(normalizarModeloDeDocumento({ nome: 'x', blocos: [imagem('a', cheia + 1)] })!.blocos).toEqual([])
  })

  test('a imagem que se perderia ao gravar impede a gravação', () => {
    const imagem = (id: string) => ({
      id,
      tipo: 'imagem' as const,
      dataUrl: png(limitesDoModelo.imagem),
      larguraPct: 40,
    })
    expect(fraseDosImpedimentos(modeloCom({ blocos: [imagem('a'), imagem('b')] }))).toBe('')
    // Normalising removes the third image, and what is left no longer looks too big. The problem
    // is found by comparing the number of blocks before and after.
    const demais = modeloCom({ blocos: [imagem('a'), imagem('b'), imagem('c')] })
    expect(problemasDaFolha(demais).map(({ titulo }) => titulo)).toEqual(['Modelo grande demais'])
    expect(fraseDosImpedimentos(demais)).toMatch(/^Há 1 ponto a corrigir/)
  })
})

describe('respostas', () => {
  // An object as the third item means the answer is accepted with those values; a string is the
  // reason for refusing it. As a number, "1.5" becomes "1,5" and "0.500" keeps its zeros, but
  // "1.500" is refused, since it could be read as thousands or as decimals.
  test.each([
    ['data', '2026-12-01', { r: '01/12/2026', 'r.extenso': '1 de dezembro de 2026' }],
    ['data', '2026-02-30', 'r: escolha uma data que exista.'],
    ['dinheiro', 'R$ 1.234,5', { r: 'R$ 1.234,50' }],
    ['dinheiro', '0,00', { r: 'R$ 0,00' }],
    ['dinheiro', '1.5', 'r: escreva o valor como 1.234,56.'],
    ['numero', '1.5', { r: '1,5' }],
    ['numero', '1.500', 'r: escreva só o número.'],
    ['numero', '0.500', { r: '0,500' }],
    ['numero', '1.500,00', 'r: escreva só o número.'],
    ['escolha', 'c', 'r: escolha uma das opções.'],
  ] as const)('%s "%s"', (formato, escrita, esperado) => {
    const { valores, invalidos } = valoresDasRespostas([pergunta('r', { formato, opcoes: ['a', 'b'] })], { r: escrita })
    if (typeof esperado === 'string') expect(invalidos).toEqual([{ chave: 'r', motivo: esperado }])
    else expect(valores).toMatchObject(esperado)
  })
})

test('os valores dos cadastros', () => {
  const hojeISO = '2026-12-27'
  // A salary of zero is printed as an amount but has no version in words, and a function without a
  // quantity appears by name alone. Fields of a record not given, such as posto, come out as empty
  // strings.
  const valores = valoresDosCadastros({
    hojeISO,
    numero: 12,
    empresa: { id: 'e', nome: 'Alfa', cnpj: '12ABC34501DE35', enderecoPartes: { municipio: 'Niterói' } } as Empresa,
    colaborador: { id: 'p', nome: ' Ana  Lima ', salarioCentavos: 0, rg: '1', rgOrgao: 'DETRAN' } as Funcionario,
    // Onze dígitos e três letras: é um CNPJ.
    cliente: { id: 'c', nome: 'Bar', cnpj: '12.ABC.345/0001-35' } as Cliente,
    contrato: { funcoes: [{ funcao: 'Vigilante', quantidade: 2 }, { funcao: 'Porteiro' }] } as Contrato,
  })
  expect(valores).toMatchObject({
    'empresa.cnpj': '12.ABC.345/01DE-35',
    'empresa.cidade': 'Niterói',
    'colaborador.primeiro_nome': 'Ana',
    'colaborador.rg': '1 DETRAN',
    'colaborador.salario': 'R$ 0,00',
    'colaborador.salario_extenso': '',
    'cliente.documento': '12.ABC.345/0001-35',
    'contrato.efetivo': '2 Vigilante, Porteiro',
    'hoje.extenso': '27 de dezembro de 2026',
    'documento.numero': '12',
    'posto.nome': '',
  })
  // The client's cnpj field also takes a CPF. Eleven digits and no letters get the CPF mask; the
  // client above also has eleven digits, but its letters make it a CNPJ.
  const cpf = valoresDosCadastros({ hojeISO, cliente: { cnpj: '52998224725' } as Cliente })
  expect(cpf['cliente.documento']).toBe('529.982.247-25')
})

test('o contrato que nasceu de uma proposta diz que serviço é, e onde', () => {
  // A description generated from the proposal says nothing about the service, so the functions
  // take its place, each named once although "Vigilante" comes twice.
  const contrato = {
    id: 'k',
    descricao: 'Contrato gerado da proposta 2026/0001, aceita por Rui Costa',
    funcoes: [{ funcao: 'Vigilante' }, { funcao: 'Auxiliar de Limpeza' }, { funcao: 'Vigilante' }],
  } as Contrato
  const endereco = { logradouro: 'Rua A', numero: '10', municipio: 'Niterói', uf: 'RJ', origem: 'digitado' }
  // Two posts with the same address, differing in origin. The suggested one must not enter the
  // contract's addresses, so the address appears once.
  const postosDoContrato = [
    { id: 'p', endereco },
    { id: 'q', endereco: { ...endereco, origem: 'sugerido' } },
  ] as Posto[]
  const valores = (mudanca: Partial<Contrato> = {}) =>
    valoresDosCadastros({ hojeISO: '2026-12-27', contrato: { ...contrato, ...mudanca }, postosDoContrato })
  expect(valores()).toMatchObject({
    'contrato.descricao': 'Vigilante e Auxiliar de Limpeza',
    'contrato.enderecos': 'Rua A, 10, Niterói - RJ',
  })
  // A description written by hand is kept. The contract's own addresses come in their order, and
  // one that has just a postoId takes the address of that post.
  expect(valores({ descricao: 'Portaria', enderecos: [{ logradouro: 'Rua B' }, { postoId: 'p' }] })).toMatchObject({
    'contrato.descricao': 'Portaria',
    'contrato.enderecos': 'Rua B; Rua A, 10, Niterói - RJ',
  })
})

describe('o que falta', () => {
  test('só conta o que sai e não é opcional; uma pergunta "cliente" não responde pelo documento do cliente', () => {
    // Block b depends on "nada", which has no answer, so it does not come out and its fields are
    // not counted, not even the required "sobra".
    const modelo = modeloCom({
      titulo: 'Declaração {{documento.numero}}',
      blocos: [
        texto('a', '{{cliente.documento}} {{cliente}} {{motivo.extenso}}'),
        texto('b', '{{empresa.nome}} {{sobra}}', 'nada'),
      ],
      campos: [pergunta('cliente', { obrigatorio: false }), pergunta('motivo'), pergunta('sobra'), pergunta('nada')],
    })
    expect(camposQueFaltam(modelo, {})).toEqual(['cliente.documento', 'motivo.extenso', 'motivo'])
    // An empty optional question leaves nothing behind, and a required one leaves its label in
    // brackets. Field names are read without regard to capitals or to spaces inside the braces.
    expect(preencherCampos('{{cliente}}|{{ Cliente.Documento }}|{{motivo}}', {}, modelo)).toBe(
      '|[Cliente: CNPJ ou CPF]|[motivo]',
    )
    // With vazio set to "linha", the bracketed label gives way to a line of 22 underscores to
    // write on.
    expect(preencherCampos('{{motivo}}', {}, { ...modelo, vazio: 'linha' })).toBe('_'.repeat(22))
  })
})

test('as conferências, na ordem, com o bloco de cada uma', () => {
  // The blank template is about nobody in particular, so colaborador.nome exists but has no one to
  // fill it: that is a warning, not an impediment.
  const modelo = modeloCom({
    titulo: '{{valor.total}}',
    blocos: [texto('a', '{{colaborador.nome}} {{colaborador.nome.x}}'), texto('b', '{{valor.extenso}}', 'nada')],
    campos: [pergunta('valor'), pergunta('cor', { formato: 'escolha', opcoes: ['azul'] })],
  })
  // The title comes first, then the fields in the blocks, the questions and last the conditions.
  // The question "valor" is not reported as unused because block b has {{valor.extenso}}, whereas
  // valor.total is not a form that exists.
  expect(
    conferirModeloDeDocumento(modelo).map(({ titulo, gravidade, blocoId }) => [titulo, gravidade, blocoId]),
  ).toEqual([
    ['Campo "valor.total" não existe', 'impede', undefined],
    ['"Colaborador: Nome" não se preenche sozinho aqui', 'atencao', 'a'],
    ['Campo "colaborador.nome.x" não existe', 'impede', 'a'],
    ['"cor" sem opções', 'impede', undefined],
    ['"cor" é perguntado e não aparece no texto', 'atencao', undefined],
    ['Condição de um campo que não existe', 'impede', 'b'],
  ])
  // With neither name nor blocks, both problems must be listed, not just the first.
  const titulos = conferirModeloDeDocumento(modeloCom({ nome: ' ' })).map(({ titulo }) => titulo)
  expect(titulos).toEqual(['Modelo sem nome', 'Modelo sem conteúdo'])
})

test('o corpo do papel: só o que sai, escapado, e as cláusulas sem buraco na conta', () => {
  const clausula = (id: string, titulo: string, se?: string) => ({
    id,
    tipo: 'clausula' as const,
    titulo,
    texto: 'um\n\n\ndois',
    ...(se && { se }),
  })
  // The example value is the question's default, and it looks like a tag on purpose: it must come
  // out escaped, while the asterisks around the field become a real bold.
  const campos = [pergunta('nome', { padrao: '<b>' })]
  // "Multa" has no value for its condition and stays out, so the next clause is the 2nd, not the
  // 3rd; without a title it ends at the number. A table with nothing but blanks is left out along
  // with its title.
  const html = blocosEmHtml(
    [
      clausula('a', 'Objeto'),
      clausula('b', 'Multa', 'multa'),
      clausula('c', ''),
      texto('t', '**{{nome}}**\nfim'),
      { id: 'q', tipo: 'quadro', titulo: 'Vazio', linhas: [{ rotulo: '', valor: ' ' }] },
    ],
    valoresDeExemplo(campos),
    campos,
  )
  // Several line breaks in a row separate two paragraphs with no empty one between them; a single
  // break becomes a br, as in the last block.
  const paragrafos = '<p class="bl" style="text-align:justify">um</p><p class="bl" style="text-align:justify">dois</p>'
  expect(html).toBe(
    `<h3 class="bl">Cláusula 1ª. Objeto</h3>${paragrafos}<h3 class="bl">Cláusula 2ª</h3>${paragrafos}` +
      '<p class="bl" style="text-align:justify"><b>&lt;b&gt;</b><br/>fim</p>',
  )
})

// With an empty value, the pair of asterisks around the field disappears with it. An asterisk and
// a line break that belong to the value stay as content inside the bold.
test.each([
  ['', ' fim'],
  ['2 * 3\n<i>', '<b>2 * 3<br/>&lt;i&gt;</b> fim'],
])('o campo em negrito que vale %j não deixa asteriscos no papel', (valor, sai) => {
  const campos = [pergunta('obs', { formato: 'longo', obrigatorio: false })]
  expect(blocosEmHtml([texto('t', '**{{obs}}** fim')], { obs: valor }, campos)).toBe(
    `<p class="bl" style="text-align:justify">${sai}</p>`,
  )
})

test('todo modelo pronto se publica como está', () => {
  // Not even a warning is accepted here, so a new ready-made template has to pass every check
  // before it joins the list.
  const comProblema = modelosProntosDeDocumento.map(({ id }) => conferirModeloDeDocumento(modeloProntoComoModelo(id)!))
  expect(comProblema.flat()).toEqual([])
  expect(modeloProntoComoModelo('nenhum')).toBeNull()
})

// Gaps are counted before the block is lifted out: three blocks have gaps 0 to 3. Gaps 1 and 2 are
// the two sides of b, so dropping it there moves nothing, and neither does a gap past the end,
// such as 5.
test.each([
  ['a', 3, 'bca'],
  ['c', 0, 'cab'],
  ['b', 1, 'abc'],
  ['b', 2, 'abc'],
  ['c', 5, 'abc'],
])('o bloco %s, solto no vão %i, dá %s', (id, vao, ordem) => {
  const blocos = ['a', 'b', 'c'].map(qual => texto(qual, ''))
  const movidos = moverBloco(blocos, id, vao)
  expect(movidos.map(bloco => bloco.id).join('')).toBe(ordem)
  // When nothing moves, the very same array must come back, so a caller can tell by identity that
  // there was no change.
  expect(movidos === blocos).toBe(ordem === 'abc')
})

test('a chave da pergunta segue o nome enquanto ninguém a usa, e nunca é a de um campo do sistema', () => {
  const duas = [pergunta('valor_da_multa'), { ...perguntaNova([]), rotulo: ' Valor da multa ' }]
  const livre = modeloCom({ campos: duas })
  // "valor_da_multa" already belongs to the first question, so the second gets the suffix _2; its
  // label is trimmed as well.
  expect(comChaveDoNome(livre, 1).campos[1]).toMatchObject({ chave: 'valor_da_multa_2', rotulo: 'Valor da multa' })
  const usada = modeloCom({ campos: duas, blocos: [texto('a', '{{dado}}')] })
  // The new question's key, "dado", already appears in a block. Renaming it would leave that text
  // pointing at nothing, so the same model is returned untouched.
  expect(comChaveDoNome(usada, 1)).toBe(usada)
  const hoje = modeloCom({ campos: [{ ...perguntaNova([]), rotulo: 'Hoje' }] })
  // No other question has the key "hoje", but the system fields use that name, as in hoje.extenso,
  // so the suffix is needed here too.
  expect(comChaveDoNome(hoje, 0).campos[0]!.chave).toBe('hoje_2')
})
