/*
 * Runs the month's calculation and checkup on one invented employee, and pins which shift warnings
 * come out and how they are worded. Each test gives conferir a schedule, clock punches or extra
 * collections; it builds the context, calculates the month, runs the checkup and hands back a
 * lookup of cases by key. A key that raised no warning reads as undefined, which is how the tests
 * say that nothing should appear.
 */
import { expect, test } from 'vitest'
import type { Lotacao } from '@/escalas/tipos'
import { batidasDoTexto } from '@/ponto/frequencia/paraTestes'
import { calcularMesDeUmaVez } from '../../calculo/calcularMes'
import { contextoDoAcervo } from '../../calculo/contextoDoAcervo'
import { checkupDoMes } from '../checkupDoMes'
import { pontosAConferir } from '../lista/linhasDaPrevia'

const DE_DIA: Partial<Lotacao> = { tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '17:00', intervaloMin: 60 }
/**
 * diaBase is the holiday of 21 April, so the 12x36 rota has a shift on that very day. Twelve hours
 * less the 60-minute break leave 11h00.
 */
const DOZE_POR_36 = {
  ...{ tipoJornada: '12x36', horaEntrada: '07:00', horaSaida: '19:00', intervaloMin: 60 },
  diaBase: '2026-04-21',
}

interface Mes {
  escala?: Partial<Lotacao>
  /** De cada dia. */
  batidas?: Record<string, string>
  colecoes?: Record<string, object[]>
}

async function conferir({ escala = DE_DIA, batidas = {}, colecoes }: Mes, competencia = '2026-03') {
  const dela = { id: 'ana', funcionarioId: 'ana' }
  // colecoes is spread last, so a collection given by a test replaces the default one whole,
  // without merging records.
  const todas: Record<string, object[]> = {
    empresas: [{ id: 'e1', nome: 'Guarda' }],
    funcionarios: [{ id: 'ana', nome: 'Ana', empresaId: 'e1', admissao: '2024-03-04', salarioCentavos: 1412_00 }],
    escalas: [{ ...dela, postoId: 'p', status: 'Ativo', ...escala }],
    pontos: Object.entries(batidas).flatMap(([dia, texto]) =>
      batidasDoTexto(texto, dia).map(batida => ({ ...batida, id: dia + batida.id })),
    ),
    ...colecoes,
  }
  const acervo = <T>(colecao: string) => (todas[colecao] ?? []) as T[]
  const contexto = contextoDoAcervo(acervo, { competencia, empresaId: 'e1', hoje: '2026-05-10' })
  const mes = calcularMesDeUmaVez(contexto)
  const { achados } = await checkupDoMes(contexto, mes)
  const casos = (chave: string) => achados.find(um => um.chave === chave)?.casos
  return { casos, pessoa: mes.pessoas[0]! }
}

const ATE_AS_23 = 'E14:00 A18:00 R19:00 S23:00'
/**
 * After a day that ends at 23:00, starting at 07:00 leaves 8 hours of rest: 3 short of the 11.
 */
const DAS_7 = 'E07:00 A12:00 R13:00 S16:00'
const lancadas = (quantidadeMinutos: number) => ({
  lancamentos_previa: [
    {
      ...{ id: 'l', funcionarioId: 'ana', competencia: '2026-03', situacao: 'ativo', valorCentavos: 0 },
      ...{ natureza: 'horaExtraMes', quantidadeMinutos },
    },
  ],
})

test('o descanso que faltou entre dois dias diz-se, lança-se à mão, e ninguém pede que se cancele', async () => {
  const batidas = { '2026-03-10': ATE_AS_23, '2026-03-11': DAS_7 }
  const antes = await conferir({ batidas })
  expect(antes.casos('descanso-em-falta')).toEqual(['Ana: 3h00 em 11/03'])
  expect(pontosAConferir(antes.pessoa)).toContainEqual(expect.stringContaining('(3h00 em 11/03)'))

  const lancado = await conferir({ batidas, colecoes: lancadas(180) })
  // 1412,00 / 220 × 1,5 × 3 hours = 28,88: the entry carries only minutes, and its value comes
  // from the calculation.
  expect(lancado.pessoa.r.horaExtra).toBe(28_88)
  expect(lancado.casos('descanso-em-falta')).toEqual(['Ana: 3h00 em 11/03; já se lançaram 3h00 de hora extra'])

  // Com duas horas extras noutro dia, as três poderiam ser essas.
  const comExtra = { ...batidas, '2026-03-17': 'E08:00 A12:00 R13:00 S19:00' }
  // The 3h00 entered by hand may be the missing rest, so the 2h00 of overtime punched on the 17th
  // does not make them a double payment.
  expect((await conferir({ batidas: comExtra, colecoes: lancadas(180) })).casos('horas-em-dobro')).toBeUndefined()
  // Without the short rest, the same 3h00 stand beside the 2h00 of the 17th and nothing else
  // explains them.
  const semDescanso = { '2026-03-17': comExtra['2026-03-17'] }
  expect((await conferir({ batidas: semDescanso, colecoes: lancadas(180) })).casos('horas-em-dobro')).toHaveLength(1)
})

// From 20:10 to 07:00 there are 10h50 of rest, and those ten missing minutes raise nothing. A
// return on the same day is not a new shift: the 12:00 to 19:00 gap is ignored, and 22:00 to 08:00
// gives 10h, so 1h00 is missing. Working on from a night shift five minutes after it ends counts
// as one long stretch, whichever of the two was the scheduled shift.
test.each<[string, Mes, string[] | undefined]>([
  [
    'quem saiu dez minutos mais tarde',
    { batidas: { '2026-03-10': 'E11:00 A15:00 R16:00 S20:10', '2026-03-11': DAS_7 } },
    undefined,
  ],
  [
    'quem voltou no mesmo dia, e só no seguinte descansou pouco',
    { batidas: { '2026-03-10': 'E08:00 S12:00 E19:00 S22:00', '2026-03-11': 'E08:00 A12:00 R13:00 S17:00' } },
    ['Ana: 1h00 em 11/03'],
  ],
  [
    'quem emendou a folga ao plantão: a dobra é toda hora extra',
    {
      escala: { ...DOZE_POR_36, diaBase: '2026-03-10' },
      batidas: { '2026-03-09': 'E19:00 +S07:00', '2026-03-10': 'E07:05 S19:00' },
    },
    undefined,
  ],
  [
    'quem, depois do plantão, ficou na folga',
    {
      escala: { ...DOZE_POR_36, horaEntrada: '19:00', horaSaida: '07:00', diaBase: '2026-03-10' },
      batidas: { '2026-03-10': 'E19:00 +S07:00', '2026-03-11': 'E07:05 S19:00' },
    },
    undefined,
  ],
])('o descanso em falta de %s', async (_, mes, casos) =>
  expect((await conferir(mes)).casos('descanso-em-falta')).toEqual(casos),
)

/**
 * With this rule off, the holiday worked on the 12x36 rota is reported; without this config the
 * same punches raise nothing.
 */
const QUE_O_PAGA = { config: [{ id: 'dp', horaExtra: { regra12x36: false } }] }
const NO_FERIADO = { '2026-04-21': 'E07:00 A12:00 R13:00 S19:00' }
// A day marked present without punches has no minutes to show, so only the date is printed. With
// neither punches nor a mark, the day was not worked and there is no case.
test.each<[string, Mes, string[] | undefined]>([
  ['se paga', { batidas: NO_FERIADO, colecoes: QUE_O_PAGA }, ['Ana: 11h00 em 21/04']],
  [
    'se paga, e de que ninguém disse as horas',
    {
      colecoes: {
        ...QUE_O_PAGA,
        frequencia_ajustes: [{ id: 'f', funcionarioId: 'ana', data: '2026-04-21', status: 'presente' }],
      },
    },
    ['Ana: 21/04'],
  ],
  ['se paga, e em que se faltou', { colecoes: QUE_O_PAGA }, undefined],
  ['já vem compensado', { batidas: NO_FERIADO }, undefined],
])('o feriado trabalhado no 12x36, onde %s', async (_, mes, casos) =>
  expect((await conferir({ escala: DOZE_POR_36, ...mes }, '2026-04')).casos('folga-trabalhada')).toEqual(casos),
)
