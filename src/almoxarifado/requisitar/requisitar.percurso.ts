/*
 * Drives one request through two browser sessions, from asking for ten vests to reversing a
 * delivery. The operacoes session asks; the rh session approves, delivers twice and reverses.
 * After each step that moves stock, the balance is read from the database and compared with the
 * one taken at the start. The steps build on each other, so their order cannot change.
 */
import { navegar } from '@ferramentas/percursos/gestos'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect, type Page } from '@playwright/test'
import type { Posto } from '@/escalas/tipos'
import { saldoDoItem } from '../saldos/saldo'
import type { ItemDoAlmoxarifado, RequisicaoDoAlmoxarifado, SaldoDoAlmoxarifado } from '../tiposDoMaterial'

percurso.describe.configure({ timeout: 240_000 })

/**
 * The last match is taken because a button name can appear twice, as when "Estornar" is clicked
 * once to begin and again after the reason is filled in.
 */
const botao = (pagina: Page, name: string) => pagina.getByRole('button', { name, exact: true }).last()

percurso(
  'dez coletes pedidos, sete aprovados, duas entregas; estornar uma reabre a requisição, e os saldos batem sempre',
  async ({ abrir, servidor }) => {
    const { banco } = servidor.meios
    const [colete] = await banco.buscar<ItemDoAlmoxarifado>(`${RAIZ}/almox_itens`, {
      filtros: [['nome', '==', 'Colete refletivo']],
    })
    // A post without a status counts as active.
    const [posto] = (await banco.buscar<Posto>(`${RAIZ}/postos`)).filter(
      ({ status }) => (status ?? 'Ativo') === 'Ativo',
    )
    // Reads the stored balance anew on each call, and does not retry. That is why a visible sign
    // of success is awaited before each check that follows a change.
    const conta = async () => {
      const { saldo, reservado } = saldoDoItem(
        await banco.ler<SaldoDoAlmoxarifado>(`${RAIZ}/almox_saldos/${colete!.id}`),
      )
      return [saldo, reservado]
    }
    const [antes = 0, reservadoAntes = 0] = await conta()
    // Expected values are relative to the start, so the seeded stock may be any amount. For
    // example, deu(4, 3) means 4 fewer in stock and 3 more reserved than before.
    const deu = (saiu: number, reservado: number) => [antes - saiu, reservadoAntes + reservado]

    const operacoes = await abrir('operacoes', '/app/almoxarifado?aba=requisicoes')
    await botao(operacoes, 'Nova requisição').click()
    await operacoes.getByRole('radio', { name: 'Posto' }).click()
    await operacoes.getByRole('combobox', { name: 'Buscar o posto' }).fill(posto!.nome)
    await operacoes.getByRole('option', { name: posto!.nome }).first().click()
    await operacoes.getByRole('combobox', { name: 'Buscar item' }).fill('colete refletivo')
    await operacoes.getByRole('option').first().click()
    await operacoes.getByRole('textbox', { name: 'Quantidade de Colete refletivo' }).fill('10')
    await operacoes.getByRole('combobox', { name: 'Motivo' }).click()
    await operacoes.getByRole('option', { name: 'Uso no serviço' }).click()
    await botao(operacoes, 'Enviar').click()
    await expect(operacoes.getByText('Quem pede não aprova o próprio pedido.')).toBeVisible()

    // The newest request is taken as the one just sent, which holds while nothing else creates
    // requests in between.
    const [requisicao] = await banco.buscar<RequisicaoDoAlmoxarifado>(`${RAIZ}/almox_requisicoes`, {
      ordem: [['quando', 'desc']],
      limite: 1,
    })
    // Por onde a caixa de aprovações manda quem decide.
    const rh = await abrir('rh', `/app/almoxarifado?aba=requisicoes&req=${requisicao!.id}`)
    await rh.getByRole('textbox', { name: 'Aprovar de Colete refletivo' }).fill('7')
    await botao(rh, 'Aprovar').click()
    const entregar = rh.getByRole('textbox', { name: 'Entregar agora de Colete refletivo' })
    await expect(entregar).toHaveValue('7')
    // Approval reserves 7 and takes nothing off the shelf.
    expect(await conta()).toEqual(deu(0, 7))

    await entregar.fill('4')
    await botao(rh, 'Entregar').click()
    await botao(rh, 'Gravar a saída').click()
    await expect(rh.getByText(/^Gravado com o número/)).toBeVisible()
    // Delivering 4 of the 7 lowers stock and reservation together, leaving 3 reserved.
    expect(await conta()).toEqual(deu(4, 3))
    await botao(rh, 'Fechar').click()

    // The field now proposes the remainder, so the second delivery needs no typing.
    await expect(entregar).toHaveValue('3')
    await botao(rh, 'Entregar').click()
    await botao(rh, 'Gravar a saída').click()
    await expect(rh.getByText(/^Gravado com o número/)).toBeVisible()
    expect(await conta()).toEqual(deu(7, 0))

    await botao(rh, 'Estornar').click()
    await rh.getByRole('textbox', { name: 'Por quê' }).fill('Voltaram ao estoque')
    await botao(rh, 'Estornar').click()
    await expect(rh.getByText(/estornado pelo documento/)).toBeVisible()
    // The reversal undoes the delivery of 3: those units return to stock and are reserved again,
    // giving the same figures as after the first delivery.
    expect(await conta()).toEqual(deu(4, 3))
    await navegar(rh, `/app/almoxarifado?aba=requisicoes&req=${requisicao!.id}`)
    await expect(rh.getByText('falta 3')).toBeVisible()
  },
)
