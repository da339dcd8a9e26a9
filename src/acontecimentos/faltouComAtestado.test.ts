/*
 * Follows two absences of the same employee from the morning they are reported to the month's
 * payroll: one later covered by a medical certificate, the other not. The session changes between
 * Operacional, RH and Admin as the steps pass from hand to hand. The certificate has to be stored,
 * and the triggers finished, before the checks and decisions that depend on it.
 */
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { expect, test } from 'vitest'
import { gravarDias } from '@/afastamentos/ausencias/gravarLancamento'
import { diasDoLancamento, LANCAMENTO_EM_BRANCO } from '@/afastamentos/ausencias/lancamento'
import type { Ocorrencia } from '@/afastamentos/tipos'
import { diaDaSemana, diasDoMes } from '@/data/calendario/dias'
import { decidirFalta, lancarFalta } from '@/escalas/agenda/dia/gravarNoDia'
import { abrirCasa, anaNaPortaria } from './paraTestes'

/* De manhã a supervisão marca que ela não veio; no dia seguinte ela traz o atestado ao DP. No fim do mês alguém decide a falta. */

const COM_ATESTADO = '2026-11-18'
const SEM_PAPEL = '2026-11-24'

test('a falta que espera aprovação não desconta o dia de que o DP já tem o atestado, e decide-se uma vez só', async () => {
  const casa = await abrirCasa('2026-10-01', 'RH')
  const { em, ler, servidor, baterPonto, folha, aConferir } = casa
  const { empresaId } = await anaNaPortaria(casa, '2026-10-01')
  const ana = { funcionarioId: 'ana', nome: 'Ana', vinculo: 'clt' } as Parameters<typeof lancarFalta>[1]
  const faltas = [COM_ATESTADO, SEM_PAPEL]
  // The remainder by 6 is zero for weekdays 0 and 6, so the weekend drops out and 1 to 5 stay.
  // Both absence dates are working days, which is why they must be left out of the clock-ins.
  const uteis = diasDoMes('2026-11').filter(dia => diaDaSemana(dia) % 6)
  await baterPonto(
    'ana',
    uteis.filter(dia => !faltas.includes(dia)),
  )
  for (const data of faltas) {
    em(data, '08:30')
    await entrarNoTeste(servidor, 'Operacional')
    const lugar = { postoId: 'p', data } as Parameters<typeof lancarFalta>[0]
    await lancarFalta(lugar, ana, { motivo: 'falta', observacao: '', precisaDeAprovacao: true })
  }
  await entrarNoTeste(servidor, 'RH')
  const atestado = { ...LANCAMENTO_EM_BRANCO, motivo: 'atestado', de: COM_ATESTADO }
  await gravarDias(diasDoLancamento(atestado, { funcionarioId: 'ana', postoId: 'p', grupoId: 'papel' }))
  await servidor.gatilhos.esperar()

  em('2026-12-02')
  const descontadas = async () => (await folha('2026-11', empresaId)).pessoas.map(pessoa => pessoa.apuracao.diasDeFalta)
  expect((await aConferir('2026-11', empresaId))['ausencia-por-aprovar']).toEqual([expect.stringMatching(/: 24\/11$/)])
  // This list is read once, before any decision, and is not refreshed. The last decision below
  // therefore still carries a record marked pendente, as a colleague's outdated screen would, and
  // must be refused from what is stored.
  const pendentes = (await ler<Ocorrencia>('ocorrencias')).filter(({ aprovacao }) => aprovacao === 'pendente')
  const decidir = (dia: string, aprovar: boolean) =>
    decidirFalta(
      pendentes.find(({ data }) => data === dia),
      ana,
      aprovar,
    )
  await expect(decidir(COM_ATESTADO, true)).rejects.toThrow('já está abonado')
  // Quem a lança já valendo, numa agenda aberta desde cedo, ouve o mesmo.
  const lugar = { postoId: 'p', data: COM_ATESTADO } as Parameters<typeof lancarFalta>[0]
  const jaValendo = { motivo: 'falta', observacao: '', precisaDeAprovacao: false }
  await expect(lancarFalta(lugar, ana, jaValendo)).rejects.toThrow('já está abonado')
  // Approving the covered day was refused, but turning it down is still allowed, and that clears
  // the pending item without a deduction.
  await decidir(COM_ATESTADO, false)
  await decidir(SEM_PAPEL, true)
  // Um colega ainda a via por decidir.
  await entrarNoTeste(servidor, 'Admin')
  await expect(decidir(SEM_PAPEL, false)).rejects.toThrow('já tinha aprovado esta falta')
  expect(await descontadas()).toEqual([[SEM_PAPEL]])
})
