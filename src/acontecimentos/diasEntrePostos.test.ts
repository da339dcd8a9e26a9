/*
 * Counts meal and transport vouchers for months in which Ana had no registered post for some days.
 * In-memory records stand in for the database, and `acervo` hands out each collection by name. The
 * November cases go through both the benefits account and the payroll preview, which must agree on
 * the days; the January cases use the preview alone. What changes between rows is the history of
 * her postings and the days she punched.
 */
import { expect, test } from 'vitest'
import { mesDaPessoa } from '@/beneficios/compraDeBeneficio'
import { frequenciaNaConta } from '@/beneficios/contaCorrente/mesNaConta'
import { baseDoAcervo } from '@/beneficios/pedidos/demonstracao/pedidosDoAcervo'
import { lugarNoMes } from '@/beneficios/pedidos/lugarNoMes'
import { type Dia, diaDaSemana, diasDoMes } from '@/data/calendario/dias'
import { instanteDoDia } from '@/data/calendario/fuso'
import { passadoHerdado } from '@/escalas/lotar/passadoHerdado'
import type { Lotacao } from '@/escalas/tipos'
import { contextoDoAcervo } from '@/folha/calculo/contextoDoAcervo'
import { calcularPessoaDaPrevia } from '@/folha/calculo/pessoaDaPrevia'
import { batidasDoTexto } from '@/ponto/frequencia/paraTestes'

/* Ana deixou a portaria depois do dia 4 de novembro, e só a 17 teve outro posto. Entre um e outro há oito dias de semana. */

const [SAIU, VOLTOU] = ['2026-11-05', '2026-11-17']
const ANA = {
  ...{ id: 'ana', nome: 'Ana', empresaId: 'e', admissao: '2026-01-01', salarioCentavos: 2000_00 },
  ...{ usaVT: true, usaVR: true, perfilBeneficioId: 'p', valeTransporte: { diasMesOverride: 20 } },
}
const DA_CASA = {
  config: [{ id: 'dp', perfis: [{ id: 'p', nome: 'P', vtValorDiaCentavos: 10_00, vrValorDiaCentavos: 30_00 }] }],
  empresas: [{ id: 'e', nome: 'Alfa' }],
}
/**
 * Builds a Date from a day; unlike the `em` that `abrirCasa` returns, it moves no clock.
 */
const em = (dia: Dia) => new Date(instanteDoDia(dia, 720))
const jornada = { funcionarioId: 'ana', tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '17:00' }
const desdeOutubro = { ...jornada, id: 'a', postoId: 'portaria', criadoEm: em('2026-10-01') }
/**
 * The change is dated the 5th, so the 4th is the last day in this post.
 */
const saiu = { ...desdeOutubro, status: 'Inativo', alteracaoDaEscala: { em: em(SAIU).toISOString() } }
const NOUTRA = [saiu, { ...jornada, id: 'b', postoId: 'doca', status: 'Ativo', criadoEm: em(VOLTOU) }]
/** Saiu em outubro, e em dezembro é que se registrou o outro: pode lá ter estado o mês todo. */
const SEM_RELOGIO = [
  { ...saiu, alteracaoDaEscala: { em: em('2026-10-20').toISOString() } },
  { ...NOUTRA[1], criadoEm: em('2026-12-03') },
]
/** O posto de que saiu era do contrato anterior: neste, o primeiro só se registrou a 17. */
const READMITIDA = [{ ...saiu, alteracaoDaEscala: { em: em('2025-10-20').toISOString() } }, NOUTRA[1]!]
const semJornada = { ate: '2026-11-16', tipoJornada: null }
/**
 * One active posting that carries its own gap: `encerradaEntre` closes it from 5 to 16 November,
 * and the earlier schedules have a null type for the same stretch.
 */
const REABERTA = [
  {
    ...desdeOutubro,
    status: 'Ativo',
    encerradaEntre: [{ de: SAIU, ate: semJornada.ate }],
    jornadasAnteriores: [{ ...jornada, ate: '2026-11-04' }, semJornada],
  },
]
const noPosto = (dia: Dia) => dia < SAIU || dia >= VOLTOU

// November has 21 weekdays, 19 without the holidays of the 2nd and the 20th; transport starts from
// the fixed 20 in `diasMesOverride`. Eight weekdays fall in the gap, so 19 and 20 become 11 and
// 12. Working from the 9th leaves only the 5th and 6th out: 17 and 18. The reopened posting
// already plans 11, but punches on all the days bring it back to 19.
test.each<[string, object[], (dia: Dia) => boolean, vrPrevisto: number, vr: number, vt: number]>([
  ['e não veio entre eles', NOUTRA, noPosto, 19, 11, 12],
  ['mas já lá trabalhava desde o dia 9', NOUTRA, dia => noPosto(dia) || dia >= '2026-11-09', 19, 17, 18],
  ['e não bate o ponto', SEM_RELOGIO, () => false, 19, 19, 20],
  ['é o primeiro posto desde que voltou à empresa', READMITIDA, dia => dia >= VOLTOU, 19, 19, 20],
  ['na mesma lotação, que se reabriu', REABERTA, noPosto, 11, 11, 12],
  ['na mesma, de que a tiraram por engano', REABERTA, () => true, 19, 19, 20],
])('quem ficou dias sem posto tem os vales dos que trabalhou: %s', (_, escalas, veio, vrPrevisto, vr, vt) => {
  const trabalhados = diasDoMes('2026-11').filter(dia => diaDaSemana(dia) % 6 && dia !== '2026-11-20' && veio(dia))
  const pontos = trabalhados.flatMap(dia => batidasDoTexto('E08:00 S17:00', dia))
  const registros: Record<string, object[]> = {
    ...DA_CASA,
    funcionarios: [ANA],
    escalas,
    pontos: pontos.map((batida, i) => ({ ...batida, id: `${i}`, funcionarioId: 'ana' })),
  }
  // A collection that is not listed reads as empty instead of failing.
  const acervo = (colecao: string) => (registros[colecao] ?? []) as never[]
  const base = baseDoAcervo(acervo, '2026-12', '2026-12-05')
  const [func] = base.funcionarios
  const ponto = { pontos: new Map([['ana', pontos]]), ajustes: new Map() } as never
  const { dias: frequencia } = frequenciaNaConta(base, ponto, func!, '2026-11', em('2026-12-05'))
  const mes = mesDaPessoa(func!, base.config, lugarNoMes(base, func!, '2026-11'), base.baseLegal)
  expect(mes.contarDias({ modo: 'realizado', frequencia })).toMatchObject({ origem: 'escala', vrPrevisto, vr, vt })

  // The same month through the payroll, which must pay the same days as the benefits account.
  const contexto = contextoDoAcervo(acervo, { competencia: '2026-11', empresaId: 'e', hoje: '2026-12-05' })
  const { beneficios } = calcularPessoaDaPrevia(contexto, contexto.funcionarios[0]!)
  expect(beneficios).toMatchObject({ vr: { pagos: vr }, vt: { pagos: vt } })
})

const saiuEm = (dia: Dia, tipoJornada = '5x2') => [
  { ...saiu, tipoJornada, diaBase: '2026-10-01', alteracaoDaEscala: { em: em(dia).toISOString() } },
]

test.each([
  ['foi readmitida', saiuEm('2026-10-20')],
  ['saiu em dezembro de um posto de 12x36, foi readmitida', saiuEm('2026-12-10', '12x36')],
  ['trabalhou por diária até dezembro, foi contratada', saiuEm('2026-12-10', 'Freelancer')],
  ['ainda trabalha por diária, foi contratada', [{ ...saiu, tipoJornada: 'Freelancer', status: 'Ativo' }]],
  ['nunca lá tinha trabalhado', []],
])(
  'quem %s na segunda, 11 de janeiro, e só a 21 teve o posto registrado, recebe os vales desde o primeiro dia',
  (_, antes) => {
    const admissao = '2027-01-11'
    const nova = { ...jornada, id: 'b', postoId: 'doca', status: 'Ativo', criadoEm: em('2027-01-21') }
    // Punches exist only from the day the post was registered, seven in all. The other seven paid
    // days, 11 to 15, 18 and 19, have to come from the schedule.
    const desdeQueTemPosto = ['21', '22', '25', '26', '27', '28', '29'].map(dia => `2027-01-${dia}`)
    const pontos = desdeQueTemPosto.flatMap(dia => batidasDoTexto('E08:00 S17:00', dia))
    // The inherited past is spread over the new posting, so the days from admission to
    // registration travel inside that record.
    const comPassado = { ...nova, ...passadoHerdado(nova, antes as unknown as Lotacao[], '2027-01-21', admissao) }
    const registros: Record<string, object[]> = {
      pontos: pontos.map((batida, i) => ({ ...batida, id: `${i}`, funcionarioId: 'ana' })),
      ...DA_CASA,
      funcionarios: [{ ...ANA, vinculo: 'CLT - Prazo Indeterminado', admissao, valeTransporte: {} }],
      postos: [{ id: 'doca', nome: 'Doca', uf: 'RJ', municipio: 'Rio de Janeiro' }],
    }
    const valesDeQuemLe = (escalas: object[]) => {
      const todos: Record<string, object[]> = { ...registros, escalas }
      const acervo = (colecao: string) => (todos[colecao] ?? []) as never[]
      const contexto = contextoDoAcervo(acervo, { competencia: '2027-01', empresaId: 'e', hoje: '2027-02-03' })
      const { vr, vt } = calcularPessoaDaPrevia(contexto, contexto.funcionarios[0]!).beneficios!
      return [vr.pagos, vt.pagos]
    }
    // De segunda a sexta, menos o feriado do Rio, no dia 20.
    expect(valesDeQuemLe([...antes, comPassado])).toEqual([14, 14])
    // A reader that gets only the new posting must reach the same 14 days, which shows that the
    // result does not depend on loading the old ones.
    expect(valesDeQuemLe([comPassado]), 'só o posto novo').toEqual([14, 14])
  },
)
