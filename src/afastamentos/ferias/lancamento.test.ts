/*
 * Checks the rules for granting vacations: which accrual year the days come from, which start
 * dates art. 134 of the CLT bars, what a request may ask for and what the saved record keeps. The
 * dates are fixed and today is passed in as an argument, so no result depends on the day the suite
 * runs. Many of the later cases go through conferir, which fills in a valid 30-day request and
 * lets a row change just what it puts to the test.
 */
import { describe, expect, test } from 'vitest'
import { prazoLegalDePagamentoDasFerias } from '@/cadastro/prazos/periodosDasFerias'
import type { Lotacao, Posto } from '@/escalas/tipos'
import { prazoDoAvisoDeFerias } from './avisoDeFerias'
import { feriadosDeQuemSai } from './feriadosDeQuemSai'
import {
  conferenciaDasFerias,
  diaProtegidoPeloArt134,
  inicioSugeridoDasFerias,
  montarFerias,
  periodoAquisitivoComSaldo,
} from './lancamento'

const ADMISSAO = '2023-03-10'
const HOJE = '2025-06-01'
/**
 * With no aquisitivoDe unless mais brings one, a record takes the path of the old ones, which are
 * assigned to a year by order of start.
 */
const feitas = (dias: number, mais: object = {}) => ({
  inicio: '2024-05-06',
  status: 'Programada' as const,
  diasGozados: dias,
  diasAbono: 0,
  ...mais,
})

describe('de que período saem as próximas férias', () => {
  test.each([
    ['o seguinte ao já gozado', [feitas(30, { aquisitivoDe: ADMISSAO })], [], '2024-03-10', 30],
    ['as de antes de se corrigir a admissão', [feitas(30, { aquisitivoDe: '2023-03-09' })], [], '2024-03-10', 30],
    ['registros antigos, sem período, contam no primeiro', [feitas(20), feitas(10)], [], '2024-03-10', 30],
    ['as de um contrato anterior não contam', [feitas(30, { inicio: '2022-05-02' })], [], ADMISSAO, 30],
    ['cancelada não conta', [feitas(30, { aquisitivoDe: ADMISSAO, status: 'Cancelada' })], [], ADMISSAO, 30],
    ['quem perdeu o direito por faltas passa adiante', [], 33, '2024-03-10', 30],
    ['seis faltas tiram seis dias', [], 6, ADMISSAO, 24],
  ])('%s', (_, registros, faltas, inicioISO, saldo) => {
    // 33 absences become 2023-04-01 to 2023-04-28 plus 2023-05-01 to 2023-05-05, all in the first
    // accrual year. The rows with [] give Number([]), which is 0, so the list is empty and counts
    // as no absences.
    const datas = Array.from(
      { length: Number(faltas) },
      (_, i) => `2023-0${4 + Math.floor(i / 28)}-${String((i % 28) + 1).padStart(2, '0')}`,
    )
    expect(periodoAquisitivoComSaldo(ADMISSAO, registros, HOJE, datas)).toMatchObject({ periodo: { inicioISO }, saldo })
  })
})

test.each([
  ['2026-12-23', '2026-12-25'],
  ['2026-12-22', null],
  ['2026-07-03', '2026-07-05'],
  ['2026-07-02', null],
])('começar em %s é barrado por %s', (inicio, dia) => expect(diaProtegidoPeloArt134(inicio)?.dia ?? null).toBe(dia))

test('do feriado que a empresa digitou diz-se que é o do município', () =>
  expect(diaProtegidoPeloArt134('2027-03-15', { feriadosExtras: ['2027-03-17'] })?.motivo).toBe(
    '17/03/2027 é feriado (feriado do município)',
  ))

test('o começo sugerido dá tempo ao aviso e passa pela lei', () => {
  // Thirty days after 3 June is Friday 3 July. That day and the Saturday are too close to Sunday
  // the 5th, which cannot be a start itself, so Monday the 6th is the first to serve.
  const inicio = inicioSugeridoDasFerias('2026-06-03')
  expect(inicio).toBe('2026-07-06')
  expect(diaProtegidoPeloArt134(inicio)).toBeNull()
})

test('os feriados da cidade em que a pessoa trabalha também adiam o começo', () => {
  const postos = [
    { id: 'rio', uf: 'RJ', municipio: 'Rio de Janeiro' },
    { id: 'bh', uf: 'MG', municipio: 'Belo Horizonte' },
  ] as Posto[]
  const feriadosDe = (postoId: string) =>
    feriadosDeQuemSai(
      postos,
      null,
      '2026-12-18',
    )({ id: 'ana' }, [{ id: 'l', funcionarioId: 'ana', postoId, status: 'Ativo' } as Lotacao])
  const [rio, bh] = [feriadosDe('rio'), feriadosDe('bh')]
  expect(diaProtegidoPeloArt134('2027-01-18', bh)).toBeNull()
  expect(diaProtegidoPeloArt134('2027-01-18', rio)?.dia).toBe('2027-01-20')
  // The search starts at Sunday 17 January. Belo Horizonte accepts Monday the 18th; in Rio the
  // holiday on the 20th bars the 18th and the 19th and cannot be a start itself, so the 21st comes
  // out. With both calendars, the stricter one decides.
  expect([[bh], [rio], [bh, rio]].map(deTodos => inicioSugeridoDasFerias('2026-12-18', deTodos))).toEqual([
    '2027-01-18',
    '2027-01-21',
    '2027-01-21',
  ])
  expect(prazoLegalDePagamentoDasFerias('2027-01-22', rio)).toBe('2027-01-19')
})

const aquisitivo = periodoAquisitivoComSaldo(ADMISSAO, [], HOJE)!
const conferir = (
  pedido: object,
  registrosDaPessoa: Parameters<typeof conferenciaDasFerias>[0]['registrosDaPessoa'] = [],
  doPeriodo = aquisitivo,
  afastada: Parameters<typeof conferenciaDasFerias>[0]['afastada'] = [],
) =>
  conferenciaDasFerias({
    ficha: { admissao: ADMISSAO },
    pedido: { inicio: '2025-07-07', dias: 30, abono: 0, adiantar13: false, ...pedido },
    aquisitivo: doPeriodo,
    registrosDaPessoa,
    hoje: HOJE,
    afastada,
  })

// Of the 30 days, 16 leave 14 for a later part and pass, while 28 leave 2, too few for one. A
// third of 30 is 10, so 11 sold days are refused even though 19 + 11 fits the balance.
test.each([
  ['30 dias corridos', {}, null],
  ['20 e 10 vendidos', { dias: 20, abono: 10 }, null],
  ['em duas partes', { dias: 16 }, null],
  ['vender mais de um terço', { dias: 19, abono: 11 }, 'até um terço'],
  ['mais dias que o saldo', { dias: 31 }, 'saldo'],
  ['uma parte de quatro dias', { dias: 4 }, 'pelo menos 5'],
  ['deixar dois dias para trás', { dias: 28 }, 'Sobrariam 2 dias'],
  ['começar na sexta', { inicio: '2025-07-04' }, 'art. 134'],
])('lançar %s', (_, pedido, erro) => {
  const { erros } = conferir(pedido)
  if (erro) expect(erros[0]).toContain(erro)
  else expect(erros).toEqual([])
})

test.each([
  ['vender de novo', [feitas(14, { diasAbono: 10 })], { dias: 5, abono: 1 }, 'porque 10 já foram vendidos'],
  ['deixar dias para depois da terceira parte', [feitas(14), feitas(5)], { dias: 5 }, 'a terceira parte'],
])('com parte das férias já lançada, não se pode %s', (_, registros, pedido, erro) => {
  // Ties the records to the first year. The first row then leaves 6 days with 10 already sold; the
  // second leaves 11, and taking 5 would strand 6 after the third part.
  const doPeriodo = registros.map(registro => ({ ...registro, aquisitivoDe: ADMISSAO }))
  const { erros } = conferir(pedido, [], periodoAquisitivoComSaldo(ADMISSAO, doPeriodo, HOJE)!)
  expect(erros).toEqual([expect.stringContaining(erro)])
})

test('de férias que começam na segunda, paga-se até a sexta em que o banco ainda abre', () =>
  expect(conferir({ inicio: '2025-07-07' }).pagarAteISO).toBe('2025-07-04'))

test('não se descansa duas vezes nos mesmos dias', () =>
  expect(conferir({}, [feitas(10, { inicio: '2025-07-30' })]).erros[0]).toContain('Já há férias'))

test.each([
  [
    'dentro da licença',
    '2025-07-07',
    '2025-12-07',
    'afastada de 01/07/2025 a 07/12/2025: marque as férias para depois.',
  ],
  ['sem dia de voltar', '2025-07-07', null, 'A pessoa está afastada desde 01/07/2025: marque as férias para depois.'],
  ['que acabariam dentro dela', '2025-06-09', null, 'afastada desde 01/07/2025'],
  ['que já iam a meio quando ela veio', '2025-05-05', null, null],
  ['para depois da volta', '2025-12-08', '2025-12-07', null],
])('férias %s', (_, inicio, fim, erro) => {
  // A start before today gets a leave from 20 May, which came after the vacation had begun; the
  // other rows get one from 1 July.
  const { erros } = conferir({ inicio }, [], aquisitivo, [{ inicio: inicio < HOJE ? '2025-05-20' : '2025-07-01', fim }])
  expect(erros).toEqual(erro ? [expect.stringContaining(erro)] : [])
})

test('a liberação do art. 134 fica no registro com o dia protegido; um motivo curto não libera', () => {
  const liberacaoArt134 = { motivo: 'pedido da pessoa', porUid: 'u1', em: '2025-06-01T12:00:00Z' }
  const pedido = { inicio: '2025-07-04', dias: 30, abono: 0, adiantar13: false, liberacaoArt134 }
  const funcionario = { id: 'f1', nome: 'Ana' }
  expect(montarFerias({ funcionario, pedido, aquisitivo, conferencia: conferir(pedido) })).toMatchObject({
    fim: '2025-08-02',
    liberacaoArt134: { diaProtegido: '2025-07-06', motivo: 'pedido da pessoa' },
  })
  // Ten characters as typed but nine once trimmed, one short of the minimum.
  const curta = { ...pedido, liberacaoArt134: { ...liberacaoArt134, motivo: 'porque si ' } }
  expect(conferir(curta).erros).toHaveLength(1)
})

// Thirty days is the border: from 1 June to 1 July there are exactly 30, still in time, and to 30
// June there are 29, already late.
test.each([
  ['2026-07-01', undefined, 'a-comunicar'],
  ['2026-06-30', undefined, 'atrasado'],
  ['2026-07-31', '2026-07-01', 'comunicado'],
  ['2026-07-30', '2026-07-01', 'comunicado-em-cima'],
])('aviso das férias de %s com ciência em %s', (inicio, comunicadoEm, situacao) =>
  expect(prazoDoAvisoDeFerias({ inicio, comunicadoEm, hoje: '2026-06-01' })?.situacao).toBe(situacao),
)
