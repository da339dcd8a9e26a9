/*
 * Walks through the browser the life of one closed month: it is apurado, its difference enters the
 * next order once, and reopening its order makes the apuração stale. The servidor helpers prepare
 * the orders and the worked days, and the pages are then driven as the rh role. The steps depend
 * on each other, since each amount checked is what the earlier ones left over.
 */
import { escolher } from '@ferramentas/percursos/gestos'
import { percurso } from '@ferramentas/percursos/percurso'
import { expect } from '@playwright/test'
import { mesAnterior, proximaCompetencia } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { empresaDeEnsaio } from './servidor/paraTestes'

percurso(
  'o mês apurado entra uma vez só no pedido seguinte, e reabrir o pedido dele o desatualiza',
  async ({ abrir, servidor, nuvemDe }) => {
    const mes = diaNoFuso(servidor.agora()).slice(0, 7)
    const passado = mesAnterior(mes)
    const como = { rh: { nuvem: await nuvemDe('rh') }, financeiro: { nuvem: await nuvemDe('financeiro') } }
    const alfa = await empresaDeEnsaio(servidor.meios.banco, 'demonstracao', passado, como)
    await alfa.admitir('ana', '52998224725')
    const apurado = await alfa.comprar(passado, 'VR')
    await alfa.trabalhar('ana', { faltas: [3, 5], coberturas: [7] })
    await alfa.lancarFalta('ana', 3)
    // The current month's order already takes back 40.00 for the absence recorded in the past
    // month, before that month is apurado.
    expect((await alfa.ler(await alfa.comprar(mes, 'VR'))).acertos).toMatchObject([{ centavos: -40_00 }])

    const conta = await abrir('rh', '/app/beneficios-conta-corrente')
    await conta.getByRole('button', { name: 'Apurar um mês' }).click()
    const janela = conta.getByRole('dialog')
    await escolher(conta, 'Empresa', 'Alfa Segurança')
    await expect(janela.locator('summary')).toHaveText(/ana Lima.*−R\$\s80,00/)
    await janela.getByRole('button', { name: 'Gravar a apuração' }).click()
    await expect(conta.getByText('apurado: 1 pessoa(s)')).toBeVisible()

    const seguinte = await alfa.montar(proximaCompetencia(mes), 'VR')
    const rh = await abrir('rh', `/app/beneficios-pedidos?pedido=${seguinte}`)
    await rh.getByRole('button', { name: 'Conferir e congelar' }).click()
    await expect(rh.getByRole('button', { name: 'Mandar para aprovação' })).toBeVisible()
    // The month's difference is -80.00 and the earlier order has already taken -40.00, so the next
    // one carries the remaining -40.00. A value of -80.00 here would mean charging the same
    // absence twice.
    expect((await alfa.ler(seguinte)).acertos).toMatchObject([{ funcionarioId: 'ana', centavos: -40_00 }])

    // The conta page is expected to show the change without a reload, while the order page is
    // reloaded before its warning and disabled button are checked.
    await alfa.agir('financeiro', apurado, 'reabrir')
    await expect(conta.getByText('deixou de pagar depois da apuração')).toBeVisible()
    await rh.reload()
    await expect(rh.getByText(`o pedido ${apurado} deixou de pagar depois da apuração`)).toBeVisible()
    await expect(rh.getByRole('button', { name: 'Mandar para aprovação' })).toBeDisabled()
  },
)
