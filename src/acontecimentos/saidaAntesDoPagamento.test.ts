/*
 * Follows a payroll closed on 2 December for payment on the 4th as departures come to light before
 * and after that payment. The top-level code closes November once, and the four tests then share
 * its records and the simulated date, so they must run in order. The helper sair freezes a
 * settlement and confirms the departure from it, after which a test reopens November for that
 * person and compares the net amount with what the settlement counts as already paid or still to
 * be paid.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { expect, test } from 'vitest'
import { apurarDeTeste, congelarAcerto } from '@/afastamentos/rescisao/servidor/paraTestes'
import { pedirAoEsocial } from '@/cadastro/esocial/pedirAoEsocial'
import type { Dia } from '@/data/calendario/dias'
import { linhaDaPessoa } from '@/folha/folhaFechada'
import { gravarLancamentos } from '@/folha/lancamentos/gravarLancamentos'
import { abrirCasa, mesPago } from './paraTestes'

/* A folha de novembro fecha a 2 de dezembro, para se pagar a 4. No dia 3 o RH sabe que a Bia saiu a 10 de novembro. */

const adiantar =
  noServidor<typeof import('@/folha/adiantamento/servidor/gravarAdiantamento.funcao')>('gravarAdiantamento')
const casa = await abrirCasa('2026-11-20', 'RH')
const { em, gravar, banco, fecharFolha, diferencas } = casa
await gravar('empresas/e1', { nome: 'Alfa', cnpj: '11222333000181' })
for (const id of ['bia', 'eva']) {
  const ficha = { nome: id, status: 'Ativo', empresaId: 'e1', cargo: 'Porteiro', salarioCentavos: 3000_00 }
  await gravar(`funcionarios/${id}`, { ...ficha, admissao: '2025-07-01', pontoDesde: '2027-06-01' })
}
await gravar('funcionarios/lia', {
  ...{ nome: 'lia', status: 'Ativo', empresaId: 'e1', cargo: 'Porteiro', salarioCentavos: 3000_00 },
  ...{ admissao: '2025-07-01', pontoDesde: '2027-06-01', adiantamentoQuinzenalPct: 40 },
})
const doAdiantamento = { competencia: '2026-11', empresaId: 'e1', dataPagamento: '2026-11-20' } as const
// Only lia has an advance percentage, so the total is 40% of 3000.00.
await adiantar({ acao: 'fechar', ...doAdiantamento, totalVistoCentavos: 1200_00 })
em('2026-12-02')
const fechada = await fecharFolha('2026-11', 'e1', '2026-12-04')
const novembro = mesPago(casa, '2026-11')

/**
 * The confirmation receives the very settlement that was just frozen, so the net amount returned
 * is the one that was confirmed.
 */
async function sair(funcionarioId: string, desligamento: Dia) {
  const origem = await congelarAcerto(banco, funcionarioId, { desligamento })
  const pedido = { acao: 'confirmarDesligamento', funcionarioId, origem, conferiuMesFechado: true } as const
  await pedirAoEsocial<typeof import('@/afastamentos/rescisao/servidor/confirmarDesligamento.acao')>(pedido)
  return origem.liquidoCentavos
}
const liquidoDe = async (id: string) => linhaDaPessoa(await novembro.lerPaga(), id)!.r.liquido

test('da folha que ainda não se pagou, nada se pede à pessoa: corrigida antes, paga os dias dela, e o termo o resto', async () => {
  // Gives two lists of amounts: paid after the departure, then still to be paid.
  const depoisDaSaida = async () => {
    const { pagoDepoisDaSaida, porPagarDepoisDaSaida } = await apurarDeTeste(banco, 'bia', '2026-11-10')
    return [pagoDepoisDaSaida, porPagarDepoisDaSaida].map(meses => meses.map(({ centavos }) => centavos))
  }

  em('2026-12-04')
  // The full month nets 2751.40 and ten days net 925.00; the 1826.40 between them is what lies
  // after the departure. It counts as paid from the payment date itself, and as pending the day
  // before.
  expect(await depoisDaSaida()).toEqual([[1826_40], []])
  em('2026-12-03')
  expect(await depoisDaSaida()).toEqual([[], [1826_40]])
  expect(await sair('bia', '2026-11-10')).toBe(11493_48)
  await novembro.reabrirEFecharSo('bia')
  // Ten of thirty days make 1000.00 gross, or 925.00 after deductions.
  expect(await liquidoDe('bia')).toBe(925_00)
  em('2026-12-04')
  expect(await depoisDaSaida()).toEqual([[], []])
})

test('fechada sem nada de quem afinal ainda trabalhou nesse mês, a folha diz que se reabra, e paga-lhe os dias', async () => {
  em('2026-12-03')
  await sair('eva', '2026-10-31')
  await novembro.reabrirEFecharSo('eva')
  const porCorrigir = async () =>
    (await diferencas('2026-11', fechada)).flatMap(d => (d.saiuDaConta ? [[d.funcionarioId, d.comoReabrir]] : []))
  // With a departure in October, November owes her nothing, and there is nothing to correct.
  expect([await liquidoDe('eva'), await porCorrigir()]).toEqual([0, []])

  // Moving the departure to 10 November gives her ten days in a month that was closed at zero, so
  // the payroll must now ask to be reopened.
  await sair('eva', '2026-11-10')
  expect(await porCorrigir()).toEqual([['eva', 'reabra só esta pessoa']])
  await novembro.reabrirEFecharSo('eva')
  expect([await liquidoDe('eva'), await porCorrigir()]).toEqual([925_00, []])
})

test('o adiantamento de um mês em que a pessoa já não estava pede-se de volta, ainda que a folha dele se corrija a tempo', async () => {
  em('2026-12-03')
  const depoisDaSaida = async (dia: Dia) => {
    const { pagoDepoisDaSaida, porPagarDepoisDaSaida } = await apurarDeTeste(banco, 'lia', dia)
    return [pagoDepoisDaSaida, porPagarDepoisDaSaida].map(meses => meses.map(({ centavos }) => centavos))
  }
  expect(await depoisDaSaida('2026-11-30')).toEqual([[], []])
  // The advance went out on 20 November and has to come back. Only the rest of the month, 2751.40
  // − 1200.00 = 1551.40, is still unpaid.
  expect(await depoisDaSaida('2026-10-31')).toEqual([[1200_00], [1551_40]])
  await sair('lia', '2026-10-31')
  await novembro.reabrirEFecharSo('lia')
  // Correcting November cancels the pending part but not the advance, which had already been paid.
  expect(await depoisDaSaida('2026-10-31')).toEqual([[1200_00], []])
  em('2026-12-04')
  expect(await depoisDaSaida('2026-10-31')).toEqual([[1200_00], []])
})

test('desfeita a saída depois de paga a folha que se corrigiu por ela, manda-se reabri-la, e os dias pagam-se', async () => {
  // Relies on the first test, which left bia's November paid at 925.00.
  em('2026-12-07')
  // Entered because of the departure, so undoing the departure must warn that this discount needs
  // cancelling.
  const desconto = { natureza: 'descontoAvulso', descricao: 'Dias depois da saída', valorCentavos: 300_00 } as const
  await gravarLancamentos([{ id: 'l', funcionarioId: 'bia', empresaId: 'e1', competencia: '2026-12', ...desconto }])
  await sair('bia', '2026-11-10')
  const { avisos } = await pedirAoEsocial<
    typeof import('@/afastamentos/rescisao/servidor/desfazerConfirmacaoDoDesligamento.acao')
  >({ acao: 'desfazerConfirmacaoDoDesligamento', funcionarioId: 'bia', motivo: 'era outra pessoa' })
  // The \s also accepts a non-breaking space after the currency sign.
  expect(avisos).toContainEqual(expect.stringMatching(/R\$\s300,00 \(Dias depois da saída\).*cancele-o/))
  await casa.servidor.gatilhos.esperar()
  // Keeps only the proposals that ask for her to be reopened; other corrections may appear beside
  // them.
  const porReabrir = (await novembro.corrigirSemReabrir()).filter(([, oQue]) => oQue.includes('reabra só esta pessoa'))
  expect(porReabrir).toEqual([['bia', expect.stringContaining('Dias de contrato'), 2751_40]])
  await novembro.reabrirEFecharSo('bia')
  // With the departure undone, November goes back to the full month's net.
  expect(await liquidoDe('bia')).toBe(2751_40)
})
