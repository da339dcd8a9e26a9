/*
 * Checks that a person's attendance, balances and post agenda read the same from the new posting
 * alone as from the old and new together. The new posting is first enriched by passadoHerdado with
 * what it needs of the earlier one; comoSeLe then computes all three readings for each set of
 * postings over the same punches, and the results are compared. Nothing is written to a database:
 * the records are plain objects.
 */
import { expect, test } from 'vitest'
import { calendariosDosPostos } from '@/data/calendario/calendarioDoPosto'
import { type Dia, diaDaSemana, diasDoMes, type Mes } from '@/data/calendario/dias'
import { instanteDoDia } from '@/data/calendario/fuso'
import { folgaNaData } from '@/escalas/jornada/jornadaPorData'
import { lotadosNoDia } from '@/escalas/jornada/lotacoesVividas'
import { passadoHerdado } from '@/escalas/lotar/passadoHerdado'
import type { Lotacao } from '@/escalas/tipos'
import { frequenciaDaPessoa } from '@/ponto/frequencia/frequenciaDaPessoa'
import { batidasDoTexto } from '@/ponto/frequencia/paraTestes'
import { saldosDaPessoa } from '@/ponto/frequencia/saldosMensais'

/*
 * Vera fez 12x36 na portaria até 30 de novembro, e voltou à empresa a 14 de dezembro, de segunda a sexta na doca. Há quem no RH veja os dois
 * postos, e quem só veja a doca: os dois têm de ler o mesmo.
 */

const MESES: Mes[] = ['2026-11', '2026-12', '2027-01', '2027-02']
const DIAS = MESES.flatMap(diasDoMes)
const [ULTIMO_DIA, ADMISSAO] = ['2026-11-30', '2026-12-14']
const em = (dia: Dia) => new Date(instanteDoDia(dia, 720))
const AGORA = em('2027-02-20')
const VERA = {
  ...{ id: 'ana', nome: 'Vera', admissao: ADMISSAO, pontoDesde: '2026-01-01', vinculo: 'CLT - Prazo Indeterminado' },
  contratosAnteriores: [{ admissao: '2026-02-02', desligamentoEm: ULTIMO_DIA, matricula: '1' }],
}
const PORTARIA = {
  ...{ id: 'a', funcionarioId: 'ana', postoId: 'portaria', status: 'Inativo', criadoEm: em('2026-08-01') },
  ...{ tipoJornada: '12x36', diaBase: '2026-11-01', horaEntrada: '07:00', horaSaida: '19:00' },
  alteracaoDaEscala: { em: em('2026-12-01').toISOString(), encerradaEm: '2026-12-01' },
} as unknown as Lotacao
const DOCA = {
  ...{ id: 'b', funcionarioId: 'ana', postoId: 'doca', status: 'Ativo' },
  ...{ tipoJornada: '5x2', diasFolga: [0, 6], horaEntrada: '08:00', horaSaida: '17:00' },
}

function comoSeLe(escalas: readonly Lotacao[], batidas: readonly Dia[]) {
  // The last day at the gatehouse decides which hours are punched. The day is put in front of each
  // id so that punches of different days cannot share one.
  const pontos = batidas.flatMap(dia =>
    batidasDoTexto(dia > ULTIMO_DIA ? 'E08:00 S17:00' : 'E07:00 S19:00', dia).map(batida => ({
      ...batida,
      id: `${dia} ${batida.id}`,
    })),
  )
  const calendarios = calendariosDosPostos([], null)
  const contexto = { escalas, pontos, calendarios, ocorrencias: [], ajustes: [], ferias: [] }
  const comFolhas = { ...contexto, diarias: new Map(), folhas: { meses: [], extras: [] } }
  return {
    frequencia: MESES.map(mes => frequenciaDaPessoa({ ...contexto, mes }, VERA, AGORA).freq),
    banco: saldosDaPessoa(comFolhas, VERA, MESES[0]!, AGORA),
    agendaDaDoca: DIAS.filter(dia => lotadosNoDia(escalas, 'doca', dia).length),
  }
}

test.each<[string, registrada: Dia, noPostoDesde?: Dia]>([
  ['no dia em que voltou', ADMISSAO],
  ['uma semana depois', '2026-12-21'],
  ['uma semana depois, dizendo desde quando', '2026-12-21', ADMISSAO],
  ['três meses depois da saída', '2027-02-08'],
])('o posto novo registra-se %s, e quem só o vê não lê faltas que nunca houve', (_, registrada, noPostoDesde) => {
  // When no start date is given the key is left out altogether instead of being set to undefined.
  const nova = { ...DOCA, criadoEm: em(registrada), ...(noPostoDesde && { noPostoDesde }) } as unknown as Lotacao
  // The inherited fields are spread last, so they win over those of `nova`. The start passed on is
  // the declared one if there is one, otherwise the day of registration: in the third case 14
  // December, not the 21st.
  const doca = { ...nova, ...passadoHerdado(nova, [PORTARIA], noPostoDesde ?? registrada, ADMISSAO) }
  // Until 30 November she works the gatehouse's 12x36 days. After that she punches Monday to
  // Friday from 21 December to 19 February, in every case, even when the posting is registered as
  // late as 8 February.
  const trabalhou = (dia: Dia) =>
    dia > ULTIMO_DIA
      ? dia >= '2026-12-21' && dia < '2027-02-20' && diaDaSemana(dia) % 6 > 0
      : !folgaNaData(PORTARIA, dia)
  const batidas = DIAS.filter(trabalhou)

  const soADoca = comoSeLe([doca], batidas)
  // Equality alone would also pass if both readings were wrong in the same way, so November is
  // pinned down next: fifteen days worked, fifteen off.
  expect(soADoca).toEqual(comoSeLe([PORTARIA, doca], batidas))
  const [novembro] = soADoca.frequencia
  expect(novembro).toMatchObject({ presentes: 15, folgas: 15, faltas: 0 })
  expect(novembro!.dias.filter(({ status }) => status === 'extra')).toEqual([])
  // Inheriting the past must not put her on the dock's agenda in November. An empty agenda fails
  // too, since undefined compares as false.
  expect(soADoca.agendaDaDoca[0]! > ULTIMO_DIA).toBe(true)
})
