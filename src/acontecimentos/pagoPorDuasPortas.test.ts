/*
 * Checks that something entered by hand in the payroll is pointed out when the same thing also
 * arrives by another way: clock punches, a daily rate, a swapped day off or an expense in accounts
 * payable. Each test builds its own house with comAsHorasLancadas, which leaves one day without
 * its last punch and two hours of overtime typed in. The tests then add the second source and read
 * the answer from the pre-closing check, from the differences of a closed month, or from the
 * questions that refuse a closing.
 */
import { expect, onTestFinished, test } from 'vitest'
import type { Dia } from '@/data/calendario/dias'
import { datasDoPeriodo } from '@/escalas/jornada/ausenciasPorDia'
import { despesaDaDespesaCampo, montarDespesaCampo } from '@/financeiro/reembolsar/despesaCampo'
import { assinaturaDaLinha } from '@/folha/fechamento/planoDoFechamento'
import { mudarFechamento } from '@/folha/fechamento/usePedidoDoFechamento'
import { abrirCasa, anaNaPortaria } from './paraTestes'

const SEM_SAIDA = '2026-11-18'
const ATE_AO_ALMOCO = 'E08:00 S12:00 E13:00'
const FERIADOS = ['2026-11-02', '2026-11-20']

/** Ana ficou duas horas a mais no dia em que o relógio não registrou a saída, e o RH lançou-as à mão. */
async function comAsHorasLancadas() {
  const casa = await abrirCasa('2026-10-01', undefined, undefined, onTestFinished)
  const { empresaId } = await anaNaPortaria(casa, '2026-10-01')
  // Sunday is 0 and Saturday is 6, so the remainder by 6 is zero, and false, on both. A date
  // without a time is parsed as UTC, and getUTCDay therefore gives the right weekday in any time
  // zone. November's 21 weekdays less two holidays leave 19 days.
  const dias = datasDoPeriodo('2026-11-01', '2026-11-30').filter(
    dia => new Date(dia).getUTCDay() % 6 && !FERIADOS.includes(dia),
  )
  await casa.baterPonto(
    'ana',
    dias.filter(dia => dia !== SEM_SAIDA),
    `${ATE_AO_ALMOCO} S17:00`,
  )
  await casa.baterPonto('ana', [SEM_SAIDA], ATE_AO_ALMOCO)
  // Fields in mais override the defaults. Using the same id again updates the same entry, and
  // later calls that pass just quantidadeMinutos count on gravar keeping the natureza written
  // before.
  const lancar = (id: string, mais: object) =>
    casa.gravar(`lancamentos_previa/${id}`, {
      ...{ competencia: '2026-11', empresaId, funcionarioId: 'ana', funcionarioNome: 'Ana Reis', situacao: 'ativo' },
      ...{ origem: 'avulso', descricao: 'Do dia 18', valorCentavos: 0, referencia: null, criadoEm: id, ...mais },
    })
  await lancar('horas', { natureza: 'horaExtraMes', quantidadeMinutos: 120 })
  casa.em('2026-12-02')
  return {
    ...casa,
    empresaId,
    lancar,
    // From 08:00 to 12:00 and 13:00 to 19:00 is ten hours, two more than on the other days, the
    // same 120 minutes that were typed in.
    digitarASaida: () => casa.baterPonto('ana', [SEM_SAIDA], `${ATE_AO_ALMOCO} S19:00`),
  }
}

test('as horas que se lançaram à mão, e depois se bateram, dizem-se antes de fechar, e entre as diferenças se já fechou', async () => {
  const antes = await comAsHorasLancadas()
  // Asks again at each call, since the data changes between assertions. The key is missing, not an
  // empty list, when there is nothing to say.
  const emDobro = async () => (await antes.aConferir('2026-11', antes.empresaId))['horas-em-dobro']
  expect(await emDobro()).toBeUndefined()
  const id = await antes.fecharFolha('2026-11', antes.empresaId, '2026-12-04')
  // The punch arrives after the closing, so the overlap has to show up among the differences as
  // well as in the check.
  await antes.digitarASaida()
  expect(await emDobro()).toEqual([expect.stringContaining('2h00 de hora extra lançadas, e 2h00 no ponto')])
  const [ana] = await antes.diferencas('2026-11', id)
  const horas = ana!.propostas.find(({ natureza }) => natureza === 'horaExtraAnterior')
  // The amount already paid by hand equals the whole overtime proposal, which shows that the two
  // hours are the same ones.
  expect(ana!.aMaoCentavos).toBe(horas!.valorCentavos)
})

test('as horas da folga que se lançaram à mão dizem-se quando esse dia passa a ter uma diária', async () => {
  const casa = await comAsHorasLancadas()
  const SABADO = '2026-11-14'
  await casa.baterPonto('ana', [SABADO], `${ATE_AO_ALMOCO} S17:00`)
  // The Saturday punches add up to eight hours, and 480 minutes match them. Work on a day off with
  // no other payment for it raises no warning, so the next assertion expects undefined.
  await casa.lancar('horas', { quantidadeMinutos: 480 })
  const emDobro = async () => (await casa.aConferir('2026-11', casa.empresaId))['horas-em-dobro']
  expect(await emDobro()).toBeUndefined()
  await casa.gravar('extras/diaria', {
    ...{ funcionarioId: 'ana', data: SABADO, horario: '08:00–17:00', status: 'a_pagar', valorCentavos: 160_00 },
  })
  expect(await emDobro()).toEqual([expect.stringContaining('8h00 de hora extra lançadas, e diária em 14/11')])
})

test('as horas da folga que se lançaram à mão dizem-se quando esse dia se troca por outro, e não as de outro dia', async () => {
  const casa = await comAsHorasLancadas()
  const SABADO = '2026-11-14'
  await casa.baterPonto('ana', [SABADO], `${ATE_AO_ALMOCO} S17:00`)
  await casa.lancar('horas', { quantidadeMinutos: 480 })
  const emDobro = async () => (await casa.aConferir('2026-11', casa.empresaId))['horas-em-dobro']
  // Writes the whole list of adjusted days each time: the Saturday as worked, plus the days given
  // as off in exchange.
  const trocar = (...folgas: Dia[]) =>
    casa.gravar('escalas/ana', {
      diasAjustados: [{ data: SABADO, trabalha: true }, ...folgas.map(data => ({ data, trabalha: false }))],
    })
  expect(await emDobro()).toBeUndefined()
  // Sem folga noutro dia, o mês não paga este: as horas que se lançaram são dele.
  await trocar()
  expect(await emDobro()).toBeUndefined()
  // The day off given in return falls in December, outside the payroll being checked, and must
  // still count as the other half of the swap.
  await trocar('2026-12-01')
  expect(await emDobro()).toEqual([expect.stringContaining('8h00 de hora extra lançadas, e folga trocada em 14/11')])
  // Two hours do not match the eight worked on that Saturday, so the entry is taken to belong to
  // another day.
  await casa.lancar('horas', { quantidadeMinutos: 120 })
  expect(await emDobro()).toBeUndefined()
})

test('o reembolso lançado na folha e também no Contas a Pagar, pelo aplicativo ou à mão, diz-se antes de fechar', async () => {
  const casa = await comAsHorasLancadas()
  // Tries to close the month and returns the texts of the questions that stopped it. When there
  // are none the closing really happens, which the reopening further down relies on. The
  // non-breaking space is replaced so that amounts can be compared with plain text.
  const perguntas = () =>
    casa.fecharFolha('2026-11', casa.empresaId, '2026-12-04').then(
      () => [],
      erro => erro.details.ressalvas.map(({ texto }: { texto: string }) => texto.replace('\u00a0', ' ')),
    )
  const taxi = (data: Dia, valorCentavos: number) =>
    despesaDaDespesaCampo(
      {
        id: 'taxi',
        ...montarDespesaCampo({
          ...{ porUid: 'u', porNome: 'Ana', emISO: `${data}T12:00:00Z`, data, valorCentavos },
          ...{ tipo: 'transporte', descricao: 'Táxi', qtdFotos: 1 },
        }),
      },
      { em: '2026-12-10', por: 'Rita' },
    )
  await casa.lancar('taxi', { natureza: 'reembolso', valorCentavos: 85_00 })
  // Two near misses come before the real match: one differs in amount, the other has the same
  // amount but dates from August.
  await casa.gravar('despesas/outro-valor', taxi('2026-11-18', 84_00))
  await casa.gravar('despesas/de-ha-meses', taxi('2026-08-18', 85_00))
  await casa.gravar('despesas/campo_taxi', taxi('2026-11-18', 85_00))
  expect(await perguntas()).toContainEqual(
    expect.stringContaining('do mesmo valor no Contas a Pagar: Ana Reis (R$ 85,00)'),
  )
  // With the matching expense cancelled the list must be empty, which also proves that the two
  // near misses raise no question by themselves.
  await casa.gravar('despesas/campo_taxi', { status: 'Cancelada' })
  expect(await perguntas()).toEqual([])

  // A quem se reabre sozinha pergunta-se o mesmo.
  const id = `2026-11__${casa.empresaId}`
  await mudarFechamento({ id, acao: 'reabrirPessoa', funcionarioId: 'ana', motivo: 'Conferir o táxi' })
  // Brings the expense back into play after the month was closed, while Ana alone is reopened.
  await casa.gravar('despesas/campo_taxi', { status: 'Pago' })
  const assinatura = assinaturaDaLinha((await casa.folha('2026-11', casa.empresaId)).pessoas[0]!)
  const fechar = (ressalvas: string[]) =>
    mudarFechamento({ id, acao: 'fecharPessoa', funcionarioId: 'ana', assinatura, ressalvas })
  // A refused closing names the question by its key. Sending that key back counts as the answer,
  // and the person then leaves the reopened list.
  await expect(fechar([])).rejects.toMatchObject({ details: { ressalvas: [{ chave: 'reembolso-em-dobro:1' }] } })
  await expect(fechar(['reembolso-em-dobro:1'])).resolves.toMatchObject({ pessoasReabertas: [] })
})
