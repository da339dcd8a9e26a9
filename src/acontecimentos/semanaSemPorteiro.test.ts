/*
 * Reports the same absent week in nine ways, three kinds of absence through three screens each,
 * and checks that the vacancies, the agenda, the payroll and the client's measurement agree. Every
 * combination gets its own person, alone on a post with the same id, so a wrong answer points at
 * one route. The single test goes through time in order: a normal month is punched, the vacancies
 * are computed on the eve, the absences are reported on Monday morning, and the month is read in
 * December.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { gravarDias } from '@/afastamentos/ausencias/gravarLancamento'
import { diasDoLancamento, LANCAMENTO_EM_BRANCO } from '@/afastamentos/ausencias/lancamento'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, diaDaSemana, diasDoMes } from '@/data/calendario/dias'
import { gravarFolga, lancarFalta } from '@/escalas/agenda/dia/gravarNoDia'
import type { ResumoDasVagas } from '@/escalas/tipos'
import { gravarAjusteDoDia } from '@/ponto/corrigir/gravarAjusteDoDia'
import type { SituacaoLancada } from '@/ponto/tipos'
import { lerDiasDaEscala } from '@/portal/escala/servidor/escala'
import type { QuemPedeNoPortal } from '@/portal/meu/servidor/quemPede'
import { abrirCasa } from './paraTestes'

/*
 * O único porteiro de um posto não vem de segunda a sexta, e ninguém fica no lugar dele. Seja onde for que o RH o diga, às sete da manhã
 * de segunda, a agenda, as vagas, a folha e a medição do cliente respondem o mesmo.
 */

const SEMANA: readonly Dia[] = ['2026-11-23', '2026-11-24', '2026-11-25', '2026-11-26', '2026-11-27']
const [SEGUNDA, SEXTA] = [SEMANA[0]!, SEMANA[4]!]
const FERIADOS = ['2026-11-02', '2026-11-20']
/**
 * The remainder by 6 is zero for Sunday (0) and Saturday (6), which drops weekends. November 2026
 * has 21 weekdays; less 2 holidays gives the 19 expected shifts, and less the absent week leaves
 * 14 worked.
 */
const VEIO = diasDoMes('2026-11').filter(dia => diaDaSemana(dia) % 6 && ![...FERIADOS, ...SEMANA].includes(dia))

/**
 * One way of reporting the whole week for a person. The builders below fix the kind of absence
 * first and return this function, so all nine can be called alike.
 */
type Dizer = (pessoa: string) => Promise<unknown>
/**
 * Waits for each day before starting the next, so the five writes for a person never run at the
 * same time.
 */
const emCadaDia = async (dizer: (dia: Dia) => Promise<unknown>) => {
  for (const dia of SEMANA) await dizer(dia)
}
const naFrequencia =
  (situacao: SituacaoLancada): Dizer =>
  pessoa =>
    emCadaDia(dia => gravarAjusteDoDia(pessoa, dia, situacao, '', { uid: 'u', nome: 'Marta' }))
/**
 * Unlike the other two routes, which write day by day, this one sends a single form covering
 * Monday to Friday. The person's id also serves as the post's.
 */
const emAusencias =
  (motivo: string): Dizer =>
  pessoa => {
    const form = { ...LANCAMENTO_EM_BRANCO, motivo, de: SEGUNDA, ate: SEXTA }
    return gravarDias(diasDoLancamento(form, { funcionarioId: pessoa, postoId: pessoa, grupoId: pessoa }))
  }
const naAgenda =
  (motivo: string): Dizer =>
  pessoa =>
    emCadaDia(data =>
      lancarFalta(
        { postoId: pessoa, data } as Parameters<typeof lancarFalta>[0],
        { funcionarioId: pessoa, nome: pessoa } as Parameters<typeof lancarFalta>[1],
        { motivo, observacao: '', precisaDeAprovacao: false },
      ),
    )

/**
 * Indexed by kind of absence and then by the place where it is reported. A day off in the agenda
 * has a function of its own, while the other two kinds share the same one with a different reason.
 */
const MANEIRAS: Record<string, Record<string, Dizer>> = {
  folga: {
    agenda: pessoa => emCadaDia(dia => gravarFolga(pessoa, pessoa, dia, true)),
    frequencia: naFrequencia('folga'),
    ausencias: emAusencias('folga'),
  },
  atestado: { agenda: naAgenda('atestado'), frequencia: naFrequencia('atestado'), ausencias: emAusencias('atestado') },
  falta: { agenda: naAgenda('falta'), frequencia: naFrequencia('falta'), ausencias: emAusencias('falta') },
}
/**
 * Flattens the table into nine people with ids such as 'falta-agenda'. The kind is kept beside the
 * id because the payroll expectation depends on it.
 */
const PESSOAS = Object.entries(MANEIRAS).flatMap(([fato, maneiras]) =>
  Object.entries(maneiras).map(([onde, dizer]) => ({ id: `${fato}-${onde}`, fato, dizer })),
)

const { em, gravar, banco, raiz, rotina, baterPonto, folha, servidor } = await abrirCasa('2026-11-01', 'Admin')

test('o lugar abre na hora, a folha só desconta as faltas, e o cliente paga 14 dos 19 turnos', async () => {
  await gravar('empresas/e', { nome: 'Atalaia' })
  await gravar('contratos/k', { numero: '1', clienteId: 'c', empresaId: 'e', vigenciaInicio: '2026-01-01' })
  const jornada = { tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '17:00', intervaloMin: 60 }
  const previstos = [{ funcao: 'Porteiro', quantidade: 1, escala: '5x2', horaInicio: '08:00', horaFim: '17:00' }]
  for (const { id } of PESSOAS) {
    const ficha = { nome: id, empresaId: 'e', status: 'Ativo', cargo: 'Porteiro', salarioCentavos: 3000_00 }
    await gravar(`funcionarios/${id}`, { ...ficha, admissao: '2025-11-01', pontoDesde: '2025-11-01' })
    await gravar(`postos/${id}`, { nome: id, clienteId: 'c', contratoId: 'k', status: 'Ativo', previstos })
    await gravar(`escalas/${id}`, { funcionarioId: id, postoId: id, status: 'Ativo', ...jornada })
    // Punches only the 14 worked days, so nothing in the clock records contradicts the absences
    // reported later.
    await baterPonto(id, VEIO)
  }
  const vagasDeHoje = async () => {
    // The stored summary is read only after the triggers finish; without the wait, the reading
    // could still show the vacancies from before the absences.
    await servidor.gatilhos.esperar()
    const resumo = await banco.ler<ResumoDasVagas>(`${raiz}/escalas_resumos/${SEGUNDA}`)
    return resumo!.porPosto.map(({ postoId, vagos }) => `${postoId} ${vagos}`).sort()
  }
  em('2026-11-22', '18:00')
  // Run on Sunday evening, it must leave a summary for Monday with no vacancy, which proves that
  // those seen next morning come from the reports.
  await rotina('vagasDeAmanha')
  expect(await vagasDeHoje()).toEqual([])

  // Forty minutes before the 08:00 start. No routine is run again after the reports, so the
  // summary has to follow from the writes themselves.
  em(SEGUNDA, '07:20')
  for (const { id, dizer } of PESSOAS) await dizer(id)
  // Exactly one vacancy per post, nine in all. Both sides are sorted because the order of the
  // posts in the summary is not part of what is checked.
  expect(await vagasDeHoje()).toEqual(PESSOAS.map(({ id }) => `${id} 1`).sort())

  em('2026-12-01')
  const { pessoas } = await folha('2026-11', 'e')
  const medir =
    noServidor<typeof import('@/faturamento/medir/servidor/apurarTurnosDaMedicao.funcao')>('apurarTurnosDaMedicao')
  const { comparacao } = await medir({ contratoId: 'k', competencia: '2026-11', postoIds: PESSOAS.map(({ id }) => id) })
  for (const { id, fato } of PESSOAS) {
    const ficha = (await banco.ler<Funcionario>(`${raiz}/funcionarios/${id}`))!
    // Stands in for a logged-in person on the portal with just the database, the environment and
    // the record, which is why a cast is needed.
    const quem = { contexto: { banco }, ambiente: AMBIENTE_DE_TESTE, ficha } as QuemPedeNoPortal
    const dias = await lerDiasDaEscala(quem, { de: SEGUNDA, ate: SEXTA })
    const medido = comparacao.find(({ postoId }) => postoId === id)
    // Compared as one object with the id inside, so a failure names the combination. Only 'falta'
    // counts 5 absences in the payroll; a day off or a medical certificate counts 0, yet the
    // client is measured at 14 of 19 in all cases.
    expect({
      id,
      trabalha: dias.filter(({ tipo }) => tipo === 'trabalha').length,
      faltas: pessoas.find(({ func }) => func.id === id)?.faltas,
      medidos: [medido?.turnosCobertos, medido?.turnosPrevistos],
    }).toEqual({ id, trabalha: 0, faltas: fato === 'falta' ? 5 : 0, medidos: [14, 19] })
  }
})
