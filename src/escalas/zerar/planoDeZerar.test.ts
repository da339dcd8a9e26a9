/*
 * Checks the plan that turns a request and a list of people into writes: who enters, who is
 * skipped and why, and what each assignment receives. The clock is fixed at 2 March 2026, the day
 * the requested period starts, so the results do not depend on when the tests run.
 */
import { expect, test } from 'vitest'
import type { PeriodoPedido } from '../jornada/escalaZerada'
import { excessoDoPlano, fimPelaVolta, type PessoaAZerar, planoDeZerar } from './planoDeZerar'

const lotacao = (mais: object = {}) => ({ id: 'l', funcionarioId: 'ana', postoId: 'p', ...mais })
/**
 * The return on the 10th makes the 9th the last day of the period, which the overlap and `fim`
 * checks below rely on.
 */
const PEDIDO = { id: 'lote', inicio: '2026-03-02', fim: fimPelaVolta('2026-03-10'), motivo: 'maternidade' }
const planejar = (...pessoas: Partial<PessoaAZerar>[]) => planejarPor(PEDIDO, ...pessoas)
const planejarPor = (pedido: PeriodoPedido, ...pessoas: Partial<PessoaAZerar>[]) =>
  planoDeZerar(
    pessoas.map(pessoa => ({ funcionarioId: 'ana', lotacoes: [lotacao()], ...pessoa })),
    pedido,
    { agoraISO: '2026-03-02T12:00:00Z' },
    '2026-03-02',
  )

// Each row changes one thing in an otherwise valid person. The overlap case starts on 9 March, the
// request's last day, so a single shared day is enough to refuse.
test.each<[Partial<PessoaAZerar>, string]>([
  [{ ficha: { vinculo: 'Freelancer' } }, 'freelancer — diária não tem escala para zerar'],
  [{ lotacoes: [lotacao({ tipoJornada: 'Diarista' })] }, 'freelancer'],
  [{ ficha: { desligamentoEm: '2026-03-01' } }, 'desligado em 01/03/2026, antes do início'],
  [{ ficha: { status: 'Desligado' } }, 'a ficha diz Desligado'],
  [{ lotacoes: [lotacao({ status: 'Inativo' })] }, 'sem lotação ativa'],
  [{ lotacoes: [lotacao({ escalaZerada: [{ id: 'x', inicio: '2026-03-09' }] })] }, 'Já existe escala zerada'],
  [{ periodos: [{ id: 'lote_ana', inicio: '2026-03-02' }] }, 'este lote já foi gravado'],
])('%j fica de fora: %s', (pessoa, texto) =>
  expect(planejar(pessoa)).toMatchObject({ entram: [], pulados: [{ texto: expect.stringContaining(texto) }] }),
)

test('cada lotação recebe a lista inteira, sem a trilha do período guardado', () => {
  const antigo = { id: 'x', inicio: '2026-01-01', canceladoEm: '2026-01-02' }
  const guardado = { ...antigo, trilha: [{ motivo: 'engano' }] }
  const [ana] = planejar({ lotacoes: [lotacao(), lotacao({ id: 'm' })], periodos: [guardado] }).entram
  expect(ana?.periodo).toMatchObject({ id: 'lote_ana', loteId: 'lote', fim: '2026-03-09' })
  // The old period stays first and the new one follows, in both assignments. The write replaces
  // the list, so leaving out the cancelled period would lose it.
  expect(ana?.ops).toEqual(['l', 'm'].map(lotacaoId => ({ lotacaoId, escalaZerada: [antigo, ana?.periodo] })))
})

test('o limite conta as lotações e as cópias', () => {
  const gente = (n: number) => Array.from({ length: n }, (_, i) => ({ funcionarioId: `p${i}` }))
  // 225 people make 450 writes, one assignment and one copy each. The extra three repeat p0 to p2
  // and do not add to the count; 226 different people make 452 and exceed the limit.
  expect(excessoDoPlano(planejar(...gente(225), ...gente(3)))).toBeNull()
  expect(excessoDoPlano(planejar(...gente(226)))).toContain('São 452 gravações (226 pessoas, 226 lotações)')
})

test.each([
  ['licenca-nao-remunerada', 1],
  ['outro', 0],
])('sem lotação, o afastamento é da pessoa, e só os outros motivos pedem uma escala: %s', (motivo, entram) => {
  const pedido = { ...PEDIDO, motivo, observacao: 'obra', salario: 'pago' }
  const plano = planejarPor(pedido, { ficha: {}, lotacoes: [], afastaSemLotacao: true })
  // An entry with an empty `ops` still records the leave for the person, with no assignment to
  // update.
  expect(plano.entram.map(({ ops }) => ops)).toEqual(entram ? [[]] : [])
})

const encerrada = (em: string, mais: object = {}) =>
  lotacao({ id: 'saiu', status: 'Inativo', alteracaoDaEscala: { em, porUid: 'u', porNome: 'Rosa' }, ...mais })
/**
 * This period ends on 1 March, the day before the request starts, so the new leave continues it
 * and the old exit date stops mattering.
 */
const PRORROGADA = { escalaZerada: [{ id: 'x', inicio: '2026-01-05', fim: '2026-03-01' }] }

test.each([
  ['a de onde acabou de sair', [encerrada('2026-02-27T12:00:00Z')], ['saiu']],
  ['nunca a de meses antes', [encerrada('2026-01-10T12:00:00Z')], []],
  ['a de onde saiu no afastamento que esta prorroga', [encerrada('2026-01-10T12:00:00Z', PRORROGADA)], ['saiu']],
])('a licença de quem se tirou do posto antes de se digitar vai na lotação dela: %s', (_, lotacoes, esperadas) => {
  const [ana] = planejar({ ficha: {}, lotacoes, afastaSemLotacao: true }).entram
  // `arrayContaining` is used because the extended assignment also keeps its earlier period.
  expect(ana?.ops).toEqual(
    esperadas.map(lotacaoId => ({ lotacaoId, escalaZerada: expect.arrayContaining([ana?.periodo]) })),
  )
})
