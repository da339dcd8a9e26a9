/*
 * Plays two browser journeys through the order screen, with a separate page for each role. In the
 * first, a meal voucher order is checked, adjusted, acknowledged and approved, and the resulting
 * expense is compared with the frozen totals. In the second, an adjustment above the due amount
 * blocks a transport voucher order, an Admin releases it, and a new number blocks it again. Orders
 * are created by calling the server function directly; from there the pages' own buttons drive
 * them, while the stored data supplies the expected numbers.
 */
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { noServidor } from '@nuvem/cliente/funcoes'
import { expect, type Page } from '@playwright/test'
import { SERVICOS, VIGILANCIA } from '@/cadastro/demonstracao/empresas'
import { AMBIENTE_DE_DEMONSTRACAO } from '@/data/demonstracao/quemEntra'
import type { Despesa } from '@/data/lancamentos/despesa'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { rateioValidoDoBeneficio } from '../pagar/rateioDoBeneficio'
import { pedidosDoAmbiente } from '../pedidos/servidor/guarda'

/**
 * These are types alone: they give `noServidor` the signatures of the server functions without
 * loading their modules here.
 */
type Acao = typeof import('../pedidos/servidor/beneficioPedidoAcao.funcao')
type Montar = typeof import('../pedidos/servidor/beneficioPedidoMontar.funcao')

// Sets the time for both journeys, so the 2027-01 orders are always prepared from the end of
// November 2026.
percurso.use({ agora: '2026-11-30 18:00' })

/**
 * By default Playwright matches names by substring and ignores case. `exact` keeps 'Aprovar' from
 * also finding 'Aprovar o pedido', and 'Mandar para aprovação' from finding 'Ciente — mandar para
 * aprovação'.
 */
const botao = (pagina: Page, name: string) => pagina.getByRole('button', { name, exact: true })
const endereco = (id: string) => `/app/beneficios-pedidos?pedido=${id}`

/**
 * The row is found without `exact` because its accessible name also carries matrícula, posto, days
 * and amount. Waiting for the dialog to go at the end keeps the caller from acting while the
 * adjustment is still open.
 */
async function ajustar(pagina: Page, nome: string, campo: string, valor: number) {
  await pagina.getByPlaceholder('Buscar pessoa ou posto').fill(nome)
  await pagina.getByRole('button', { name: nome }).click()
  await botao(pagina, 'Ajustar').click()
  await pagina.getByLabel(campo).fill(String(valor))
  await pagina.getByLabel('Justificativa').fill('Combinado com o supervisor do posto')
  await botao(pagina, 'Gravar').click()
  await expect(pagina.getByRole('dialog')).toBeHidden()
}

percurso(
  'o RH prepara o vale-refeição, o Financeiro aprova e a conta sai por posto',
  async ({ abrir, servidor, nuvemDe }) => {
    const { banco } = servidor.meios
    const guardados = pedidosDoAmbiente(banco, AMBIENTE_DE_DEMONSTRACAO)
    const doRh = { nuvem: await nuvemDe('rh') }
    const compra = {
      competencia: '2027-01',
      beneficio: 'VR',
      empresaId: SERVICOS,
      operadora: 'flash',
      forma: 'pix',
    } as const
    const [pedidoId = ''] = (
      await noServidor<Montar>('beneficioPedidoMontar', doRh)({ chave: crypto.randomUUID(), ...compra })
    ).ids

    const rh = await abrir('rh', endereco(pedidoId))
    await botao(rh, 'Conferir e congelar').click()
    await expect(botao(rh, 'Mandar para aprovação')).toBeEnabled()
    // Read once freezing has finished and before the adjustment, so its totals are the baseline
    // for the expense checked at the end.
    const congelado = (await guardados.pedido(pedidoId))!
    const { nome, carregarCentavos } = (await guardados.linhas(congelado))!.linhas[0]!
    // `10_00` is in cents: ten reais more than the frozen line.
    await ajustar(rh, nome, 'Valor a carregar', carregarCentavos + 10_00)
    await botao(rh, 'Mandar para aprovação').click()
    await botao(rh, 'Ciente — mandar para aprovação').click()
    await expect(rh.getByText('quem prepara não aprova')).toBeVisible()
    await expect(botao(rh, 'Aprovar')).toBeHidden()
    // The hidden button proves something about the screen alone. Calling the function directly
    // with the same role checks that the server refuses too.
    await expect(
      noServidor<Acao>('beneficioPedidoAcao', doRh)({ pedidoId, linhasVersao: 2, acao: 'aprovar' }),
    ).rejects.toMatchObject({ code: 'permission-denied' })

    const financeiro = await abrir('financeiro', endereco(pedidoId))
    await expect(financeiro.getByText('Ciente: Rosana Teixeira').first()).toBeVisible()
    await botao(financeiro, 'Aprovar').click()
    await botao(financeiro, 'Aprovar o pedido').click()
    await expect(financeiro.getByText(/^Por posto/)).toBeVisible()
    const conta = (await banco.ler<Despesa>(`${RAIZ}/despesas/beneficio_${pedidoId}`))!
    // The expense must carry the adjustment: a frozen total of 500_00 would have to become 510_00.
    expect(conta.valorCentavos).toBe(congelado.totais.totalCentavos + 10_00)
    expect(rateioValidoDoBeneficio(conta)!.length).toBeGreaterThan(1)
    // The RH page has been open since before the approval and is not reloaded, so this also checks
    // that the change reaches it by itself.
    await expect(rh.getByText(`exatamente o pedido aprovado (${formatarCentavos(conta.valorCentavos)})`)).toBeVisible()
  },
)

percurso(
  'o ajuste acima do direito trava o pedido, e a liberação só vale para aqueles números',
  async ({ abrir, servidor, nuvemDe }) => {
    const guardados = pedidosDoAmbiente(servidor.meios.banco, AMBIENTE_DE_DEMONSTRACAO)
    const montar = noServidor<Montar>('beneficioPedidoMontar', { nuvem: await nuvemDe('rh') })
    const compra = { competencia: '2027-01', beneficio: 'VT', empresaId: VIGILANCIA, operadora: 'jae' } as const
    const [pedidoId = ''] = (await montar({ chave: crypto.randomUUID(), ...compra, forma: 'boleto' })).ids
    const rh = await abrir('rh', endereco(pedidoId))
    await botao(rh, 'Conferir e congelar').click()
    await expect(botao(rh, 'Mandar para aprovação')).toBeEnabled()
    const pedido = (await guardados.pedido(pedidoId))!
    const { nome, dias } = (await guardados.linhas(pedido))!.linhas[0]!
    // Opened before the adjustment is made, so the release button has to show up on a page that is
    // already loaded.
    const admin = await abrir('admin', endereco(pedido.id))

    // Two days above the line's own count: with `dias` at 20 this asks for 22, which creates one
    // block that RH sees but cannot release.
    await ajustar(rh, nome, 'Dias a carregar', dias + 2)
    await expect(rh.getByText('resolva 1 trava(s)')).toBeVisible()
    await expect(botao(rh, 'Mandar para aprovação')).toBeDisabled()
    await expect(botao(rh, 'Liberar com motivo')).toBeHidden()

    await botao(admin, 'Liberar com motivo').click()
    await admin.getByLabel('Motivo').fill('Dois dias de treinamento na sede')
    await botao(admin, 'Liberar').click()
    await expect(botao(rh, 'Mandar para aprovação')).toBeEnabled()

    // One extra day is less than the two already released, yet it blocks again. With `dias` at 20,
    // the release covered 22 and does not stretch to 21.
    await ajustar(rh, nome, 'Dias a carregar', dias + 1)
    await expect(rh.getByText('passou 1 dia.')).toBeVisible()
    await expect(botao(rh, 'Mandar para aprovação')).toBeDisabled()
  },
)
