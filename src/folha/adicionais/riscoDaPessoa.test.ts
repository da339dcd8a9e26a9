/*
 * Runs the whole monthly calculation over a small in-memory store to check which post's hazard pay
 * follows someone who stopped working there. A row gives a leave period and a list of assignments;
 * acervoCom turns them into collections, contextoDoAcervo reads them, and calcularMesDeUmaVez
 * returns the October and November amounts to compare. The last test uses the same store for the
 * FGTS and the 13th salary.
 */
import { expect, test } from 'vitest'
import { decimoDoAcervo } from '@/afastamentos/decimo/decimoDoAcervo'
import { fonteDaBase } from '@/data/base/fonte'
import type { PeriodoZerado } from '@/escalas/tipos'
import { calcularMesDeUmaVez } from '../calculo/calcularMes'
import { contextoDoAcervo } from '../calculo/contextoDoAcervo'

const dela = { funcionarioId: 'ana' }
/**
 * Starts the day after the absence in acervoCom ends. With no fim the leave stays open, which is
 * why November pays nothing in the rows that use it.
 */
const NA_LICENCA: PeriodoZerado = { id: 'z', motivo: 'inss-doenca', inicio: '2026-10-10' }
const ATE_9_DE_NOVEMBRO = { ...NA_LICENCA, fim: '2026-11-09' }
/**
 * The same period, but cancelled: the October salary comes out whole, while hazard pay still
 * covers the nine October days of the sick note.
 */
const SEM_INSS = { ...NA_LICENCA, canceladoEm: '2026-10-11T12:00:00Z' }
const PARTO = { ...ATE_9_DE_NOVEMBRO, motivo: 'maternidade' } as const
const ACIDENTE = { ...NA_LICENCA, motivo: 'inss-acidente' } as const

/**
 * Null in ate leaves the assignment active. Noon UTC keeps criadoEm on the same calendar day in
 * Brazilian time zones, and mais is spread last so that it can override the other fields.
 */
const lotacao = (postoId: string, desde: string, ate: string | null, periodo: PeriodoZerado, mais: object = {}) => ({
  ...dela,
  postoId,
  criadoEm: new Date(`${desde}T12:00:00Z`),
  status: ate ? 'Inativo' : 'Ativo',
  ...(ate && { alteracaoDaEscala: { encerradaEm: ate } }),
  escalaZerada: [periodo],
  ...mais,
})
/** Adoeceu em 25 de setembro, no banco. */
const saiuDoBanco = (periodo: PeriodoZerado) => lotacao('banco', '2025-03-01', '2026-09-28', periodo)
/**
 * For a single assignment that changed post: postoId holds the current one, and banco is recorded
 * as its earlier value up to this date.
 */
const naReserva = (desde: string) => ({ anteriores: [{ campo: 'postoId', ate: desde, valor: 'banco' }] })

/** R$ 2.000,00; só o banco tem periculosidade. */
function acervoCom(periodo: PeriodoZerado, escalas: object[]) {
  // Fifteen days, six in September and nine in October. Those nine give 9/30 of 2,000.00 = 600.00
  // in salary and 9/30 of 600.00 = 180.00 in hazard pay.
  const ausencia = { ...dela, data: '2026-09-25', dataFim: '2026-10-09' }
  const motivo = periodo.motivo === 'inss-acidente' ? 'acidente-trabalho' : 'atestado'
  const ana = { id: 'ana', nome: 'Ana', empresaId: 'e1', admissao: '2024-03-04', vinculo: 'CLT - Prazo Indeterminado' }
  // The maternity row has no sick days before the leave, so its ocorrencias are empty. An open
  // period gets a far-off fimBusca in place of the missing end.
  const colecoes: Record<string, object[]> = {
    escalas,
    empresas: [{ id: 'e1', nome: 'Guarda' }],
    funcionarios: [{ ...ana, salarioCentavos: 2000_00 }],
    postos: ['banco', 'sede'].map(id => ({ id, nome: id })),
    postos_risco: [{ id: 'banco', adicionalPericulosidade: true }],
    escalas_zeradas: [{ ...dela, ...periodo, fimBusca: periodo.fim ?? '9999-12-31' }],
    ocorrencias: periodo.motivo === 'maternidade' ? [] : [{ ...ausencia, status: 'Atestado' }],
    ocorrencias_detalhe: [{ ...ausencia, motivo }],
  }
  // Rows without an id get their index; an id in the data wins because it is spread later. A
  // collection not listed above reads as empty.
  return <T>(colecao: string) => (colecoes[colecao] ?? []).map((dados, i) => ({ id: `${i}`, ...dados }) as T)
}

// The expected pairs are October, then November, in centavos. Leaving banco months before falling
// ill, or working at sede in between, drops its hazard pay. Back at work on 10 November, 21/30 of
// 2,000.00 gives 1,400.00. Maternity leave carries the full 600.00 in October and 9/30 of it,
// 180.00, up to 9 November.
test.each<[string, PeriodoZerado, object[], [salario: number, periculosidade: number][]]>([
  [
    'doente',
    NA_LICENCA,
    [saiuDoBanco(NA_LICENCA)],
    [
      [600_00, 180_00],
      [0, 0],
    ],
  ],
  [
    'doente, que já tinha estado noutro',
    NA_LICENCA,
    [lotacao('sede', '2024-03-04', '2025-03-01', NA_LICENCA), saiuDoBanco(NA_LICENCA)],
    [
      [600_00, 180_00],
      [0, 0],
    ],
  ],
  [
    'doente, para a reserva técnica',
    NA_LICENCA,
    [lotacao('', '2024-03-04', null, NA_LICENCA, naReserva('2026-09-27'))],
    [
      [600_00, 180_00],
      [0, 0],
    ],
  ],
  [
    'com saúde, e adoeceu meses depois',
    NA_LICENCA,
    [lotacao('', '2024-03-04', null, NA_LICENCA, naReserva('2026-05-31'))],
    [
      [600_00, 0],
      [0, 0],
    ],
  ],
  [
    'com saúde, para outro em que depois adoeceu',
    NA_LICENCA,
    [lotacao('sede', '2024-03-04', null, NA_LICENCA, naReserva('2026-09-20'))],
    [
      [600_00, 0],
      [0, 0],
    ],
  ],
  [
    'com saúde, para outro de que se tirou já doente',
    NA_LICENCA,
    [lotacao('banco', '2025-03-01', '2026-09-21', NA_LICENCA), lotacao('sede', '2026-09-21', '2026-09-28', NA_LICENCA)],
    [
      [600_00, 0],
      [0, 0],
    ],
  ],
  [
    'doente por quinze dias, e voltou a outro',
    SEM_INSS,
    [saiuDoBanco(SEM_INSS), lotacao('sede', '2026-10-10', null, SEM_INSS)],
    [
      [2000_00, 180_00],
      [2000_00, 0],
    ],
  ],
  [
    'doente, e voltou a outro posto',
    ATE_9_DE_NOVEMBRO,
    [saiuDoBanco(ATE_9_DE_NOVEMBRO), lotacao('sede', '2026-11-10', null, ATE_9_DE_NOVEMBRO)],
    [
      [600_00, 180_00],
      [1400_00, 0],
    ],
  ],
  [
    'doente, o que só se digitou quando já tinha voltado a outro posto',
    ATE_9_DE_NOVEMBRO,
    [
      { ...saiuDoBanco(ATE_9_DE_NOVEMBRO), escalaZerada: undefined },
      lotacao('sede', '2026-11-10', null, ATE_9_DE_NOVEMBRO),
    ],
    [
      [600_00, 180_00],
      [1400_00, 0],
    ],
  ],
  [
    'para ter um filho, e voltou a outro posto',
    PARTO,
    [saiuDoBanco(PARTO), lotacao('sede', '2026-11-10', null, PARTO)],
    [
      [2000_00, 600_00],
      [2000_00, 180_00],
    ],
  ],
])('outubro e novembro de quem se tirou do posto %s', (_, periodo, escalas, esperado) => {
  const meses = ['2026-10', '2026-11'].map(competencia => {
    // The reference day falls after both months, so neither is calculated while still running.
    const pedido = { competencia, empresaId: 'e1', hoje: '2026-12-10' }
    const [ana] = calcularMesDeUmaVez(contextoDoAcervo(acervoCom(periodo, escalas), pedido)).pessoas
    return [ana?.r.salarioBase, ana?.r.periculosidade]
  })
  expect(meses).toEqual(esperado)
})

test('o FGTS e o 13º de quem se tirou do posto depois de um acidente contam a periculosidade', () => {
  const acervo = acervoCom(ACIDENTE, [saiuDoBanco(ACIDENTE)])
  const pedido = { competencia: '2026-11', empresaId: 'e1', hoje: '2026-12-10' }
  // 8% of 2,000.00 plus 600.00 is 208.00, although the leave covers all of November.
  expect(calcularMesDeUmaVez(contextoDoAcervo(acervo, pedido)).pessoas[0]?.r.fgts).toBe(208_00)
  expect(decimoDoAcervo(acervo as never, 2026, '2026-12-10', fonteDaBase())[0]?.entrada.remuneracaoCentavos).toBe(
    2600_00,
  )
})
