/*
 * Dismisses Ana, pays the termination, cancels the dismissal, and checks that June's payroll
 * review and the 13th both report what the cancelled statement already paid. The setup at the top
 * of the file registers her admission with eSocial, has it accepted and writes her June punches,
 * leaving out the days between departure and return. The test then moves the clock forward step by
 * step, and each event is accepted before the next, so the cancellation meets a departure already
 * accepted.
 */
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { apuradorDoDecimo } from '@/afastamentos/decimo/apuracao'
import { lerRegistrosDoDecimo } from '@/afastamentos/decimo/servidor/lerDecimo'
import { congelarAcerto } from '@/afastamentos/rescisao/servidor/paraTestes'
import { pedirAoEsocial } from '@/cadastro/esocial/pedirAoEsocial'
import { fonteDaBase } from '@/data/base/fonte'
import { diaDaSemana, diasDoMes } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import type { Despesa } from '@/data/lancamentos/despesa'
import { abrirCasa, anaNaPortaria, oGovernoAceita } from './paraTestes'

/* Despedida a 12 de junho e paga a 18, Ana descobre-se grávida: a 24 volta, com o acerto inteiro no bolso. */

const casa = await abrirCasa('2026-06-01', 'RH')
const { em, gravar, ler, baterPonto, banco } = casa
const { empresaId } = await anaNaPortaria(casa, '2025-03-03')

async function avisosDoDecimo() {
  const registros = await lerRegistrosDoDecimo(banco, AMBIENTE_DE_TESTE, 2026, ['ana'])
  const { avisos } = apuradorDoDecimo(registros, 2026, hoje(), fonteDaBase())(registros.funcionarios[0]!)
  // Currency text carries a non-breaking space after `R$`; it becomes a plain one so that the
  // expected strings can be typed normally.
  return avisos.filter(aviso => aviso.includes('deixou de valer')).map(aviso => aviso.replaceAll('\u00a0', ' '))
}
const jaPagoEmJunho = async () =>
  (await casa.aConferir('2026-06', empresaId))['pago-em-termo-sem-efeito']?.map(caso => caso.replaceAll('\u00a0', ' '))

await pedirAoEsocial<typeof import('@/esocial/eventos/servidor/gerar.acao')>({
  ...{ acao: 'gerar', codigo: 'S-2200', empresaId, referencia: { tipo: 'pessoa', funcionarioId: 'ana' } },
})
await oGovernoAceita(casa)
await baterPonto(
  'ana',
  diasDoMes('2026-06').filter(dia => diaDaSemana(dia) % 6 > 0 && (dia <= '2026-06-12' || dia >= '2026-06-24')),
  'E08:00 S12:00 E13:00 S17:00',
)

test('com a saída excluída depois de paga, a folha do mês e o 13º dizem o que o acerto já pagou deles', async () => {
  em('2026-06-12', '18:00')
  const origem = await congelarAcerto(banco, 'ana', { vale: '0', desligamento: '2026-06-12' })
  const pedido = { acao: 'confirmarDesligamento', funcionarioId: 'ana', origem } as const
  await pedirAoEsocial<typeof import('@/afastamentos/rescisao/servidor/confirmarDesligamento.acao')>(pedido)
  await oGovernoAceita(casa)
  em('2026-06-18')
  const contas = await ler<Despesa>('despesas')
  for (const { id } of contas) await gravar(`despesas/${id}`, { status: 'Pago', dataPagamento: '2026-06-18' })
  // Paid but still valid, the statement raises no warning. The review gives undefined, not an
  // empty list, because the key is absent.
  expect([await jaPagoEmJunho(), await avisosDoDecimo()]).toEqual([undefined, []])

  em('2026-06-24')
  await pedirAoEsocial<typeof import('@/esocial/pessoas/desligamento/servidor/cancelarDesligamento.acao')>({
    ...{ acao: 'cancelarDesligamento', empresaId, funcionarioId: 'ana', motivo: 'estava grávida' },
  })
  await oGovernoAceita(casa)
  em('2026-07-01')
  expect(await jaPagoEmJunho()).toEqual([expect.stringMatching(/: R\$ 1\.200,00 no termo de 12\/06$/)])
  expect(await avisosDoDecimo()).toEqual([
    'O termo de 12/06/2026, que deixou de valer, já pagou R$ 1.750,00 de 13º: acerte com a pessoa o que ela não devolveu.',
  ])

  // De uma conta paga em parte não se sabe que verbas foram.
  const emParte = { status: 'Pendente', pagamentos: [{ em: '2026-06-18', valorCentavos: 2000_00 }] }
  // Only 2,000.00 of the 5,110.14 bill now counts as paid. That could include all of the 1,200.00
  // of June pay or none of it, so the message changes from an exact amount to "até", an upper
  // limit.
  await gravar(`despesas/${contas.find(({ valorCentavos }) => valorCentavos === 5110_14)!.id}`, emParte)
  expect(await jaPagoEmJunho()).toEqual([expect.stringMatching(/: até R\$ 1\.200,00 no termo de 12\/06$/)])
})
