/*
 * Pins the statement rules as tables of inputs and expected results: freshness, account warnings,
 * category suggestions and progress. The dates are passed in as fixed days of 2024, so the results
 * do not depend on the day the tests run. Most expectations match part of the result, so a phrase
 * may gain words around the tested piece without failing.
 */
import { expect, test } from 'vitest'
import { aprenderCategorias, regraDaCategoria, semARegraDaLinha, sugerirCategoria } from './categorizacaoAuto'
import { avisoDeOutraConta } from './contaDoExtrato'
import { extratosAtrasados, frescorDoExtrato } from './frescorDoExtrato'
import { progressoDaConciliacao } from './progresso'

const conta = { id: 'c', apelido: 'Folha' }

// The deadline is the last banking day before hoje, and prazoDiasUteis less one is forgiven. On
// Thursday 14/03 with cover to Friday 08/03, three days are missing (11, 12 and 13): a prazo of 3
// forgives two and leaves 1, 'atencao', while a prazo of 1 leaves 3, 'atrasado'. On Ash Wednesday
// the deadline falls back over Carnival to Friday 09/02, so nothing is missing. With no statement
// at all the count starts at two, enough for 'atrasado'.
test.each([
  ['segunda, coberto até sexta', '2024-03-11', '2024-03-08', 1, 'em-dia', 'extrato em dia (cobre até 08/03/2024).'],
  ['quarta, até segunda', '2024-03-13', '2024-03-11', 1, 'atencao', 'de 12/03/2024 a 12/03/2024 (1 dia útil)'],
  [
    'três dias, com prazo de três',
    '2024-03-14',
    '2024-03-08',
    3,
    'atencao',
    'de 11/03/2024 a 13/03/2024 (3 dias úteis)',
  ],
  ['três dias, com prazo de um', '2024-03-14', '2024-03-08', 1, 'atrasado', '(3 dias úteis)'],
  ['Quarta de Cinzas, até sexta', '2024-02-14', '2024-02-09', 1, 'em-dia', 'em dia'],
  ['nunca conferida', '2024-03-14', undefined, 1, 'atrasado', 'nenhum extrato foi importado ainda'],
])('o frescor do extrato: %s', (_, hoje, conciliadoAte, prazoDiasUteis, nivel, texto) =>
  expect(frescorDoExtrato({ ...conta, conciliadoAte, regraExtrato: { prazoDiasUteis } }, hoje)).toMatchObject({
    nivel,
    texto: expect.stringContaining(texto),
  }),
)

// The file claims cover to 31/03 but came in on 11/03, so the import day wins. From there to the
// deadline of 19/03 six business days are missing.
test('o extrato do mês, baixado no meio dele, só cobre até o dia em que entrou', () => {
  const doMes = { contaId: 'c', ate: '2024-03-31', importadoPor: 'Ana', importadoEm: '2024-03-11T15:00:00Z' }
  expect(frescorDoExtrato(conta, '2024-03-20', {}, [doMes])).toMatchObject({
    conciliadoAte: '2024-03-11',
    nivel: 'atrasado',
  })
})

// Account c is stamped 01/03, but the stored statement takes it to 11/03, one business day short
// of the 12/03 deadline. The deleted one would reach 12/03 and drop c from the list if it counted.
// Velha has no stored statement, misses seven days and comes first; the inactive account and the
// cash box are filtered out.
test('as contas atrasadas, a pior primeiro: conta o extrato guardado, e não o excluído', () => {
  const guardado = { contaId: 'c', ate: '2024-03-11', importadoPor: 'Ana', importadoEm: '2024-03-12T15:00:00Z' }
  const excluido = {
    ...guardado,
    ate: '2024-03-12',
    excluido: { porNome: 'Ana', porUid: 'a', em: '', motivo: 'errado' },
  }
  const atrasadas = extratosAtrasados(
    [
      { ...conta, conciliadoAte: '2024-03-01' },
      { id: 'velha', apelido: 'Velha', conciliadoAte: '2024-03-01' },
      { id: 'inativa', apelido: 'Inativa', ativo: false },
      { id: 'caixa', apelido: 'Caixa', tipo: 'caixinha' },
    ],
    '2024-03-13',
    {},
    [guardado, excluido],
  )
  expect(atrasadas.map(({ contaId }) => contaId)).toEqual(['velha', 'c'])
  expect(atrasadas[1]).toMatchObject({
    texto: expect.stringContaining('o último extrato, importado em 12/03/2024, cobre só até 11/03/2024'),
    resumo: 'Extrato até 11/03 · 1 dia útil em falta',
  })
})

// Leading zeros do not matter: 0001234-5 is the account 1234-5, so storing it in bb names Itaú.
// 99887-0 belongs to neither account, and the warning appears just for bb, which already has an
// ofxAcctId to compare with. A file without a number gives no warning.
test.each([
  ['0001234-5', 'itau', null],
  ['0001234-5', 'bb', 'parece ser de Itaú'],
  ['99887-0', 'bb', 'vinham da conta 77665-4'],
  ['99887-0', 'itau', null],
  [undefined, 'bb', null],
])('o arquivo da conta %s, guardado em %s: %s', (numero, id, frase) => {
  const contas = [
    { id: 'itau', apelido: 'Itaú', conta: '1234-5' },
    { id: 'bb', apelido: 'BB', conta: '77665-4', ofxAcctId: '77665-4' },
  ]
  const escolhida = contas.find(uma => uma.id === id)
  // A null frase passes through the && and is compared as null, so those rows demand that no
  // warning comes back.
  expect(avisoDeOutraConta(numero, escolhida, contas)).toEqual(frase && expect.stringContaining(frase))
})

// Two live entries of three point to imovel, about 0.67, which is under seven in ten. The
// cancelled entry must stay out of the count, since with it the share would be three of four and a
// suggestion would appear.
test('a regra vale mais que o costume, e o costume só vale com sete em dez', () => {
  const aluguel = (categoriaId: string) => ({ categoriaId, descricao: 'Aluguel da sede' })
  const passado = [
    aluguel('imovel'),
    aluguel('imovel'),
    aluguel('frota'),
    { ...aluguel('imovel'), status: 'Cancelada' as const },
  ]
  expect(sugerirCategoria('PIX ALUGUEL SEDE', [], aprenderCategorias(passado))).toBeNull()
  // One more live entry makes three of four, 0.75, and this is the confidence reported.
  const aprendido = aprenderCategorias([...passado, aluguel('imovel')])
  expect(sugerirCategoria('PIX ALUGUEL SEDE', [], aprendido)).toEqual({
    categoriaId: 'imovel',
    origem: 'aprendido',
    confianca: 0.75,
    motivo: 'como os 3 lançamentos anteriores de "aluguel sede"',
  })
  // The rule text 123 does occur in the description, yet a number by itself decides nothing here,
  // and the learned habit has no match either.
  expect(sugerirCategoria('PIX TED 123 DA', [{ contem: '123', categoriaId: 'x' }], aprendido)).toBeNull()
  // Case, accents and outer spaces are ignored when a rule is matched, and the reason quotes the
  // trimmed text. The rule also carries its postoId into the suggestion.
  expect(
    sugerirCategoria('ALUGUEL*GALPÃO', [{ contem: ' Galpao ', categoriaId: 'x', postoId: 'p' }], aprendido),
  ).toEqual({ categoriaId: 'x', origem: 'regra', motivo: 'regra: contém "Galpao"', confianca: 1, postoId: 'p' })
})

// The new rule takes a word that no existing rule already catches. Since 'mater' is found inside
// MATERIAIS, the choice moves on to loja, and once both are covered there is no rule to create.
test.each([
  [[], 'materiais'],
  [['mater'], 'loja'],
  [['mater', 'loja'], undefined],
])('com as regras %j, a regra nova procura %s', (textos, contem) => {
  const regras = textos.map(texto => ({ contem: texto, categoriaId: 'x' }))
  expect(regraDaCategoria('PAGAMENTO LOJA MATERIAIS', 'y', regras)?.contem).toBe(contem)
})

// Both loja and materiais occur in the line, but just loja, the earlier in the list, is removed. A
// line that no rule matches leaves the list as it was.
test('esquecer a regra de uma linha só tira a que decidia por ela', () => {
  const [papel, loja, outra] = ['papel', 'loja', 'materiais'].map(contem => ({ contem, categoriaId: contem }))
  const regras = [papel!, loja!, outra!]
  expect(semARegraDaLinha('Pagamento LOJA Materiais', regras)).toEqual([papel, outra])
  expect(semARegraDaLinha('Aluguel', regras)).toEqual(regras)
})

// Covers the inconsistent counts as well as the normal ones: a missing pendentes is unknown rather
// than zero, and 299 resolved of 300 shows 99 and not finished.
test.each([
  [{ total: 3 }, { conhecido: false, concluido: false }],
  [
    { total: 0, pendentes: 0 },
    { concluido: true, cor: 'neutro', texto: 'Nenhum lançamento a conciliar' },
  ],
  [
    { total: 2, pendentes: 5 },
    { total: 5, porcentagem: 0, textoPendentes: '5 pendentes' },
  ],
  [
    { total: 4, pendentes: 1, ignoradas: 9 },
    { ignorados: 3, texto: '0 de 4 conciliados', textoIgnorados: 'Ignorados: 3' },
  ],
  [{ total: 100, pendentes: 71 }, { porcentagem: 29 }],
  [
    { total: 300, pendentes: 1 },
    { porcentagem: 99, concluido: false },
  ],
  [
    { total: 1, pendentes: 0 },
    { situacao: 'Concluída', texto: '1 de 1 conciliado' },
  ],
])('o progresso de %j', (contagem, esperado) => expect(progressoDaConciliacao(contagem)).toMatchObject(esperado))
