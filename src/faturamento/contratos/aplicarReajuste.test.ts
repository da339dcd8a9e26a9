/*
 * Runs a price adjustment from suggestion to stored contract, and checks the value each month ends
 * up with. The first test registers a contract, schedules a change to it, moves the clock to the
 * day the suggestion is seen, and applies it; the preview and the stored contract must then agree.
 * The second changes the stored value after the suggestion was made and expects a refusal. Both
 * share one test house and its clock, so each sets its own day first and finds its contract by id.
 */
import { expect, test } from 'vitest'
import { abrirCasa } from '@/acontecimentos/paraTestes'
import type { Dia, Mes } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import type { Contrato } from '../tipos'
import { aplicarReajuste, contratoReajustado } from './aplicarReajuste'
import { abrirContrato, camposDoContrato, type FormularioDoContrato } from './formulario/formularioDoContrato'
import { atualizarContrato, criarContrato } from './formulario/salvarContrato'
import { mesesDoAcumulado, reajusteDaSugestao, sugestoesDeReajuste } from './reajusteContrato'
import { valorDoMesDoContrato } from './valorDoMes'

const { em, gravar, ler, servidor } = await abrirCasa('2026-10-01')
/**
 * 0.5% compounded over twelve months gives about 6.1678%: 10.000,00 becomes 10.616,78, and
 * 12.000,00 becomes 12.740,14.
 */
const IPCA = Object.fromEntries(mesesDoAcumulado('2026-12-01').map(mes => [mes, 0.5]))
const UM_POSTO_A_MAIS = { valorMensalCentavos: 12_000_00 }

// Each row gives the change, the day it takes effect, the day the suggestion is seen, and the
// value expected in each month. The suspended row expects December only, since the rest begins in
// January.
test.each<[string, Partial<FormularioDoContrato>, Dia, Dia, Record<Mes, number>]>([
  [
    'mais um posto do mês que vem em diante',
    UM_POSTO_A_MAIS,
    '2027-01-01',
    '2026-12-13',
    { '2026-12': 10_616_78, '2027-01': 12_740_14 },
  ],
  [
    'mais um posto antes de alguém dar pelo aniversário',
    UM_POSTO_A_MAIS,
    '2027-02-01',
    '2027-03-10',
    { '2027-01': 10_616_78, '2027-02': 12_740_14 },
  ],
  ['só descansa no mês que vem', { status: 'Suspenso' }, '2027-01-01', '2026-12-13', { '2026-12': 10_616_78 }],
])('%s: cada mês reajusta-se sobre o que valia nele', async (_, mudanca, valeDesde, visto, valem) => {
  em('2026-10-01')
  const termos = { clienteId: 'c', empresaId: 'e', descricao: 'Portaria', valorMensalCentavos: 10_000_00 }
  const prazos = { vigenciaInicio: '2025-12-01', reajusteIndice: 'IPCA', status: 'Ativo' } as const
  const id = await criarContrato(
    camposDoContrato(abrirContrato({ ...termos, ...prazos }), {}, 'Marta', ''),
    await ler('contratos'),
  )
  const lerContrato = async () => (await ler<Contrato>('contratos')).find(um => um.id === id)!
  // The change is recorded before the anniversary month but takes effect after it, so the contract
  // holds two values to adjust, each from its own month.
  em('2026-11-20')
  const aberto = await lerContrato()
  const campos = camposDoContrato({ ...abrirContrato(aberto), ...mudanca }, aberto, 'Marta', '')
  await atualizarContrato(aberto, { ...campos, valeDesde })

  em(visto)
  const contrato = await lerContrato()
  const [sugestao] = sugestoesDeReajuste({ contratos: [contrato], hoje: hoje(), indices: { series: { IPCA } } })
  const novo = reajusteDaSugestao(sugestao, 'Marta')!
  // Computed before anything is written, from the same contract and values that `aplicarReajuste`
  // receives.
  const previsto = contratoReajustado(contrato, novo, sugestao!.valores!, hoje())
  const escritos = async () => (await ler<{ docId: string }>('logs')).filter(({ docId }) => docId === id).length
  const antes = await escritos()
  await aplicarReajuste(contrato, novo, sugestao!.valores!)
  // The log entries are counted only after the triggers have finished; counting sooner could miss
  // a second write.
  await servidor.gatilhos.esperar()
  // Numa gravação só: uma falha a meio deixaria meses por reajustar, e o reajuste dado por feito.
  expect(await escritos()).toBe(antes + 1)
  const guardado = await lerContrato()
  // November comes before the anniversary and must keep 10.000,00: the adjustment may not reach
  // back into earlier months.
  for (const um of [previsto, guardado])
    expect(
      Object.fromEntries(
        ['2026-11', ...Object.keys(valem)].map(mes => [mes, valorDoMesDoContrato(um, mes).valorCentavos]),
      ),
    ).toEqual({ '2026-11': 10_000_00, ...valem })
  // Once stored, the adjustment must silence its own suggestion; otherwise the same rise could be
  // applied twice.
  expect(sugestoesDeReajuste({ contratos: [guardado], hoje: hoje(), indices: { series: { IPCA } } })).toEqual([])
})

test('o valor que um colega mudou entretanto não se reajusta sem ninguém o ver', async () => {
  em('2026-12-13')
  const contrato = { clienteId: 'c', numero: 'CT-90', valorMensalCentavos: 10_000_00, vigenciaInicio: '2025-12-01' }
  await gravar('contratos/visto', {
    ...contrato,
    reajusteIndice: 'IPCA',
    status: 'Ativo',
    criadoEm: new Date('2025-12-01'),
  })
  const visto = (await ler<Contrato>('contratos')).find(({ id }) => id === 'visto')!
  const [sugestao] = sugestoesDeReajuste({ contratos: [visto], hoje: hoje(), indices: { series: { IPCA } } })
  // `visto` still says 10.000,00 while the stored contract now says 12.000,00. `aplicarReajuste`
  // compares the two when it reads the stored one, and refuses.
  await gravar('contratos/visto', { valorMensalCentavos: 12_000_00 })
  const novo = reajusteDaSugestao(sugestao, 'Marta')!
  await expect(aplicarReajuste(visto, novo, sugestao!.valores!)).rejects.toThrow('Outra pessoa mudou')
  const ficou = (await ler<Contrato>('contratos')).find(({ id }) => id === 'visto')!
  // The colleague's value stays, and no adjustment is listed: the refusal leaves nothing half
  // done.
  expect([ficou.valorMensalCentavos, ficou.reajustes]).toEqual([12_000_00, undefined])
})
