/*
 * Reopens a month that was already paid, to let in somebody registered too late, and checks that
 * the folha, the cash view, the government and the bank agree on who is paid and when. Both tests
 * start from the same helper, which closes April before Bia exists and returns the actions and
 * readings bound to that closing. The first test follows her payment and its corrected day; the
 * second asks when a booked folha needs another batch.
 */
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, onTestFinished, test } from 'vitest'
import type { Empresa } from '@/cadastro/tipos'
import type { Mes } from '@/data/calendario/dias'
import { agoraEmISO } from '@/data/calendario/fuso'
import { leitorDeUmaVez } from '@/data/servidor/leitorDoAmbiente'
import { demonstrativosPagos } from '@/esocial/mes/demonstrativos'
import { lerPeriodo } from '@/esocial/mes/servidor/lerPeriodo'
import { mudouDepoisDeLancada } from '@/folha/contas/pedidoDaFolha'
import { pagamentosPorDia } from '@/folha/fechamento/partesDoPagamento'
import { mudarFechamento } from '@/folha/fechamento/usePedidoDoFechamento'
import type { CabecalhoDaFolha } from '@/folha/folhaFechada'
import { lerDevidos } from '@/folha/pagamentos/lerDevidos'
import { abrirCasa } from './paraTestes'

/* Bia trabalha desde 25 de abril, e só se registra a 8 de maio: a folha de abril já se tinha pago no dia 5, sem ela. */

const PELO_MES = 555_00

async function biaRegistradaTarde() {
  // Each test opens a house of its own, and onTestFinished ties it to the test that is running, so
  // one reopening does not leak into the other.
  const casa = await abrirCasa('2026-05-04', 'RH', undefined, onTestFinished)
  const { em, gravar, banco, raiz, aConferir, fecharFolha } = casa
  const ficha = { status: 'Ativo', empresaId: 'e1', cargo: 'Porteiro', salarioCentavos: 3000_00 }
  await gravar('empresas/e1', { nome: 'Alfa', cnpj: '11222333000181' })
  await gravar('funcionarios/ana', { ...ficha, nome: 'Ana', admissao: '2024-01-10', pontoDesde: '2027-06-01' })
  // Closed before Bia is written, so the April closing knows only Ana. The id is kept because
  // reopening and correcting the pay day act on this same closing.
  const abril = await fecharFolha('2026-04', 'e1', '2026-05-05')
  em('2026-05-08')
  await gravar('funcionarios/bia', { ...ficha, nome: 'Bia', admissao: '2026-04-25', pontoDesde: '2027-06-01' })
  return {
    ...casa,
    async quemFalta(mes: Mes) {
      const achados = await aConferir(mes, 'e1')
      // The formatted amount has a no-break space after R$; replacing it lets the tests write an
      // ordinary one.
      const entram = achados['entra-no-mes-pago']?.map(caso => caso.replace('\u00a0', ' '))
      // A check that found nothing leaves its key undefined, and toEqual ignores undefined keys.
      // So {} means that neither list exists, and naming one also asserts that the other is
      // absent.
      return { foraDoAnterior: achados['sem-o-mes-anterior'], entram }
    },
    reabrirAbril: () => mudarFechamento({ id: abril, acao: 'reabrir', motivo: 'Faltou o prêmio da Ana' }),
    corrigirODia: (dia: string) => mudarFechamento({ id: abril, acao: 'pagamento', dia }),
    /** O que a folha de abril tira do caixa em cada dia. */
    async noCaixa() {
      const folha = (await banco.ler<CabecalhoDaFolha>(`${raiz}/folhas_fechadas/${abril}`))!
      return pagamentosPorDia(folha, folha.pagamentoEm!)
    },
    /** O que o governo lê que se pagou no mês, e a quem o banco pagou no dia. */
    async pagosEm(dia: string) {
      const empresa = (await banco.ler<Empresa>(`${raiz}/empresas/e1`))!
      // The month asked for is that of the payment, not of the folha: 2026-07-02 is looked up in
      // 2026-07, although the work was done in April.
      const perApur = dia.slice(0, 7)
      const periodo = await lerPeriodo({ banco, orgId: AMBIENTE_DE_TESTE, empresa, ambiente: 'producao', perApur })
      const noGoverno = [...demonstrativosPagos(periodo, perApur)].flatMap(([id, recibos]) =>
        recibos.flatMap(({ dtPgto, liquidoCentavos }) => (dtPgto === dia ? [[id, liquidoCentavos]] : [])),
      )
      const devidos = await lerDevidos(leitorDeUmaVez(banco, AMBIENTE_DE_TESTE), { de: dia, ate: dia })
      const noBanco = devidos.flatMap(um =>
        um.em === dia && um.funcionarioId ? [[um.funcionarioId, um.centavos]] : [],
      )
      return { noGoverno, noBanco }
    },
  }
}

// After the label come the day April is reopened, Bia's pay day and the corrected pay day. In the
// second row the correction goes from June to July, so the payment also has to change month for
// the government.
test.each([
  ['no mês em que se pagou aos outros', '2026-05-08', '2026-05-20', '2026-05-22'],
  ['quando se fecha o mês seguinte', '2026-06-03', '2026-06-05', '2026-07-02'],
])(
  'o mês pago que se reabre por outra pessoa diz quem entra nele, e ela recebe no seu dia: %s',
  async (_, hoje, dia, corrigido) => {
    const { em, fecharFolha, quemFalta, reabrirAbril, corrigirODia, pagosEm, noCaixa } = await biaRegistradaTarde()
    em(hoje)
    expect(await quemFalta('2026-05')).toEqual({ foraDoAnterior: ['Bia'] })
    await reabrirAbril()
    expect(await quemFalta('2026-04')).toEqual({ entram: ['Bia: R$ 555,00'] })

    await fecharFolha('2026-04', 'e1', dia, [], '', [])
    expect(await quemFalta('2026-05')).toEqual({})
    // 25 to 30 April are six days at 100,00, or 600,00; less 7.5% of INSS, 45,00, that leaves
    // 555,00.
    const deBia = [['bia', PELO_MES]]
    expect(await pagosEm(dia)).toEqual({ noGoverno: deBia, noBanco: deBia })
    await corrigirODia(corrigido)
    expect(await pagosEm(corrigido)).toEqual({ noGoverno: deBia, noBanco: deBia })
    // Correcting the day moves Bia's share alone: Ana's payment stays on 5 May, and nothing
    // remains on the day first given to Bia.
    const [aosOutros, ...depois] = await noCaixa()
    expect([aosOutros!.em, depois]).toEqual(['2026-05-05', [{ em: corrigido, centavos: PELO_MES }]])
    const deAna = [['ana', aosOutros!.centavos]]
    expect(await pagosEm('2026-05-05')).toEqual({ noGoverno: deAna, noBanco: deAna })
  },
)

test('a folha lançada só pede outro lote se, fechada de novo, custa outra coisa', async () => {
  const { em, banco, raiz, fecharFolha, reabrirAbril } = await biaRegistradaTarde()
  async function fecharDeNovo(dia: string) {
    // lancadoEm is taken before the clock moves and April is reopened, so the batch is older than
    // the closing it is compared with.
    const lote = { estado: 'lancado', lancadoEm: agoraEmISO() } as const
    em(dia)
    await reabrirAbril()
    const id = await fecharFolha('2026-04', 'e1', '2026-05-20', [], '', [])
    return mudouDepoisDeLancada(lote, (await banco.ler<CabecalhoDaFolha>(`${raiz}/folhas_fechadas/${id}`))!)
  }
  // The calls run in order, the second on the closing left by the first. The first brings Bia in
  // and changes the cost; the second closes the same people again, and a newer closing alone must
  // not ask for another batch.
  expect([await fecharDeNovo('2026-05-11'), await fecharDeNovo('2026-05-12')]).toEqual([true, false])
})
