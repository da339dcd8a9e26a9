/*
 * Confirms a dismissal with worked notice, then cuts the notice short and checks both the
 * settlement lines and the draft S-2299. Everything shares one house: the first confirmation
 * happens during set-up, and each later case starts from its frozen choices and replaces only what
 * differs. The cases therefore run on top of one another's stored events, and the clock only moves
 * to the 18th once they begin.
 */
import { expect, test } from 'vitest'
import { type EscolhasDoAcerto, escolhasDaEntrada } from '@/afastamentos/rescisao/apurarAcerto'
import { congelarAcerto } from '@/afastamentos/rescisao/servidor/paraTestes'
import { pedirAoEsocial } from '@/cadastro/esocial/pedirAoEsocial'
import type { EventoDaPessoa } from '@/esocial/pessoas/vinculo'
import { abrirCasa, anaNaPortaria } from './paraTestes'

/* Avisada no dia 3 para sair a 3 de dezembro, acha outro emprego e vai-se embora no dia 18. */

const { em, gravar, ler, baterPonto, banco, servidor } = await abrirCasa('2026-11-03', 'RH')
const { empresaId } = await anaNaPortaria({ gravar }, '2026-03-02')
await pedirAoEsocial<typeof import('@/esocial/eventos/servidor/gerar.acao')>({
  ...{ acao: 'gerar', codigo: 'S-2200', empresaId },
  referencia: { tipo: 'pessoa', funcionarioId: 'ana' },
})
const [admissao] = await ler<EventoDaPessoa>('esocial_eventos')
// The admission is marked as accepted before any dismissal is confirmed.
await gravar(`esocial_eventos/${admissao!.id}`, { situacao: 'aceito' })

/** Como quem abre o acerto, e o confirma. */
async function confirmar(escolhas: Partial<EscolhasDoAcerto>) {
  // The settlement is frozen first and that same frozen copy is what gets confirmed. The returned
  // value is therefore what the confirmation received, not a later recalculation.
  const origem = await congelarAcerto(banco, 'ana', { vale: '0', ...escolhas })
  const pedido = { acao: 'confirmarDesligamento', funcionarioId: 'ana', origem } as const
  await pedirAoEsocial<typeof import('@/afastamentos/rescisao/servidor/confirmarDesligamento.acao')>(pedido)
  await servidor.gatilhos.esperar()
  return origem
}
const noGoverno = async () =>
  (await ler<EventoDaPessoa>('esocial_eventos'))
    .filter(({ codigo, situacao }) => codigo === 'S-2299' && situacao === 'rascunho')
    .map(({ entrada }) => [entrada?.dtDeslig, (entrada as { dtAvPrv?: string }).dtAvPrv])

const AVISO = '2026-11-03'
const emAviso = await confirmar({ desligamento: '2026-12-03', avisoTrabalhado: true, dataDoAviso: AVISO })
const trabalhados = ['03', '04', '05', '06', '09', '10', '11', '12', '13', '16', '17', '18'].map(
  dia => `2026-11-${dia}`,
)
await baterPonto('ana', trabalhados, 'E08:00 S12:00 E13:00 S15:00')

test('o aviso cumprido até ao fim não deixa nada a pagar, e o governo sabe quando se deu', async () => {
  expect(emAviso.verbas.filter(({ id }) => id.startsWith('aviso'))).toEqual([])
  expect(await noGoverno()).toEqual([['2026-12-03', AVISO]])
})

// The salary balance is 1,800.00 for 18 days, or 100.00 a day. From 19 November to 3 December 15
// days of notice are left, hence 1,500.00, paid or deducted. The agreement case expects 800.00,
// which is eight of those days.
test.each<[string, Partial<EscolhasDoAcerto>, string[]]>([
  ['dispensada, os dias que faltavam pagam-se', {}, ['aviso: 150000']],
  ['dispensada, e com emprego novo, não', { avisoDispensado: true }, []],
  ['por acordo, metade deles', { motivo: 'acordo' }, ['aviso: 80000']],
  ['quem pediu demissão deve-os, e só a eles', { motivo: 'pedido-demissao' }, ['aviso-desc: 150000']],
  ['ou nem isso, se a empresa a dispensou', { motivo: 'pedido-demissao', avisoDispensado: true }, []],
])('sai no meio do aviso: %s', async (_, escolhas, doAviso) => {
  em('2026-11-18', '18:00')
  // The order of the spreads matters: the original choices, then the new leaving date, then what
  // the case changes.
  const { verbas } = await confirmar({ ...escolhasDaEntrada(emAviso.calculo), desligamento: '2026-11-18', ...escolhas })
  // As duas horas a menos por dia não se descontam.
  expect(
    verbas.filter(({ id }) => /^(saldo|faltas|aviso)/.test(id)).map(({ id, centavos }) => `${id}: ${centavos}`),
  ).toEqual(['saldo: 180000', ...doAviso])
  // One draft only, with the new leaving date and the old notice date: the draft for 3 December
  // must not linger beside it.
  expect(await noGoverno()).toEqual([['2026-11-18', AVISO]])
})

test('sem o dia do aviso não se sabe o que faltava', async () => {
  // One date is empty, the other falls two days after the leaving date.
  for (const dataDoAviso of ['', '2026-11-20'])
    await expect(confirmar({ desligamento: '2026-11-18', avisoTrabalhado: true, dataDoAviso })).rejects.toThrow(
      'aviso prévio',
    )
})
