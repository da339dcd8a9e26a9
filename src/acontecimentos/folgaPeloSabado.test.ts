/*
 * Compares five ways of giving the same four days off and checks what each does to the hour bank.
 * Each way gets its own employee, named after its key, with the same schedule and the same punches
 * on Saturdays and working days. The way is applied first, the punches follow, and once October is
 * over the balance is read through the portal's own time-clock query.
 */
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { gravarDias } from '@/afastamentos/ausencias/gravarLancamento'
import { diasDoLancamento, LANCAMENTO_EM_BRANCO } from '@/afastamentos/ausencias/lancamento'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, diaDaSemana, diasDoMes } from '@/data/calendario/dias'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { gravarFolga } from '@/escalas/agenda/dia/gravarNoDia'
import { gravarAjusteDoDia } from '@/ponto/corrigir/gravarAjusteDoDia'
import type { QuemPedeNoPortal } from '@/portal/meu/servidor/quemPede'
import { parteDoPonto } from '@/portal/ponto/servidor/ponto'
import { abrirCasa } from './paraTestes'

/* Quatro sábados trabalhados em setembro, e quatro dias de folga por eles em outubro: seja onde for que se deem, as horas saem do banco. */

const { em, gravar, baterPonto, banco, raiz, servidor } = await abrirCasa('2026-10-01', 'RH')
const SABADOS: readonly Dia[] = ['2026-09-05', '2026-09-12', '2026-09-19', '2026-09-26']
/**
 * Four weekdays in a row, Monday to Thursday; the absence form below relies on that, since it only
 * gets the first and last day.
 */
const FOLGAS: readonly Dia[] = ['2026-10-05', '2026-10-06', '2026-10-07', '2026-10-08']
const FERIADOS = ['2026-09-07', '2026-10-12']
/** Os sábados em que, no próprio mês das folgas, se trabalha em vez delas. */
const EM_TROCA: readonly Dia[] = ['2026-10-03', '2026-10-10', '2026-10-17', '2026-10-24']
/**
 * The remainder by 6 is zero for both Sunday (0) and Saturday (6), so one test drops the whole
 * weekend.
 */
const DIAS_UTEIS = ['2026-09', '2026-10']
  .flatMap(diasDoMes)
  .filter(dia => diaDaSemana(dia) % 6 && !FERIADOS.includes(dia))

/**
 * One day at a time, so each write finishes before the next one to the same person begins.
 */
const emCadaDia = async (dar: (dia: Dia) => Promise<unknown>) => {
  for (const dia of FOLGAS) await dar(dia)
}
const lancar = (situacao: 'folga' | 'abono') => (pessoa: string) =>
  emCadaDia(dia => gravarAjusteDoDia(pessoa, dia, situacao, '', { uid: 'u', nome: 'Marta' }))
const naAgenda = (pessoa: string) => emCadaDia(dia => gravarFolga(pessoa, pessoa, dia, true))
const MANEIRAS: Record<string, (pessoa: string) => Promise<unknown>> = {
  agenda: naAgenda,
  frequencia: lancar('folga'),
  ausencias: funcionarioId => {
    const form = { ...LANCAMENTO_EM_BRANCO, motivo: 'folga', de: FOLGAS[0]!, ate: FOLGAS.at(-1)! }
    return gravarDias(diasDoLancamento(form, { funcionarioId, postoId: 'p', grupoId: funcionarioId }))
  },
  abono: lancar('abono'),
  trocada: async pessoa => {
    // These Saturdays become scheduled working days, so the hours worked on them make up for the
    // days off and add nothing to the bank.
    await gravar(`escalas/${pessoa}`, { diasAjustados: EM_TROCA.map(data => ({ data, trabalha: true })) })
    await naAgenda(pessoa)
    await baterPonto(pessoa, EM_TROCA)
  },
}

async function horasNoBanco(id: string): Promise<number | undefined> {
  const ficha = (await banco.ler<Funcionario>(`${raiz}/funcionarios/${id}`))!
  const quem = { contexto: { banco }, ambiente: AMBIENTE_DE_TESTE, ficha, hoje: hoje(), agora: agoraEmISO() }
  const parte = await parteDoPonto(quem as QuemPedeNoPortal, '2026-10')
  // The balance is in minutes; a refused query gives undefined, which fails the comparison instead
  // of passing as zero.
  return parte.ok ? parte.dados.banco!.saldoMin / 60 : undefined
}

test('só o abono, que não é folga, e o dia trocado por outro deixam as horas no banco', async () => {
  await gravar('postos/p', { nome: 'Portaria', uf: 'RJ', municipio: 'Rio de Janeiro' })
  const jornada = { tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '17:00', intervaloMin: 60 }
  for (const [pessoa, dar] of Object.entries(MANEIRAS)) {
    await gravar(`funcionarios/${pessoa}`, {
      ...{ nome: pessoa, status: 'Ativo', admissao: '2026-09-01', pontoDesde: '2026-09-01', almocoAutomatico: true },
    })
    await gravar(`escalas/${pessoa}`, { funcionarioId: pessoa, postoId: 'p', status: 'Ativo', ...jornada })
    await dar(pessoa)
    await baterPonto(pessoa, [...SABADOS, ...DIAS_UTEIS.filter(dia => !FOLGAS.includes(dia))])
  }
  await servidor.gatilhos.esperar()
  em('2026-11-01')
  const horas = await Promise.all(Object.keys(MANEIRAS).map(async pessoa => [pessoa, await horasNoBanco(pessoa)]))
  // A day from 08:00 to 17:00 less 60 minutes is 8 h, so four Saturdays credit 32 h. Four days off
  // debit 4 × 8 = 32 and leave 0; an excused day debits nothing, and in the swap October balances
  // itself, so both keep 32.
  expect(Object.fromEntries(horas)).toEqual({ agenda: 0, frequencia: 0, ausencias: 0, abono: 32, trocada: 32 })
})
