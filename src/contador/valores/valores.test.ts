/*
 * Exercises the path of an accountant value from typed text to a dated, published line: parsing
 * and formatting, range checks, the chaining of validities, undoing a batch, the account mapping
 * and the lookup of the law's line. The cases are plain data passed to the real functions, with no
 * database. The undo tests share the `publicado` builder and the `filaDe` summary, and feed the
 * output of `encadear` into `semOLote` or `previaDoDesfazer`, since undoing works on an already
 * chained list.
 */
import { expect, test } from 'vitest'
import { VALORES, type ValorDoContador } from '@/data/contador/valorDoContador'
import { encadear, semOLote } from '@/data/contador/vigencia'
import type { Acervo } from '@/data/demonstracao/partes'
import { EMPRESA_DO_CONTADOR } from '../convidar/demonstracao/contadores'
import { linhaVigente, proximoEstagio } from './agente'
import { catalogoDeChaves, chavesDaTela } from './chaves'
import { parte } from './demonstracao'
import { avisosDoDePara, type DeParaDaConta, problemasDoDePara } from './dePara'
import { lerValorDigitado } from './lerValorDigitado'
import { eLoteDaLinhaDeBase } from './lote'
import { previaDoDesfazer } from './previaDoDesfazer'
import { foraDaFaixaDaBase, valoresEncontrados, valorParaDigitar } from './textosDoValor'

// Each unit has its own integer scale: 4,65 % is stored as 46,500 (10,000 per point), R$ 1.234,5
// as 123,450 cents, and the multiplier 1,2345 as 1,234,500 (a million per unit).
test.each<[string, string, unknown]>([
  ['4,65 %', 'percentual', 46_500],
  ['R$ 1.234,5', 'centavos', 123_450],
  ['1,2345', 'multiplicador', 1_234_500],
  ['1 / 12', 'fracao', { numerador: 1, denominador: 12 }],
  ['31/12/2026', 'data', '2026-12-31'],
  ['12/2026', 'competencia', '2026-12'],
  ['NÃO', 'booleano', false],
])('"%s" em %s vai e volta', (texto, unidade, valor) => {
  expect(lerValorDigitado(texto, unidade)).toEqual({ ok: true, valor })
  // The second reading compares values and not texts, so the formatter may spell a value
  // differently from what was typed as long as it reads back the same.
  expect(lerValorDigitado(valorParaDigitar(valor, unidade), unidade)).toEqual({ ok: true, valor })
})

// Each refusal sits close to an accepted form: a dot where the decimal comma belongs, a fifth
// decimal place, a thousands group of two digits, a zero denominator, 31 February. Seventeen nines
// go past the largest integer a number holds exactly, and the minus in `−5` is the typographic
// sign, not the keyboard hyphen.
test.each([
  ['1.500', 'percentual', 'Use a vírgula'],
  ['1,23456', 'percentual', 'até 4 casas'],
  ['1.23,00', 'centavos', 'Valor em reais'],
  ['9'.repeat(17), 'centavos', 'grande demais'],
  ['1/0', 'fracao', 'Fração como'],
  ['32', 'dia_do_mes', 'de 1 a 31'],
  ['31/02/2026', 'data', 'Data que existe'],
  ['−5', 'codigo', 'negativo'],
  ['', 'booleano', 'sim ou não'],
  ['x', 'tabela', 'é uma tabela'],
  ['x'.repeat(201), 'texto', 'Até 200 caracteres.'],
])('"%s" em %s é recusado', (texto, unidade, erro) =>
  expect(lerValorDigitado(texto, unidade)).toEqual({ ok: false, erro: expect.stringContaining(erro) }),
)

test('um percentual com milhares de brancos lê-se num instante', { timeout: 5_000 }, () => {
  // The text has 300,002 characters, and the expected error is the one about length: the limit has
  // to be checked before any pattern runs over the blanks, or the reading could take far too long.
  expect(lerValorDigitado(`1${' '.repeat(300_000)}1`, 'percentual')).toEqual({ ok: false, erro: 'Até 200 caracteres.' })
})

test('a faixa e os valores achados no sistema', () => {
  // The maximum is inclusive: 50,000 (5%) passes and 50,001 does not. A null `min` leaves that
  // side open.
  expect(foraDaFaixaDaBase(50_000, { min: 0, max: 50_000 }, 'percentual', '2026-03-01')).toBeNull()
  expect(foraDaFaixaDaBase(50_001, { min: null, max: 50_000 }, 'percentual', '2026-03-01')).toBe(
    'Acima do máximo aceito pela Base Fiscal em 01/03/2026 (até 5%) — confira; a publicação recusa.',
  )
  // Four readings give two values: the repeated 5 is merged and its label listed once, null is
  // dropped, and the text '5' stays apart from the number 5.
  const leituras = [5, 5, '5', null].map(valorNaBase => ({ valorNaBase, legivel: true, rotulo: 'Empresas' }))
  expect(valoresEncontrados(leituras, 'quantidade').map(({ valor, onde }) => [valor, onde])).toEqual([
    [5, ['Empresas']],
    ['5', ['Empresas']],
  ])
})

/**
 * `seq` feeds the id, the batch and the value, so `publicado(1, …)` is worth 10,000, or 1%, and
 * belongs to batch `l1`. Key and scope are equal by default, which makes the lines compete with
 * each other; `resto` comes last and can override them.
 */
const publicado = (seq: number, inicio: string, fim: string | null = null, resto: object = {}) =>
  ({
    id: `v${seq}`,
    loteId: `l${seq}`,
    seq,
    situacao: 'publicado',
    chave: 'k',
    valor: seq * 10_000,
    unidade: 'percentual',
    escopo: { tipo: 'cnpj', id: 'e' },
    vigencia: { inicio, fim },
    ...resto,
  }) as ValorDoContador
/**
 * Sorts by `seq`, so the expectations read in order of publication whatever order the function
 * under test returns.
 */
const filaDe = (valores: ValorDoContador[]) =>
  valores.toSorted((a, b) => a.seq - b.seq).map(({ situacao, vigencia }) => `${situacao} ${vigencia.fim}`)

test('um valor encerra ou substitui os anteriores, e desfazer os devolve em qualquer ordem', () => {
  // The third publication starts on 1 March. It closes the first on 28 February and replaces the
  // second, which was only to start in June.
  const tres = encadear([publicado(1, '2026-01-01'), publicado(2, '2026-06-01'), publicado(3, '2026-03-01')])
  expect(filaDe(tres)).toEqual(['publicado 2026-02-28', 'substituido null', 'publicado null'])
  // Without batch `l3` the second value is back, so the first ends on 31 May, the day before it
  // starts. Undoing `l2` and then `l3` leaves the first open-ended again.
  expect(filaDe(semOLote(tres, 'l3'))).toEqual(['publicado 2026-05-31', 'publicado null', 'desfeito null'])
  expect(filaDe(semOLote(semOLote(tres, 'l2'), 'l3'))[0]).toBe('publicado null')
  // A value with its own end, here March alone, does not cut short the open one beneath it.
  const passageiro = encadear([publicado(1, '2026-01-01'), publicado(2, '2026-03-01', '2026-03-31')])
  expect(filaDe(passageiro)[0]).toBe('publicado null')
})

test('a prévia do desfazer procura no escopo mais largo e avisa das publicações posteriores', () => {
  const doContrato = { escopo: { tipo: 'contrato', id: 'c' } }
  const valores = encadear([
    publicado(1, '2026-01-01'),
    publicado(2, '2026-02-01', null, doContrato),
    publicado(3, '2027-01-01', null, doContrato),
  ])
  // Undoing the contract's value from February uncovers the company's 1%, since in July the
  // contract line of 2027 has not started. That line is still reported, because it was published
  // later for the same key.
  expect(previaDoDesfazer(valores, 'l2', '2026-07-01', { empresaId: 'e' })).toMatchObject({
    linhas: [{ texto: 'Depois de desfazer, vale 1% (publicado para a empresa desde 01/01/2026).' }],
    posteriores: [{ chave: 'k', loteId: 'l3' }],
  })
  // With the only company-wide value gone and no narrower scope given, the preview falls back to
  // the law.
  expect(previaDoDesfazer(valores, 'l1', '2026-07-01').linhas[0]?.texto).toContain('o valor da lei')
})

// The two numbers count problems and warnings. The last row is malformed in all three fields and
// gives three problems but no warning; the third is well formed and only raises a warning.
test.each([
  ['4.1.01.001', '04', '3.01.01.03.01.03 Receita', 0, 0],
  ['4.1.01.001', '01', '2.04', 0, 0],
  ['4.1.01.001', '01', '2.01.01', 0, 1],
  ['.1', '07', 'abc', 3, 0],
])('de-para %s, %s, %s', (conta_do_escritorio, natureza_ecd, referencial_lr_lp, problemas, avisos) => {
  const conta = { conta_do_escritorio, natureza_ecd, referencial_lr_lp }
  expect([problemasDoDePara(conta).length, avisosDoDePara(conta).length]).toEqual([problemas, avisos])
})

test('nos exemplos, o que só mexe no caixa não vai para contas de resultado', () => {
  // Stands in for the collection reader: one company, and an empty list for any other collection.
  const acervo = ((colecao: string) =>
    colecao === 'empresas' ? [{ id: EMPRESA_DO_CONTADOR, nome: 'Alfa' }] : []) as unknown as Acervo
  // Returning an empty array lets `flatMap` drop generated documents that are not account
  // mappings.
  const contas = parte.gerar('2026-12-28', acervo, 'alfa').flatMap(({ colecao, dados }) => {
    const { valor } = dados as { valor?: DeParaDaConta }
    return colecao === VALORES && valor?.conta_do_escritorio ? valor : []
  })
  const naturezaDe = (id: string) => contas.find(conta => conta.categoria_tarvo === id)?.natureza_ecd
  expect(['inv-bens', 'inv-venda', 'fin-emprestimo', 'fin-amortizacao', 'fin-socios'].map(naturezaDe)).toEqual([
    '01',
    '01',
    '02',
    '02',
    '03',
  ])
  expect(contas.flatMap(avisosDoDePara)).toEqual([])
  // A set as large as the list proves that no office account is mapped twice.
  expect(new Set(contas.map(conta => conta.conta_do_escritorio)).size).toBe(contas.length)
})

// Joining the scopes makes a key with a second scope fail too, and the fixed length pins the
// screen to five keys.
test('a tela dos contratos só oferece o que se publica por contrato', () =>
  expect(chavesDaTela('contratos', catalogoDeChaves).map(({ escopos }) => escopos.join())).toEqual(
    Array(5).fill('contrato'),
  ))

// The suffix is accepted at 50 and refused at 51, refused with a leading zero, and refused when
// the batch id names another company.
test.each([
  ['E1__50', true],
  ['E1__51', false],
  ['E1__07', false],
  ['E2__1', false],
])('linha de base %s', (fim, eh) =>
  expect(eLoteDaLinhaDeBase(`linha-de-base__${fim}`, { origem: 'linha_de_base', empresaId: 'E1' })).toBe(eh),
)

test('a linha da lei em vigor é a global, das mesmas dimensões, que começou por último', () => {
  const linhas = [
    { vigencia: { inicio: '2026-01-01' } },
    { vigencia: { inicio: '2026-07-01' } },
    { vigencia: { inicio: '2026-08-01' }, dimensoes: { uf: 'RJ' } },
    { vigencia: { inicio: '2026-08-02' }, escopo: { tipo: 'cnpj' } },
  ]
  // On 1 March only the January line has started. By 10 August all four have, but one is limited
  // to RJ and another has a scope of its own, so the July line wins.
  expect(['2026-03-01', '2026-08-10'].map(dia => linhaVigente(linhas, {}, dia))).toEqual(linhas.slice(0, 2))
  // The last stage and an unknown one both give null, so neither can advance.
  expect(['ficticio', 'todos', 'outro'].map(proximoEstagio)).toEqual(['piloto', null, null])
})
