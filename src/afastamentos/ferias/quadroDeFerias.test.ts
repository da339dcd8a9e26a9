/*
 * Checks in which lists of the vacation board a person appears, the reasons given when the file
 * says "Férias" without a period, and the batch plan. Everything is measured from 01/06/2026, and
 * most board cases sit right at the edge of a window.
 */
import { expect, test } from 'vitest'
import type { Funcionario } from '@/cadastro/tipos'
import { datasDoPeriodo } from '@/escalas/jornada/ausenciasPorDia'
import type { Ferias } from '../tipos'
import { planoDeFeriasEmLote } from './planoDeFeriasEmLote'
import { quadroDeFerias } from './quadroDeFerias'

const hoje = '2026-06-01'
const ana = { id: 'ana', nome: 'Ana', admissao: '2026-01-05', vinculo: 'CLT - Prazo Indeterminado' } as Funcionario
/**
 * Without an end date the vacation lasts a single day; the start date doubles as the id.
 */
const ferias = (inicio: string, fim = inicio, status = 'Programada') =>
  ({ id: inicio, funcionarioId: 'ana', inicio, fim, status }) as Ferias
const quadro = (ficha: object, registros: Ferias[]) =>
  quadroDeFerias({ hoje, registros, fichas: [{ ...ana, ...ficha }] })

// Each row names the only lists that may be filled. Sixty days from 01/06/2026 is 31/07/2026,
// still inside the window, and 01/08 is outside. Admission on 31/08/2024 puts the limit on
// 30/08/2026, exactly 90 days away; one day later makes it 91.
test.each<[string, object, Ferias[], string[]]>([
  ['só hoje', { status: 'Férias' }, [ferias(hoje)], ['deFeriasHoje']],
  ['em 60 dias', {}, [ferias('2026-07-31')], ['programadas']],
  ['em 61 dias', {}, [ferias('2026-08-01')], []],
  ['canceladas', { status: 'Férias' }, [ferias(hoje, hoje, 'Cancelada')], ['semPeriodo']],
  ['de quem já saiu', { desligamentoEm: '2026-05-31' }, [ferias(hoje)], []],
  ['de freelancer', { vinculo: 'Freelancer' }, [ferias(hoje)], []],
  ['com o limite a 90 dias', { admissao: '2024-08-31' }, [], ['concessivo']],
  ['com o limite a 91 dias', { admissao: '2024-09-01' }, [], []],
])('férias %s', (_, ficha, registros, listas) =>
  expect(Object.entries(quadro(ficha, registros)).flatMap(([lista, itens]) => (itens.length ? lista : []))).toEqual(
    listas,
  ),
)

test.each([
  [[ferias('2026-05-02', '2026-05-31')], 'terminou em 31/05/2026'],
  [[ferias('2026-05-02', '2026-05-31'), ferias('2026-09-01')], 'só começa em 01/09/2026'],
  [[], 'não há nenhum período lançado'],
])('a ficha diz "Férias" sem período (%#)', (registros, porque) =>
  expect(quadro({ status: 'Férias' }, registros).semPeriodo[0]?.porque).toContain(porque),
)

test('o lote planeja 30 pessoas, cada uma com o seu saldo, e deixa fora quem tem erro', () => {
  const pessoa = { ficha: { ...ana, admissao: '2025-01-05' }, registros: [], datasDeFalta: [] }
  // In order: six absences, which cut the 30 days to 24; no admission date; a vacation on 20/07,
  // inside the 30 days that would start on 06/07; and 32 people with nothing special. The 35 are
  // cut to 30.
  const pessoas = [
    { ...pessoa, datasDeFalta: datasDoPeriodo('2025-03-01', '2025-03-06') },
    { ...pessoa, ficha: { ...ana, admissao: undefined } },
    { ...pessoa, registros: [ferias('2026-07-20')] },
    ...Array(32).fill(pessoa),
  ]
  const plano = planoDeFeriasEmLote({ pessoas, inicio: '2026-07-06', hoje })
  expect(plano).toHaveLength(30)
  expect(plano.slice(0, 4).map(({ pedido, podeLancar }) => podeLancar && pedido.dias)).toEqual([24, false, false, 30])
})
