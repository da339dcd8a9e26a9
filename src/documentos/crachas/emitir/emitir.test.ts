/*
 * Checks the rules around issuing badges without a page or a server: who lands in which company
 * lot and why others are left out, how missing data is counted, which people and filter options
 * appear, and how server replies and failures become text. Small builders make the staff records
 * and models, and each test overrides just the fields it is about. The functions that depend on
 * the day receive it as a fixed ISO date.
 */
import { SEM_REDE } from '@nuvem/cliente/http'
import { ErroDaNuvem } from '@nuvem/comum/erros'
import { expect, test } from 'vitest'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import { explicarFalhaDoServidor, lerConfirmacao, lerEmissao } from '../crachaVerificacao'
import { normalizarModelo } from '../modelo/normalizarModelo'
import { avisosDaPessoa, filtrarPessoas, opcoesDosFiltros, pessoasDaEmissao, SEM_FILTROS } from './pessoasDaEmissao'
import { fraseDosIncompletos, separarEmLotes } from './separarEmLotes'
import { fraseDaConfirmacao } from './useEmissao'

/**
 * The name defaults to the id, so results can be compared by name. The overrides are spread last
 * and win over the default company e1.
 */
const pessoa = (id: string, campos: Partial<Funcionario> = {}): Funcionario => ({
  id,
  nome: id,
  empresaId: 'e1',
  ...campos,
})
const EMPRESAS = [
  { id: 'e1', nome: 'Zelo', cnpj: '' },
  { id: 'e2', nome: 'Atalaia', cnpj: '' },
  { id: 'e3', nome: 'Nova', cnpj: '' },
] as Empresa[]
/**
 * The order matters: slice(2) below drops 'nome' and 'foto', the two fields the error message must
 * then name.
 */
const LEGAIS = ['nome', 'foto', 'cnv', 'validade', 'empresaNome', 'assinatura']
/**
 * Passes through normalizarModelo, so the tests work on models in the form that function returns
 * rather than on raw objects.
 */
const modelo = (id: string, empresaId: string, campos: readonly string[], extras = {}) =>
  normalizarModelo({ id, nome: id, empresaId, campos: campos.map(campo => ({ campo })), ...extras })

test('cada um com o crachá da sua empresa; os outros, com o motivo', () => {
  // Rui comes before Ana, so the sorted lot differs from the input order. Caio's company is a
  // single space, which trims to empty and counts as having no company.
  const selecao = {
    pessoas: [pessoa('Rui'), pessoa('Ana'), pessoa('Bia', { empresaId: 'e2' }), pessoa('Caio', { empresaId: ' ' })],
    empresas: EMPRESAS,
    modelos: [
      modelo('comum', 'e1', ['nome']),
      modelo('padrao', 'e1', ['nome'], { padrao: true }),
      modelo('guarda', 'e2', LEGAIS, { paraVigilante: true }),
      modelo('falho', 'e2', LEGAIS.slice(2), { paraVigilante: true }),
    ],
    escolhaPorEmpresa: {},
    empresasComAssinatura: new Set<string>(),
  }
  const { lotes, fora, total } = separarEmLotes(selecao)
  // 'padrao' wins although 'comum' is listed first, because the default flag is looked for before
  // falling back to the first model.
  expect(lotes.map(({ modelo, pessoas }) => [modelo.id, pessoas.map(({ nome }) => nome)])).toEqual([
    ['padrao', ['Ana', 'Rui']],
  ])
  expect(total).toBe(2)
  // Left-out people are ordered by name, so Bia's reason precedes Caio's. No e2 model is a
  // default, so Bia gets the first one, 'guarda'; its legal fields are complete and just the
  // signature is missing.
  expect(fora.map(({ motivo }) => motivo)).toEqual([
    'Atalaia não tem a assinatura do responsável guardada — sem ela o crachá de vigilante não fica autenticado (IN 340).',
    'A ficha não tem empresa empregadora — preencha na ficha do colaborador.',
  ])
  // Repeats the split with Bia alone; whatever is in mais overrides the selection. Undefined means
  // nobody was left out.
  const motivo = (mais: object) =>
    separarEmLotes({ ...selecao, pessoas: [pessoa('Bia', { empresaId: 'e2' })], ...mais }).fora[0]?.motivo
  expect(motivo({ empresasComAssinatura: new Set(['e2']) })).toBeUndefined()
  // No signature is stored here either, but missing fields are checked first, so they are the
  // reason reported.
  expect(motivo({ escolhaPorEmpresa: { e2: 'falho' } })).toBe(
    'O modelo "falho" é de vigilante e faltam campos da IN 340: Nome completo, Foto 3x4.',
  )
  expect(motivo({ pessoas: [pessoa('x', { empresaId: 'e3' })] })).toBe(
    'Nova ainda não tem modelo de crachá — crie no estúdio (Modelos).',
  )
  // e9 is absent from EMPRESAS, unlike e3 above, which exists but has no model.
  expect(motivo({ pessoas: [pessoa('x', { empresaId: 'e9' })] })).toContain('não está cadastrada')
})

test('antes de imprimir, quantos sairiam sem foto ou sem matrícula, entre os que as mostram', () => {
  const frase = (campos: string[], ...pessoas: Funcionario[]) =>
    fraseDosIncompletos([{ empresaId: 'e1', empresa: EMPRESAS[0]!, modelo: modelo('m', 'e1', campos), pessoas }])
  const completa = pessoa('Ana', { fotoUrl: 'f', matricula: '1' })
  // Rui lacks both values and Bia lacks the photo, giving 2 without photo and 1 without number:
  // the same person can count in both.
  expect(frase(['foto', 'matricula'], completa, pessoa('Rui'), pessoa('Bia', { matricula: '2' }))).toBe(
    '2 crachás saem sem foto, e 1 sem matrícula',
  )
  expect(frase(['matricula'], pessoa('Rui'))).toBe('1 crachá sai sem matrícula')
  // Rui has no photo, but this model does not show one, so there is no gap on the card and the
  // phrase is empty.
  expect(frase(['nome'], pessoa('Rui'))).toBe('')
})

test('a lista: quem está na equipe, com os postos; os filtros só oferecem o que existe', () => {
  // Only Ana should remain on 2026-12-27: one of the others left in January and the other is a
  // freelancer.
  const fichas = [
    pessoa('Ana', { cargo: 'Vigilante', status: 'Férias' }),
    pessoa('Saiu', { desligamentoEm: '2026-01-01' }),
    pessoa('Diária', { vinculo: 'Freelancer' }),
  ]
  // The post's name is an empty string, not a missing one, so it survives the ?? fallback and
  // reaches the filter, which shows 'posto sem nome'.
  const cadastros = {
    fichas,
    lotacoes: [{ id: 'l', funcionarioId: 'Ana', postoId: 'p1' }],
    postos: [{ id: 'p1', nome: '', clienteId: 'c1' }],
    clientes: [{ id: 'c1', nome: 'Aurora' }],
  } as unknown as Parameters<typeof pessoasDaEmissao>[0]
  const lista = pessoasDaEmissao(cadastros, '2026-12-27')
  expect(lista.map(({ ficha }) => ficha.nome)).toEqual(['Ana'])
  const opcoes = opcoesDosFiltros(lista, EMPRESAS, '2026-12-27')
  expect([opcoes.posto[0]?.nome, opcoes.cliente[0]?.nome, opcoes.situacao.map(({ id }) => id)]).toEqual([
    'posto sem nome',
    'Aurora',
    ['Férias'],
  ])
  expect(filtrarPessoas(lista, { ...SEM_FILTROS, cliente: 'outro' }, '2026-12-27')).toEqual([])
  const guarda = modelo('g', 'e1', [], { paraVigilante: true })
  // Starts from Ana's record, which has neither photo nor CNV data, and uses the guard model
  // unless another is given.
  const avisos = (campos: Partial<Funcionario> = {}, dela = guarda) =>
    avisosDaPessoa({ ...fichas[0]!, ...campos }, dela, '2026-12-27').map(({ texto }) => texto)
  expect(avisos()).toEqual(['sem foto', 'sem número da CNV', 'sem validade da CNV'])
  const comCnv = (cnvValidade: string) => ({ fotoUrl: 'f', cnvNumero: '1', cnvValidade })
  // The last day of validity still counts: a CNV ending on the 26th is expired on the 27th, one
  // ending on the 27th is not.
  expect(avisos(comCnv('2026-12-26'))).toEqual(['CNV vencida'])
  expect(avisos(comCnv('2026-12-27'))).toEqual([])
  // The same expired CNV raises no warning when the model is not for guards.
  expect(avisos(comCnv('2026-12-26'), modelo('c', 'e1', []))).toEqual([])
})

test('a resposta do servidor só serve inteira', () => {
  const loteId = '0123456789abcdef0123'
  const caminhos = { a: '/cracha/alfa/x', b: '/outro' }
  // Only the requested ids have to be usable, so the odd path of 'b' does no harm until 'b' is
  // asked for in the next check.
  expect(lerEmissao({ caminhos, loteId }, ['a'], 'https://s.example').links.get('a')).toBe(
    'https://s.example/cracha/alfa/x',
  )
  expect(() => lerEmissao({ caminhos, loteId }, ['a', 'b'], '')).toThrow('não devolveu o QR de 1 pessoa(s)')
  // The lot id is refused in upper case even though it has the same characters otherwise.
  expect(() => lerEmissao({ caminhos, loteId: loteId.toUpperCase() }, ['a'], '')).toThrow('não devolveu o lote')
  // A count sent as text is accepted and converted. A negative, absent or null answer is treated
  // as no confirmation.
  expect(lerConfirmacao({ revogados: '3' })).toEqual({ revogados: 3 })
  for (const resposta of [{ revogados: -1 }, {}, null])
    expect(() => lerConfirmacao(resposta)).toThrow('não confirmou a impressão')
  expect(fraseDaConfirmacao(3, 2)).toBe('Pronto: os 3 crachá(s) novos valem e 2 crachá(s) antigo(s) deixaram de valer.')
  expect(fraseDaConfirmacao(3, 0)).toBe('Pronto: os 3 crachá(s) novos valem.')
})

// Each row pairs an error with the sentence shown. A failed precondition keeps its own message;
// network and timeout errors share one sentence, so 'Demorou.' is dropped; a code is recognised
// with the 'functions/' prefix too; anything unrecognised gets the general sentence.
test.each([
  [new ErroDaNuvem('failed-precondition', 'O modelo mudou.'), 'O modelo mudou.'],
  [new ErroDaNuvem('unavailable', SEM_REDE), 'Sem conexão com o servidor para x. Confira a internet e tente de novo.'],
  [{ code: 'functions/permission-denied', message: 'permission-denied' }, 'Você não tem permissão para x.'],
  [
    { code: 'deadline-exceeded', message: 'Demorou.' },
    'Sem conexão com o servidor para x. Confira a internet e tente de novo.',
  ],
  [new Error('qualquer'), 'Não consegui x agora. Tente de novo em instantes.'],
])('a falha %#', (erro, frase) => expect(explicarFalhaDoServidor(erro, 'x')).toBe(frase))
