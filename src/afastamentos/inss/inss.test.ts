/*
 * Checks the rules of the INSS follow-up at their boundaries: validation messages, the pending
 * items on a given day, the leave that counts for the accident guarantee, and starts chained
 * across periods. The current day is passed as an argument, so no clock has to be faked. Most
 * cases sit on the last day before a rule applies or the first day after.
 */
import { expect, test } from 'vitest'
import { datasDoPeriodo } from '@/escalas/jornada/ausenciasPorDia'
import { periodoDaGarantiaAcidentaria } from './acidente'
import {
  type AcompanhamentoInss,
  inicioDoPeriodo,
  type PeriodoDoInss,
  validarAcompanhamentoInss,
} from './acompanhamento'
import { pendenciasDoInss } from './pendenciasDoInss'

/**
 * inicioEfetivo is earlier than inicio on purpose: deadlines must count from 2025-03-01, which
 * makes 2025-03-30 the 30th day.
 */
const PERIODO: PeriodoDoInss = { id: 'p', inicio: '2025-03-16', inicioEfetivo: '2025-03-01', motivo: 'inss-doenca' }

// An undefined message means the input is accepted; otherwise the error must contain the given
// fragment. The second row puts both date pairs on equal days, the limit that still passes.
test.each<[unknown, string | undefined]>([
  ['lixo', undefined],
  [{ dib: '2025-03-16', dcb: '2025-03-16', altaEm: '2025-04-01', asoEm: '2025-04-01', especie: 'B31' }, undefined],
  [{ dcb: '2025-02-30' }, 'A DCB não é uma data válida.'],
  [{ periciaEm: '2025-03-20T' }, 'hora da perícia'],
  [{ pedidoPor: 'constructor' }, 'quem fez o pedido'],
  [{ especie: 'B32' }, 'Uma das escolhas'],
  [{ numeroBeneficio: '123456789' }, '10 dígitos'],
  [{ dib: '2025-03-16', dcb: '2025-03-15' }, 'antes da DIB'],
  [{ altaEm: '2025-04-01', asoEm: '2025-03-31' }, 'depois da alta'],
  [{ situacao: 'cessado' }, 'data da alta'],
  [{ situacao: 'concedido' }, 'diga a espécie'],
  [{ asoResultado: 'apto' }, 'data do exame'],
])('o acompanhamento %j', (dados, erro) =>
  expect(validarAcompanhamentoInss(dados).erro).toEqual(erro && expect.stringContaining(erro)),
)

// cid is not a follow-up field and must vanish, while the fields not given still appear as null,
// which brings the count to 18.
test('guarda os 18 campos, e só eles', () => {
  const { inss } = validarAcompanhamentoInss({
    numeroBeneficio: '123.456.789-0',
    protocolo: ` ${'9'.repeat(50)}`,
    dib: '',
    cid: 'F32',
  })
  // The leading space is trimmed before the cut, so 40 nines remain rather than 39.
  expect(inss).toMatchObject({ numeroBeneficio: '1234567890', protocolo: '9'.repeat(40), dib: null })
  expect(Object.keys(inss!)).toHaveLength(18)
})

const CONCEDIDO = { situacao: 'concedido', especie: 'B31', dcb: '2025-05-30' } as const
const ALTA = { situacao: 'cessado', altaEm: '2025-05-30' } as const

// An exclamation mark after the key means grave. The examination on 2025-04-10 appears from
// 2025-04-03, seven days ahead. A request of 2025-03-20 is overdue on 2025-04-20, one day after
// its 30 days. The DCB of 2025-05-30 opens the extension window on 2025-05-15, and an extension
// asked on 2025-04-10 does not close it. After the alta of 2025-05-30, abandonment starts on
// 2025-06-30, when more than 30 days have passed.
test.each<[string, Partial<AcompanhamentoInss>, string[]]>([
  ['2025-03-30', {}, ['pedido']],
  ['2025-03-31', {}, ['pedido!']],
  ['2025-04-02', { pedidoEm: '2025-03-20', periciaEm: '2025-04-10T09:00' }, []],
  ['2025-04-03', { pedidoEm: '2025-03-20', periciaEm: '2025-04-10T09:00' }, ['pericia']],
  ['2025-04-20', { pedidoEm: '2025-03-20' }, ['sem-resposta']],
  ['2025-05-14', CONCEDIDO, []],
  ['2025-05-15', { ...CONCEDIDO, prorrogacaoPedidaEm: '2025-04-10' }, ['prorrogacao']],
  ['2025-05-31', { ...CONCEDIDO, especie: 'B91' }, ['alta!', 'especie!']],
  ['2025-05-31', ALTA, ['exame!', 'convocar']],
  ['2025-06-03', { ...ALTA, asoEm: '2025-06-02', asoResultado: 'inapto' }, ['inapto!']],
  ['2025-06-30', { ...ALTA, convocadaEm: '2025-06-05' }, ['exame!', 'abandono!']],
])('pendências em %s com %j', (hoje, inss, chaves) =>
  expect(pendenciasDoInss({ ...PERIODO, inss }, hoje).map(({ chave, grave }) => chave + (grave ? '!' : ''))).toEqual(
    chaves,
  ),
)

// The alta of 2025-06-01 wins over the period's end, but one of 2025-02-01 is before the start and
// gives way to that end. Common illness, no end at all, or a cancelled period gives no guarantee.
test.each<[Partial<PeriodoDoInss>, string | undefined]>([
  [{ fim: '2025-06-10' }, undefined],
  [{ motivo: 'inss-acidente' }, undefined],
  [{ fim: '2025-06-10', inss: { especie: 'B91', altaEm: '2025-06-01' } }, '2025-06-01'],
  [{ fim: '2025-06-10', especieInss: 'B91', altaInss: '2025-02-01' }, '2025-06-10'],
  [{ fim: '2025-06-10', motivo: 'inss-acidente', canceladoEm: '2025-04-01T12:00:00Z' }, undefined],
])('a garantia do acidente com %j', (resto, fim) =>
  expect(periodoDaGarantiaAcidentaria({ ...PERIODO, ...resto })).toEqual(
    fim ? { inicio: '2025-03-01', fim, tipo: 'acidente' } : null,
  ),
)

test('a prorrogação lançada à parte: o pedido conta-se do dia dela, e o exame de retorno, de quando a pessoa parou', () => {
  // One certificate per day from 2025-03-01 to 2025-04-20, covering both periods without a gap.
  const atestado = datasDoPeriodo('2025-03-01', '2025-04-20').map(data => ({
    id: data,
    funcionarioId: 'ana',
    data,
    status: 'Atestado',
    motivo: 'atestado',
  }))
  const primeiro = { ...PERIODO, fim: '2025-03-31' }
  const segundo: PeriodoDoInss = { id: 'q', inicio: '2025-04-01', fim: '2025-04-20', motivo: 'inss-doenca' }
  const pendencias = (periodo: PeriodoDoInss, inss: Partial<AcompanhamentoInss>, hoje: string) =>
    pendenciasDoInss({ ...periodo, ...inicioDoPeriodo(periodo, atestado, [primeiro, segundo]), inss }, hoje).map(
      ({ chave, venceEm }) => `${chave} ${venceEm}`,
    )
  expect(pendencias(primeiro, {}, '2025-04-02')).toEqual(['pedido 2025-03-30'])
  expect(pendencias({ ...segundo, mesmaDoenca: true }, {}, '2025-04-02')).toEqual(['pedido 2025-04-30'])
  // Counted from 2025-04-01, the 30th day would be 2025-04-30 and no exam would be due; the exam
  // appears because the time away goes back through the first leave.
  expect(pendencias(segundo, { altaEm: '2025-04-20' }, '2025-04-20')).toEqual(['exame 2025-04-20'])
})

// The leave and the certificates just before it add up to 8 days, from 2025-04-01 to 2025-04-08.
// If they continue the March illness, the 15 days already spent then count too and the request is
// due by 2025-04-30; as a new illness, the 8 days stay with the company.
test('poucos dias que continuam uma doença já paga pela empresa pedem-se ao INSS', () => {
  // Each call forms one group of certificates, identified by its first day.
  const atestado = (de: string, ate: string, mesmaDoenca?: boolean) =>
    datasDoPeriodo(de, ate).map(data => ({
      ...{ id: data, funcionarioId: 'ana', data, status: 'Atestado', motivo: 'atestado' },
      ...{ grupoId: de, mesmaDoenca },
    }))
  const periodo: PeriodoDoInss = { id: 'q', inicio: '2025-04-04', fim: '2025-04-08', motivo: 'inss-doenca' }
  const pendencias = (mesmaDoenca: boolean) => {
    const ausencias = [...atestado('2025-03-01', '2025-03-15'), ...atestado('2025-04-01', '2025-04-03', mesmaDoenca)]
    return pendenciasDoInss({ ...periodo, ...inicioDoPeriodo(periodo, ausencias, [periodo]) }, '2025-04-09')
  }
  expect(pendencias(true)).toMatchObject([{ chave: 'pedido', venceEm: '2025-04-30' }])
  expect(pendencias(false)).toEqual([])
})
