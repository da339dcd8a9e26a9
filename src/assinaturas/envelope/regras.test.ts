/*
 * Checks the envelope's rules as pure functions: values go in, and a status, a list of problems, a
 * date or a text comes out. Rules that depend on the time receive it as an argument, so the
 * results don't change with the day of the run. Small builders fill in a valid signer or event,
 * and each case overrides just what it is about. Many cases are rows of a table whose first cell
 * or values form the test's title.
 */
import { expect, test } from 'vitest'
import { cpfValido } from '@/data/texto/documento'
import type { Envelope, EventoDoHistorico, Signatario } from '../tipos'
import { contatosRepetidos } from './contatos'
import {
  chavesDaPessoa,
  diasAte,
  fimDoPrazoDeGuarda,
  guardasDaPessoa,
  guardasEmNomeDe,
  guardasQueCaemJuntas,
  PRAZOS_DE_GUARDA_PADRAO,
  prazosDeGuardaNormalizados,
  problemasDaExclusao,
} from './guarda'
import { evidenciasDoHistorico, nomeDoNavegador, nomesNaHora } from './historico'
import { problemasDosMetodos } from './metodos'
import { enderecoDeWebhookValido } from './provas'
import { codigoNormalizado, codigoParaLer, quemEstaNaVez, situacaoAtual } from './situacao'

/**
 * The spread comes last so that a case can replace any default. Without "resposta" the person
 * still has to answer. The cast lets required fields be left out, so a rule that starts reading
 * another field will find undefined here.
 */
const quem = (dados: Partial<Signatario>) =>
  ({ id: 'a', nome: 'Ana', papel: 'assinar', ordem: 1, ...dados }) as Signatario
/**
 * Same UTC format as VENCIDO on purpose: situacaoAtual compares the two as text, and that follows
 * time order only when both are written alike.
 */
const AGORA = '2026-04-10T12:00:00.000Z'
const VENCIDO = '2026-04-09T23:59:59.000Z'
const empresa = { papel: 'aprovar', usuarioId: 'u' } as const

// The rows follow the precedence in situacaoAtual: cancellation, refusal, everyone answered, then
// the deadline. A fully answered envelope past its deadline is therefore "selando". With observers
// alone the list of participants is empty, and "every" on an empty list would be true; the length
// check is what lets that row reach "expirado".
test.each<[string, Partial<Envelope>, string]>([
  [
    'cancelado, ainda que todos tenham assinado',
    { canceladoEm: VENCIDO, signatarios: [quem({ resposta: 'assinou' })] },
    'cancelado',
  ],
  [
    'uma recusa na assinatura',
    { signatarios: [quem({ resposta: 'recusou' }), quem({ resposta: 'assinou' })] },
    'recusado',
  ],
  [
    'uma recusa na ciência é uma resposta',
    { modo: 'ciencia', signatarios: [quem({ resposta: 'recusou' })] },
    'selando',
  ],
  [
    'a empresa recusa o espelho',
    { modo: 'espelho', signatarios: [quem({}), quem({ ...empresa, resposta: 'recusou' })] },
    'recusado',
  ],
  [
    'todos responderam, sem o PDF final, fora do prazo',
    { prazoEm: VENCIDO, signatarios: [quem({ resposta: 'assinou' })] },
    'selando',
  ],
  ['com o PDF final', { final: {} as Envelope['final'], signatarios: [quem({ resposta: 'assinou' })] }, 'concluido'],
  ['só observadores', { prazoEm: VENCIDO, signatarios: [quem({ papel: 'observador' })] }, 'expirado'],
  ['falta alguém', { signatarios: [quem({}), quem({ resposta: 'assinou' })] }, 'em_curso'],
])('a situação: %s', (_, envelope, situacao) => {
  // No row sets "situacao", so the stored value stays "em_curso" and the expected status has to
  // come from the other fields.
  expect(situacaoAtual({ situacao: 'em_curso', ...envelope }, AGORA)).toBe(situacao)
})

// "a" has answered and "o" is an observer, so neither counts although both have order 1. The
// lowest order still missing is 2, which "b" and "c" share; "d", with 3, gets a turn only in
// parallel.
test('um depois do outro, a vez é dos de menor ordem que faltam', () => {
  const signatarios = [
    quem({ id: 'a', ordem: 1, resposta: 'assinou' }),
    quem({ id: 'b', ordem: 2 }),
    quem({ id: 'c', ordem: 2 }),
    quem({ id: 'd', ordem: 3 }),
    quem({ id: 'o', ordem: 1, papel: 'observador' }),
  ]
  const ids = (ordem: Envelope['ordem']) => quemEstaNaVez({ ordem, signatarios }).map(({ id }) => id)
  expect([ids('sequencial'), ids('paralela')]).toEqual([
    ['b', 'c'],
    ['b', 'c', 'd'],
  ])
})

// The methods are typed loosely so that bad data such as "x" can go in. Leaving them undefined is
// accepted. The observer has no CPF, so asking for a certificate brings two separate messages.
test.each<[Partial<Signatario>, string[] | unknown, 'assinatura' | 'espelho', string[]]>([
  [{}, undefined, 'assinatura', []],
  [{}, ['codigo', 'x'], 'assinatura', ['Ana: forma de assinar desconhecida.']],
  [{ cpf: '52998224725' }, ['certificado'], 'assinatura', []],
  [{ cpf: '52998224725' }, ['govbr'], 'espelho', ['Ana: o espelho de ponto é assinado só com código.']],
  [
    { papel: 'observador' },
    ['certificado'],
    'assinatura',
    [expect.stringContaining('só recebe'), expect.stringContaining('CPF')],
  ],
])('as formas de assinar de %o com %o', (dados, metodos, modo, problemas) => {
  expect(problemasDosMetodos({ ...quem(dados), metodos }, modo, cpfValido)).toEqual(problemas)
})

test('o contato repetido é sempre contra quem o tem primeiro', () => {
  const [email, celular] = ['x@x.com.br', '(21) 99999-0000']
  // The second e-mail differs by a leading space and a capital letter and still matches. The third
  // person repeats it too and is paired with Ana, not Bia. The observer added below shares that
  // third person's phone, and no message is expected for it.
  const pessoas = [quem({ email }), quem({ nome: 'Bia', email: ' X@x.com.br' }), quem({ nome: '', email, celular })]
  expect(contatosRepetidos([...pessoas, quem({ papel: 'observador', celular })])).toEqual([
    expect.stringMatching(/^"Ana" e "Bia" estão com o mesmo e-mail: /),
    expect.stringMatching(/^"Ana" e "Sem nome" estão com o mesmo e-mail: /),
  ])
})

/**
 * Each event has the same instant, so only "seq" can tell what came before what.
 */
const evento = (seq: number, tipo: string, dados = {}, signatarioId = 'a'): EventoDoHistorico => ({
  seq,
  tipo,
  em: AGORA,
  signatarioId,
  autor: { tipo: 'sistema' },
  dados,
})

// The events are given out of order. The swap has seq 3: up to and including it the name is Ana,
// from 4 on it is Bia. The selfie of seq 2 is discarded for coming before the swap, and the one of
// seq 5 stands, even with its other field names. Seq 6 has a hash of 63 characters instead of 64
// and yields no evidence.
test('quem foi trocado fica no que é de antes da troca, e as provas dele contam como apagadas', () => {
  const hash = 'AB'.repeat(32)
  const eventos = [
    evento(4, 'lembrete'),
    evento(3, 'signatario_trocado', { antes: { nome: 'Ana' }, depois: { nome: 'Bia' } }),
    evento(2, 'evidencia', { tipo: 'selfie', hash }),
    evento(1, 'criado', { signatarios: [{ id: 'a', nome: 'Ana' }] }),
    evento(5, 'evidencia', { evidencia: 'selfie', sha256: hash }),
    evento(6, 'evidencia', { tipo: 'selfie', hash: hash.slice(1) }),
  ]
  // A plain sort compares the pairs as text, which is enough while "seq" has one digit; a 10 would
  // land before the 2.
  expect([...nomesNaHora(eventos, [{ id: 'a', nome: 'Bia' }])].sort()).toEqual([
    [1, 'Ana'],
    [2, 'Ana'],
    [3, 'Ana'],
    [4, 'Bia'],
    [5, 'Bia'],
    [6, 'Bia'],
  ])
  expect(evidenciasDoHistorico(eventos)).toMatchObject([
    { seq: 2, descartada: true, hash: hash.toLowerCase() },
    { seq: 5, descartada: false },
  ])
})

// Browsers carry each other's names: the Edge text also holds Chrome and Safari, so the more
// specific mark has to win. Safari's number comes from "Version/", not from "Safari/604".
test.each([
  ['Mozilla/5.0 (Windows NT 10.0) Chrome/126.0 Safari/537 Edg/125.0', 'Edge 125 · Windows'],
  ['Mozilla/5.0 (Linux; Android 14; K) Chrome/126.0 Mobile Safari/537', 'Chrome 126 · Android 14'],
  [
    'Mozilla/5.0 (iPhone; CPU iPhone OS 17_4 like Mac OS X) Version/17.4 Mobile Safari/604',
    'Safari 17 · iPhone (iOS 17.4)',
  ],
  ['curl/8', 'Navegador · sistema não identificado'],
  ['', 'não informado'],
])('%s é "%s"', (userAgent, nome) => expect(nomeDoNavegador(userAgent)).toBe(nome))

test.each([
  ['https://erp.exemplo.com.br:8443/avisos', true],
  ['http://erp.exemplo.com.br', false],
  ['https://erp', false],
  ['https://10.0.0.1/x', false],
  ['https://[::1]/x', false],
  ['https://ana@erp.exemplo.com.br', false],
  ['https://erp.local', false],
])('o webhook %s', (endereco, serve) => expect(enderecoDeWebhookValido(endereco)).toBe(serve))

// Two categories go in and four come out. The text "7" replaces the default 20, 2.5 is not a whole
// number and leaves the default 5, and the absent ones are filled in.
test('os prazos de guarda voltam sempre inteiros', () => {
  const anos = (lista: unknown) => prazosDeGuardaNormalizados(lista).map(prazo => prazo.anos)
  expect(
    anos([
      { categoria: 'saude', anos: '7' },
      { categoria: 'fiscal', anos: 2.5 },
    ]),
  ).toEqual([5, 7, 5, 10])
  expect(anos(null)).toEqual([5, 20, 5, 10])
})

// An empty leaving date and an absent one differ: the first means still employed, with no end yet;
// the second counts from the closing of the envelope. 29 February has no match in 2029 and ends on
// the 28th. At 02:30 UTC on the 10th it is still the 9th in Brasília, the day expected here.
test.each([
  ['de quem saiu', { desligamentoEm: '2024-02-29' }, '2029-02-28'],
  ['de quem ainda trabalha', { desligamentoEm: '' }, null],
  ['de quem não tem ficha', {}, '2031-04-09'],
])('a guarda trabalhista %s', (_, ficha, fim) => {
  const encerradoEm = '2026-04-10T02:30:00.000Z'
  const prazos = PRAZOS_DE_GUARDA_PADRAO
  expect(fimDoPrazoDeGuarda({ categoria: 'trabalhista', prazos, encerradoEm, ...ficha })).toBe(fim)
})

test('a exclusão pede motivo e a palavra', () => {
  const motivo = 'Enviado em duplicidade'
  expect(problemasDaExclusao({ motivo, confirmacao: ' excluir ' })).toEqual([])
  // The reason cut to 14 characters is too short, and the full stop spoils the word, hence two
  // problems. Spaces around it and small letters were accepted above.
  expect(problemasDaExclusao({ motivo: motivo.slice(0, 14), confirmacao: 'EXCLUIR.' })).toHaveLength(2)
})

// The CPF has ten digits and gives no key, leaving the e-mail alone. One matching key is enough,
// so the unknown "funcionarioId" does no harm; a person without keys matches nothing.
test('a guarda judicial acha a pessoa por qualquer chave, só enquanto está ligada', () => {
  const chaves = chavesDaPessoa({ email: 'Ana@x.com.br', cpf: '5299822472' })
  expect(chaves).toEqual(['email:ana@x.com.br'])
  const guardas = [
    { ativa: true, chaves },
    { ativa: false, chaves },
  ]
  expect(guardasDaPessoa({ email: 'ana@X.com.br', funcionarioId: 'f' }, guardas)).toHaveLength(1)
  expect(guardasDaPessoa({}, guardas)).toEqual([])
})

const [CPF_DA_ANA, CPF_DO_BETO] = ['52998224725', '11144477735']
// The CPF outweighs the e-mail. Ana's CPF reaches her own hold and also the one that has just the
// shared e-mail. Beto, with that same e-mail, can switch off the hold without a CPF but does not
// count as being under it. An e-mail stored together with a CPF is not enough by itself to reach
// that hold.
test.each([
  ['a dela, pelo CPF', { cpf: CPF_DA_ANA, email: 'casa@x.com' }, { ligada: true, desligam: ['ana', 'sem-cpf'] }],
  [
    'a de outro com o mesmo e-mail',
    { cpf: CPF_DO_BETO, email: 'casa@x.com' },
    { ligada: false, desligam: ['sem-cpf'] },
  ],
  ['de quem só tem o e-mail', { email: 'casa@x.com' }, { ligada: true, desligam: ['sem-cpf'] }],
  ['de quem só tem um e-mail guardado com outro CPF', { email: 'ana@x.com' }, { ligada: false, desligam: [] }],
])('guardas em nome de uma pessoa: %s', (_, pessoa, { ligada, desligam }) => {
  const guardas = [
    { id: 'ana', ativa: true, chaves: chavesDaPessoa({ cpf: CPF_DA_ANA, email: 'ana@x.com' }) },
    { id: 'sem-cpf', ativa: true, chaves: chavesDaPessoa({ email: 'casa@x.com' }) },
  ]
  const achadas = guardasEmNomeDe(pessoa, guardas)
  expect({ ...achadas, desligam: achadas.desligam.map(({ id }) => id) }).toEqual({ ligada, desligam })
})

test('quem desliga a guarda de uma pessoa lê todos os processos que a deixam de ter', () => {
  const guarda = (motivo: string) => ({ motivo, ligadaPorNome: 'Rosa' })
  expect(guardasQueCaemJuntas([guarda('Processo 4')])).toBe('')
  expect(guardasQueCaemJuntas([guarda('Processo 4'), guarda('Processo 9')])).toBe(
    'Desliga de uma vez as guardas de 2 processos: Processo 4 (Rosa); Processo 9 (Rosa).',
  )
})

test('faltam dias inteiros, para cima', () => {
  // From noon on the 10th to 13:00 on the 11th there are 25 hours, which round up to 2 days. A
  // past or empty date gives 0.
  expect([diasAte('2026-04-11T13:00:00Z', AGORA), diasAte(VENCIDO, AGORA), diasAte('', AGORA)]).toEqual([2, 0, 0])
})

// Spaces and hyphens are dropped before the 16 characters are counted. The second code has the
// right length but ends in the letter O, which the alphabet leaves out.
test('o código de verificação lê-se com e sem traços', () => {
  expect(codigoParaLer('abcd-efgh jkmn2345')).toBe('ABCD-EFGH-JKMN-2345')
  expect(codigoNormalizado('ABCD-EFGH-JKMN-234O')).toBeNull()
})
