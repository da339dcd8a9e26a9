/*
 * Hires Ana on 20 November with a 200.00 advance in two instalments, buys her December cards on
 * the 25th, then reads her settlement for two leaving dates and the November payroll. The
 * purchases and workdays are set up once, while the module loads, and the tests move the clock on
 * from there.
 */
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { buscaDosCartoes, saldosDosCartoesNaSaida } from '@/afastamentos/rescisao/saldosDosCartoes'
import { lerAcerto } from '@/afastamentos/rescisao/servidor/lerAcerto'
import { apurarDeTeste } from '@/afastamentos/rescisao/servidor/paraTestes'
import { empresaDeEnsaio } from '@/beneficios/contaCorrente/servidor/paraTestes'
import { pedidosDoAmbiente } from '@/beneficios/pedidos/servidor/guarda'
import { emAberto } from '@/folha/lancamentos/emAberto'
import { abrirCasa } from './paraTestes'

/* Entra no dia 20, e vai-se embora doze dias depois, com um vale por descontar e o cartão do mês seguinte já carregado. */

const casa = await abrirCasa('2026-11-20')
const empresa = await empresaDeEnsaio(casa.banco, AMBIENTE_DE_TESTE, '2026-11', { rh: {}, financeiro: {} })
await casa.gravar('config/dp', { compras: { adminPreparaEAprovaBeneficio: true } })
const vale = { id: 'v', descricao: 'Vale da admissão', valorCentavos: 200_00, parcelas: 2, inicio: '2026-12' }
await empresa.admitir('ana', '52998224725', {
  admissao: '2026-11-20',
  adiantamentoQuinzenalPct: 40,
  descontosRecorrentes: [vale],
})

casa.em('2026-11-25')
const enviado = { numeroOperadora: '7', formaPagamento: 'pix', vencimento: '2026-11-27' }
for (const beneficio of ['VT', 'VR'] as const)
  await empresa.agir('rh', await empresa.comprar('2026-12', beneficio), 'marcar-enviado', enviado)
await empresa.trabalhar('ana', { dias: [21, 23, 25, 27, 29] })

// Leaving on 30 November, no instalment has been taken and the December load is left whole. A day
// later the December instalment has fallen due, so one remains, and one day of benefits has been
// earned: 640 - 600 = 40 on one card and 160 - 150 = 10 on the other.
test.each([
  ['2026-11-30', '2 parcelas', ['Vale-refeição de 12/2026: 640', 'Vale-transporte (Jaé) de 12/2026: 160']],
  ['2026-12-01', '1 parcela', ['Vale-refeição: 600', 'Vale-transporte (Jaé): 150']],
])('o acerto de quem sai em %s diz o que fica por descontar e em cada cartão', async (saida, parcelas, sobras) => {
  casa.em(saida, '20:00')
  const { func, linha, doMes } = await apurarDeTeste(casa.banco, 'ana', saida)
  const { registros } = await lerAcerto(casa.banco, casa.raiz, 'ana', saida)
  expect(emAberto({ lancamentos: registros.todosOsLancamentos, ficha: func }, saida)).toEqual([
    { lado: 'descontar', texto: expect.stringContaining(`Vale da admissão: ${parcelas}`) },
  ])
  const saldos = saldosDosCartoesNaSaida({
    funcionarioId: 'ana',
    mesDaSaida: doMes.competencia,
    pedidos: await pedidosDoAmbiente(casa.banco, AMBIENTE_DE_TESTE).pedidos(buscaDosCartoes(doMes.competencia), 'ana'),
    devido: linha.beneficios,
    semPonto: !linha.apuracao.apuravel,
  })
  expect(saldos.map(({ texto, sobraCentavos }) => `${texto.split(': ')[0]}: ${sobraCentavos / 100}`)).toEqual(sobras)
})

test('a folha não lhe desconta o adiantamento, que quem entra depois do dia 15 não recebe', async () => {
  const { pessoas } = await casa.folha('2026-11')
  // Days 20 to 30 count as 11, so a base of 1,100.00 is 100.00 a day; the advance stays at zero
  // although her record asks for 40 percent.
  expect(pessoas.map(({ r }) => [r.salarioBase, r.adiantamentoQuinzenal])).toEqual([[1100_00, 0]])
})
