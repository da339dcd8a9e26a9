/*
 * Checks the path of an answer from typed text to stored value and back, then the rules for whole
 * answers. The first tables cover single fields; later tests build small questions with perguntar
 * and pass them through validation, conversion to draft, and the empty and complete checks. CAMPOS
 * is shared by most of those tests, so changing it shifts many expectations. One test runs the
 * real questionnaire lists at full length against the size limit.
 */
import { expect, test } from 'vitest'
import { campo, opcoes, quando } from './perguntas/construtores'
import { perguntasDaImplantacao } from './questionario'
import {
  ajustarRespostaAForma,
  idDeItemDaResposta,
  itensParaEscolher,
  MAXIMO_DE_EMPRESAS,
  respostaCompleta,
  respostaEmBranco,
  respostaVazia,
  validarResposta,
  validarValores,
} from './respostas'
import type { PerguntaDaImplantacao, TipoDeCampo } from './tipos'
import { camposQueFaltam, campoVisivel, lerNumero, respostaParaTexto, verificarValorDoCampo } from './valoresDosCampos'

// A lone dot is a decimal point here, so 1.234 stays below two. The money field differs: the next
// table reads 1.500 as one thousand five hundred.
test.each([
  ['R$ 1.234,50', 1234.5],
  ['12%', 12],
  ['1.5', 1.5],
  ['1.234', 1.234],
  ['1.234,5', 1234.5],
  ['-3', -3],
  [7, 7],
  ['1,2,3', null],
  ['', null],
  ['1e5', null],
  [Number.NaN, null],
  [true, null],
])('lerNumero de %j', (entrada, numero) => expect(lerNumero(entrada)).toBe(numero))

const conferir = (tipo: TipoDeCampo, bruto: unknown, mais = {}) =>
  verificarValorDoCampo(campo('c', 'C', tipo, mais), bruto)

// Money is stored as whole cents, rounded: 1510,4164 is 151041.64 cents and becomes 151042.
test.each<[TipoDeCampo, unknown, unknown]>([
  ['dinheiro', '1.500', 150_000],
  ['dinheiro', '1.500.000', 150_000_000],
  ['dinheiro', 'R$ 1.500,5', 150_050],
  ['dinheiro', '1500.50', 150_050],
  ['dinheiro', '1510,4164', 151_042],
  ['dinheiro', '-0,05', -5],
  ['simNao', 'nao', false],
  ['uf', 'Rio de Janeiro', 'RJ'],
  ['cnpj', '11.222.333/0001-81', '11222333000181'],
  ['cnpj', '12.abc.345/01de-35', '12ABC34501DE35'],
  ['cpf', '529.982.247-25', '52998224725'],
  ['cep', '20040-002', '20040002'],
  ['telefone', '+55 (21) 99876-5432', '21998765432'],
  // Recusado, quem responde tirava o "+", e o número passava a ser o de um desconhecido daqui.
  ['telefone', '+51 987 654 321', '+51987654321'],
  ['digitos', '8011-1/01', '8011101'],
  ['email', ' Ana@Exemplo.com ', 'ana@exemplo.com'],
  ['emails', 'a@exemplo.com, B@exemplo.com', ['a@exemplo.com', 'b@exemplo.com']],
  ['data', '2026-03-05', '2026-03-05'],
  ['data', '5/3/2026', '2026-03-05'],
  ['mes', '3/2026', '2026-03'],
  ['mes', '01/03/2026', '2026-03'],
  ['hora', '7:00', '07:00'],
  ['inteiro', '12', 12],
  ['percentual', '2,5%', 2.5],
  ['texto', 'Rua  A\u0000 ', 'Rua A'],
  ['texto', '  ', undefined],
  ['dinheiro', undefined, undefined],
])('%s guarda %j como %j', (tipo, bruto, valor) => {
  const lido = conferir(tipo, bruto)
  // An empty field is accepted without a value, which lets validarValores leave it out instead of
  // reporting an error.
  expect(lido).toEqual(valor === undefined ? { ok: true } : { ok: true, valor })
  // O que está guardado volta a ser digitável, e dá no mesmo.
  if (lido.ok) expect(conferir(tipo, respostaParaTexto({ tipo }, lido.valor))).toEqual(lido)
})

// The range of a money field is in cents too: 5 becomes 500, below the minimum of 1000. The object
// whose toString is not a function would throw if it were simply converted to a string, so it must
// be refused before that.
test.each<[TipoDeCampo, unknown, object?]>([
  ['dinheiro', '1,500.00'],
  ['dinheiro', '1,500'],
  ['dinheiro', '5', { entre: [1000, 2000] }],
  ['simNao', 'talvez'],
  ['escolha', 'c', { opcoes: opcoes(['a', 'A']) }],
  ['uf', 'XX'],
  ['cnpj', '11222333000182'],
  ['cpf', '111.111.111-11'],
  ['telefone', '99876-5432'],
  ['telefone', '+51 987'],
  ['digitos', '123', { tamanho: 7 }],
  ['emails', 'a@exemplo.com, torto'],
  ['data', '0002-01-01'],
  ['data', '30/02/2026'],
  ['mes', '13/2026'],
  ['hora', '25:00'],
  ['inteiro', '1,5'],
  ['percentual', '120', { entre: [0, 100] }],
  ['empresa', '__proto__'],
  ['texto', 'a'.repeat(201)],
  ['texto', { toString: 'x' }],
  ['texto', ['a']],
])('%s recusa %j', (tipo, bruto, mais) => expect(conferir(tipo, bruto, mais)).toMatchObject({ ok: false }))

// The limits are kept in cents but shown as typed amounts, so 100_000 appears as 1.000,00.
test('a recusa de um número fora da faixa diz a faixa como se digita', () =>
  expect(conferir('dinheiro', '5', { entre: [100_000, 200_000] })).toEqual({
    ok: false,
    erro: 'Use um valor de 1.000,00 a 2.000,00.',
  }))

test.each<[TipoDeCampo, unknown, string]>([
  ['dinheiro', 5, '0,05'],
  ['dinheiro', -123_456, '-1.234,56'],
  ['mes', '2025-03', '03/2025'],
  ['simNao', false, 'nao'],
  ['percentual', 2.5, '2,5'],
  ['emails', ['a', 'b'], 'a, b'],
  ['texto', null, ''],
])('o %s guardado como %j se digita %j', (tipo, valor, texto) => expect(respostaParaTexto({ tipo }, valor)).toBe(texto))

/**
 * The conditional field comes before the one it depends on, on purpose: validarValores must read
 * tem first, or quando would look hidden even when tem is yes.
 */
const CAMPOS = [
  campo('quando', 'Quando', 'mes', { obrigatorio: true, mostrarSe: quando('tem', 'sim') }),
  campo('tem', 'Tem?', 'simNao', { obrigatorio: true }),
  campo('nome', 'Nome', 'texto'),
]
/**
 * Without maximo a list falls back to the default limit of 50 items.
 */
const perguntar = (forma: PerguntaDaImplantacao['forma'], maximo?: number): PerguntaDaImplantacao => ({
  id: 'p',
  setor: 'dp',
  titulo: 'P',
  forma,
  campos: CAMPOS,
  ...(forma === 'lista' && { item: { tituloDoItem: 'nome', maximo } }),
})

// A draft holds the text sim while a stored answer holds true, and the same condition has to
// accept both. With tem unanswered the field stays hidden.
test('a condição vale para o rascunho e para o que está guardado', () => {
  const [comCondicao] = CAMPOS
  expect(
    [{ tem: 'sim' }, { tem: true }, { tem: 'nao' }, { tem: false }, {}].map(v => campoVisivel(comCondicao!, v)),
  ).toEqual([true, true, false, false, false])
})

test('o que a condição esconde cai sem erro; os erros de todos os campos vêm juntos', () => {
  const pergunta = perguntar('unica')
  // The bad month is never checked, because tem is no and its field is skipped before reading.
  expect(validarValores(pergunta, { quando: 'torto', tem: 'nao' })).toEqual({ ok: true, valores: { tem: false } })
  expect(validarValores(pergunta, { quando: '03/2026', tem: 'sim' })).toEqual({
    ok: true,
    valores: { tem: true, quando: '2026-03' },
  })
  // An unknown key is echoed in the error cut to 40 characters, so a 60-character one cannot come
  // back whole.
  const estranho = 'x'.repeat(60)
  // Unknown keys are collected before the fields are read, so their errors come first. Each error
  // carries the item id given as third argument.
  expect(validarValores(pergunta, { [estranho]: '1', tem: 'sim', quando: '99' }, 'ana')).toMatchObject({
    ok: false,
    erros: [
      { item: 'ana', campo: 'x'.repeat(40), mensagem: 'Este campo não é desta pergunta.' },
      { item: 'ana', campo: 'quando' },
    ],
  })
  expect(validarValores(pergunta, [])).toEqual({ ok: false, erros: [{ mensagem: 'Resposta em formato errado.' }] })
})

const itens = (quantos: number) => Array.from({ length: quantos }, (_, i) => ({ _id: `i${i}`, valores: {} }))

test('uma lista guarda os itens na ordem, e recusa o que sobra, se repete ou não tem id', () => {
  const pergunta = perguntar('lista')
  const validar = (lista: unknown) => validarResposta(pergunta, { forma: 'lista', itens: lista })
  expect(validar([{ _id: 'a1', valores: { nome: ' Ana ' }, outro: 1 }])).toEqual({
    ok: true,
    valor: { forma: 'lista', itens: [{ _id: 'a1', valores: { nome: 'Ana' } }] },
  })
  // The count is checked before any item, so the 51st, which has no valores, adds no error of its
  // own.
  expect(validar([...itens(50), { _id: 'i50' }])).toEqual({ ok: false, erros: [{ mensagem: 'No máximo 50 itens.' }] })
  // The repeated id and the null item get the same message, and the first item's field error is
  // still reported beside them.
  expect(validar([{ _id: 'a1', valores: { tem: '?' } }, { _id: 'a1', valores: {} }, null])).toMatchObject({
    ok: false,
    erros: [
      { item: 'a1', campo: 'tem' },
      { mensagem: 'Item da lista sem identificação.' },
      { mensagem: 'Item da lista sem identificação.' },
    ],
  })
  expect(validar({})).toMatchObject({ erros: [{ mensagem: 'Resposta em formato errado.' }] })
})

/**
 * Sample typed values by field type, used to fill real lists. Fields with options take their first
 * option instead.
 */
const NA_LISTA: Readonly<Partial<Record<TipoDeCampo, string>>> = {
  texto: 'Rua do Ouvidor, 50',
  cnpj: '11.222.333/0001-81',
  cpf: '529.982.247-25',
  cep: '20040-002',
  telefone: '(21) 99876-5432',
  email: 'financeiro@condominio.example',
  emails: 'financeiro@condominio.example',
  uf: 'RJ',
  hora: '07:00',
  data: '2026-03-05',
  dinheiro: '1.900,00',
  inteiro: '12',
  simNao: 'sim',
  itemDaLista: 'abcdefghijklmnop',
  empresa: 'abcdefghijklmnop',
}

test.each(['clientes', 'postos', 'efetivo', 'funcionarios', 'cobranca'])('a lista de %s cheia cabe na resposta', id => {
  const pergunta = perguntasDaImplantacao.find(uma => uma.id === id)!
  const valores = Object.fromEntries(
    pergunta.campos.map(({ id, tipo, opcoes }) => [id, opcoes?.[0]?.valor ?? NA_LISTA[tipo]]),
  )
  // Each item needs its own id, since a repeated one would be refused before the size is measured.
  const cheia = Array.from({ length: pergunta.item!.maximo! }, () => ({ _id: idDeItemDaResposta(), valores }))
  const validada = validarResposta(pergunta, { forma: 'lista', itens: cheia })
  // Comparing the first error with null makes a failure print the reason instead of just false.
  expect(validada.ok ? null : validada.erros[0]).toBeNull()
})

test('por empresa, cada chave é uma empresa, e um id estranho recusa a resposta', () => {
  const validar = (porEmpresa: unknown) => validarResposta(perguntar('porEmpresa'), { forma: 'porEmpresa', porEmpresa })
  expect(validar({ e1: { tem: 'sim' }, e2: {} })).toEqual({
    ok: true,
    valor: { forma: 'porEmpresa', porEmpresa: { e1: { tem: true }, e2: {} } },
  })
  // JSON.parse creates __proto__ as an ordinary own key. In an object literal it would set the
  // prototype, and the validator would see no companies at all.
  expect(validar(JSON.parse('{"__proto__":{"nome":"x"}}'))).toEqual({
    ok: false,
    erros: [{ mensagem: 'Empresa sem identificação.' }],
  })
  const demais = Object.fromEntries(itens(MAXIMO_DE_EMPRESAS + 1).map(({ _id }) => [_id, {}]))
  expect(validar(demais)).toMatchObject({ erros: [{ mensagem: `No máximo ${MAXIMO_DE_EMPRESAS} empresas.` }] })
})

test('uma resposta de outra forma, ou grande demais, é recusada', () => {
  // The limit is raised to 500 so that 400 items pass the count. Their 2000 characters each make
  // at least 800,000 bytes, over the 500,000 allowed.
  const longa = { ...perguntar('lista', 500), campos: [campo('nome', 'Nome', 'textoLongo')] }
  const comTexto = itens(400).map(item => ({ ...item, valores: { nome: 'a'.repeat(2000) } }))
  expect(validarResposta(longa, { forma: 'lista', itens: comTexto })).toEqual({
    ok: false,
    erros: [{ mensagem: 'Resposta grande demais. Divida em partes ou use a planilha.' }],
  })
  expect(validarResposta(longa, { forma: 'unica', valores: {} })).toMatchObject({ ok: false })
  expect(validarResposta(longa, null)).toMatchObject({ ok: false })
})

test('a resposta guardada volta a rascunho; a de outra forma não se aproveita', () => {
  // The key antigo belongs to no field and nome is empty, so both vanish from the draft.
  const porEmpresa = {
    forma: 'porEmpresa',
    porEmpresa: { e1: { tem: true, quando: '2026-03', antigo: 'x', nome: '' } },
  } as const
  expect(ajustarRespostaAForma(perguntar('porEmpresa'), porEmpresa)).toEqual({
    forma: 'porEmpresa',
    porEmpresa: { e1: { quando: '03/2026', tem: 'sim' } },
  })
  expect(ajustarRespostaAForma(perguntar('lista'), porEmpresa)).toEqual({ forma: 'lista', itens: [] })
  expect(ajustarRespostaAForma(perguntar('unica'), null)).toEqual({ forma: 'unica', valores: {} })
})

test('vazia é a que só tem brancos', () => {
  for (const forma of ['unica', 'lista', 'porEmpresa'] as const)
    expect(respostaVazia(respostaEmBranco({ forma }))).toBe(true)
  expect(respostaVazia({ forma: 'porEmpresa', porEmpresa: { e1: { nome: ' ' }, e2: {} } })).toBe(true)
  // A stored false is a real answer, not a blank.
  expect(respostaVazia({ forma: 'unica', valores: { tem: false } })).toBe(false)
  // A list counts as filled once it has an item, even one with no values.
  expect(respostaVazia({ forma: 'lista', itens: itens(1) })).toBe(false)
})

test('completa é a que tem os obrigatórios à vista, em cada item e em cada empresa do grupo', () => {
  // The question is always unica here because respostaCompleta follows the form of the answer, not
  // that of the question.
  const completa = (resposta: Parameters<typeof respostaCompleta>[1], empresas = ['e1', 'e2']) =>
    respostaCompleta(perguntar('unica'), resposta, empresas)
  expect(completa(null)).toBe(false)
  // Answering no hides quando, so its requirement lapses; the next case answers yes and quando is
  // missing.
  expect(completa({ forma: 'unica', valores: { tem: false } })).toBe(true)
  expect(completa({ forma: 'unica', valores: { tem: true } })).toBe(false)
  expect(completa({ forma: 'lista', itens: [] })).toBe(false)
  expect(completa({ forma: 'lista', itens: [{ _id: 'a', valores: { tem: false } }, ...itens(1)] })).toBe(false)
  const opcional = { campos: CAMPOS, item: { tituloDoItem: 'nome', opcional: true } } as const
  expect([null, { forma: 'lista', itens: [] } as const].map(r => respostaCompleta(opcional, r, []))).toEqual([
    true,
    true,
  ])
  // Being optional excuses only a missing or empty list. Once an item exists, its required fields
  // are due.
  expect(respostaCompleta(opcional, { forma: 'lista', itens: itens(1) }, [])).toBe(false)
  const soUma = { forma: 'porEmpresa', porEmpresa: { e1: { tem: false } } } as const
  // Company e2 has no values, so the group is incomplete. An empty group is never complete, though
  // every on an empty array would return true.
  expect([completa(soUma), completa(soUma, ['e1']), completa(soUma, [])]).toEqual([false, true, false])
})

test('quem cita uma empresa que saiu do grupo volta a faltar; de uma lista que não se conhece, não se julga', () => {
  const campos = [campo('empresa', 'Empresa', 'empresa', { obrigatorio: true })]
  // Calling it with no argument stands for a list not yet known, which reports nothing missing; an
  // empty array is a known list without e1, so the field is missing.
  const faltam = (empresas?: string[]) =>
    camposQueFaltam(campos, { empresa: 'e1' }, () => empresas && new Set(empresas)).length
  expect([faltam(['e1']), faltam(['e2']), faltam([]), faltam()]).toEqual([0, 1, 1, 0])
})

test('o id de um item tem dez letras e números, também no fim da faixa do acaso', () => {
  expect(idDeItemDaResposta()).toMatch(/^[a-z0-9]{10}$/)
  // 0.999 times 36 rounds down to 35, the last character. A source returning exactly 1 gives 36,
  // which the remainder wraps to 0; without it the lookup would be undefined and the id would come
  // out empty.
  expect(idDeItemDaResposta(() => 0.999)).toBe('9'.repeat(10))
  expect(idDeItemDaResposta(() => 1)).toBe('a'.repeat(10))
})

test('os itens de uma lista se oferecem pelo nome e pelo documento', () => {
  // The document is found by field type, cpf or cnpj, while the name comes from the field that
  // tituloDoItem points to.
  const pergunta = { ...perguntar('lista'), campos: [campo('nome', 'Nome', 'texto'), campo('cnpj', 'CNPJ', 'cnpj')] }
  const resposta = {
    forma: 'lista',
    itens: [{ _id: 'a', valores: { nome: 'Alfa', cnpj: '11222333000181' } }, ...itens(1)],
  } as const
  expect(itensParaEscolher(pergunta, resposta)).toEqual([
    { id: 'a', nome: 'Alfa', documento: '11222333000181' },
    { id: 'i0', nome: '', documento: '' },
  ])
})
