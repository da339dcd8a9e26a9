/*
 * Walks one sale through the browser, from a lead without a client to a sent, reopened and resent
 * proposal, and checks that each reader sees the same amount. The steps share one page and one
 * lead, so they only work in this order: each starts from the screen and data the previous one
 * left. The server's database is read directly to find the lead and the sent record, and written
 * directly to play a colleague's change. The last step leaves the proposal and checks the
 * commercial parameters.
 */
import { escolher } from '@ferramentas/percursos/gestos'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect } from '@playwright/test'
import type { Oportunidade } from '@/cadastro/clientes/lead/tipos'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { montarContextoDoDeck } from '../apresentacao/contexto'
import { lerDeck } from '../apresentacao/deck'
import { montarPaginaDoDeck } from '../apresentacao/exportar'
import { layoutsPorId } from '../layouts/catalogo'
import { composicaoDoDocumento } from './dadosDoDocumento'
import { lerPapelEnviado } from './papelEnviado'
import type { Proposta } from './tipos'

// Three minutes for the whole journey, since its steps run inside a single test.
percurso.describe.configure({ timeout: 180_000 })

percurso('do lead ao envio, o cliente e a equipe leem um valor só', async ({ abrir, servidor }) => {
  const { banco } = servidor.meios
  const leads = await banco.buscar<Oportunidade>(`${RAIZ}/oportunidades`)
  // The lead must have no client, so that the first step can create one, and must be in 'Contato',
  // so that the later move to 'Proposta' can be noticed.
  const lead = leads.find(({ etapa, clienteId }) => etapa === 'Contato' && !clienteId)!
  const vendedor = await abrir('financeiro', `/app/propostas?op=${lead.id}`)
  // Without exact, Playwright matches a name by substring and ignores case, so a short name such
  // as 'Propostas' could also match longer button names.
  const botao = (name: string) => vendedor.getByRole('button', { name, exact: true })

  await percurso.step('a proposta do lead recebe os postos do comparador', async () => {
    // Saving before there is a client is deliberate: the refusal must show the message and put the
    // focus on the field to fill.
    await botao('Salvar rascunho').click()
    await expect(vendedor.locator('[data-erro-no-campo]')).toContainText('Escolha o cliente da proposta.')
    await expect(vendedor.getByRole('combobox', { name: 'Cliente' })).toBeFocused()
    await botao('Criar cliente').click()
    await expect(vendedor.getByText(`Cliente "${lead.nome}" criado e selecionado.`)).toBeVisible()
    await botao('Comparar escalas').click()
    // A proposta também tem postos com uma "Função".
    await vendedor.getByText('O mesmo posto em cada escala').waitFor()
    await escolher(vendedor, 'Função', 'Vigilante')
    // The comparison can offer several buttons starting with 'Levar'; the first will do, as this
    // step does not depend on which escala is taken.
    await vendedor
      .getByRole('button', { name: /^Levar/ })
      .first()
      .click()
    await expect(vendedor.getByText(/^Veio do "Comparar escalas"/)).toBeVisible()
    await expect(vendedor.getByRole('heading', { name: lead.nome })).toBeVisible()
  })

  await percurso.step('outra função comparada depois se junta aos postos que já havia', async () => {
    await botao('Comparar escalas').click()
    await vendedor.getByText('O mesmo posto em cada escala').waitFor()
    await escolher(vendedor, 'Função', 'Porteiro')
    await vendedor
      .getByRole('button', { name: /^Levar/ })
      .first()
      .click()
    // Checking both functions shows that taking the second posto added to the list and did not
    // replace the first.
    await expect(vendedor.getByText(/^Vigilante · /).first()).toBeVisible()
    await expect(vendedor.getByText(/^Porteiro · /).first()).toBeVisible()
  })

  await percurso.step('uma hora pela metade não se salva como se não houvesse horário', async () => {
    const comeca = vendedor.getByLabel('Começa às').first()
    // The valid hour is kept and put back at the end of the step; otherwise '19:' would still be
    // in the form when the proposal is sent.
    const hora = await comeca.inputValue()
    await comeca.fill('19:')
    await botao('Salvar rascunho').click()
    await expect(vendedor.getByText('Escreva a hora como 07:00.')).toBeVisible()
    await comeca.fill(hora)
  })

  await percurso.step('um regime só espiado não fica no preço, escondido atrás do percentual único', async () => {
    const preco = vendedor.getByRole('region', { name: 'O preço' })
    const paraTudo = vendedor.getByText(/% para tudo$/)
    await paraTudo.click()
    // The price as read under the single percentage is the reference. Choosing Simples Nacional in
    // the other mode and coming back must leave this text unchanged.
    const antes = await preco.innerText()
    await vendedor.getByText('Pelo regime', { exact: true }).click()
    await vendedor.getByRole('button', { name: /^Simples Nacional/ }).click()
    await paraTudo.click()
    // useInnerText makes the assertion read the region the same way innerText() read it above;
    // comparing with textContent could differ in spacing alone.
    await expect(preco).toHaveText(antes, { useInnerText: true })
    // Leaves the form in the by-regime mode for the steps that follow.
    await vendedor.getByText('Pelo regime', { exact: true }).click()
  })

  await percurso.step('com desconto e frase de abertura, ela sai', async () => {
    await escolher(vendedor, 'Desconto em percentual', '5%')
    await vendedor
      .getByLabel('Frase de abertura', { exact: true })
      .fill('A portaria deixa de ficar vazia na troca de turno.')
    await botao('Enviar proposta').click()
    await expect(vendedor.getByText('Pronta para enviar — o valor ficou congelado.')).toBeVisible()
  })

  // The amount to compare comes from the stored record, found by the lead's id, and not from the
  // screen, so the screens are tested against what was really saved.
  const enviada = (await banco.buscar<Proposta>(`${RAIZ}/propostas`)).find(
    ({ oportunidadeId }) => oportunidadeId === lead.id,
  )!
  const valor = formatarCentavos(enviada.valores!.totalMensalCentavos)
  // Currency formatting may put a non-breaking space after R$, and HTML may write it as &nbsp;.
  // Removing all spacing on both sides leaves only the characters to compare: 'R$ 1.234,56'
  // becomes 'R$1.234,56'.
  const semEspacos = (texto: string | null) => (texto ?? '').replace(/\s|&nbsp;/g, '')

  await percurso.step('o documento, os slides, o lead e a lista dizem o mesmo valor', async () => {
    // The wait starts before the click and is awaited after it; started later, it could miss a
    // popup that had already opened.
    const papel = vendedor.waitForEvent('popup')
    await botao('Ações').click()
    await vendedor.getByRole('menuitem', { name: 'Ver o que foi enviado' }).click()
    const aberto = await papel
    await expect(aberto.getByText('De que é feito o preço')).toBeVisible()
    expect(semEspacos(await aberto.locator('body').textContent())).toContain(semEspacos(valor))

    // The slides are rebuilt here from what was stored when the proposal was sent, so this checks
    // the saved copy and not the form still open on the page.
    const { d, r } = lerPapelEnviado(enviada.papelEnviado)!
    const contexto = montarContextoDoDeck(
      lerDeck(enviada.papelEnviado!.apresentacao)!,
      composicaoDoDocumento(d, r, enviada.papelEnviado!.marca),
    )
    const { html } = montarPaginaDoDeck(contexto, layoutsPorId, { titulo: 'Proposta' })
    // The first piece is whatever comes before the first section and is thrown away; each other
    // piece starts inside one slide.
    const [, ...slides] = html.split('<section')
    const investimento = slides.find(slide => slide.includes('tk-l-investimento'))!
    // Tags go first, so an amount split among elements reads as one text. The R$ is dropped from
    // the expected value, leaving just the number to be found.
    expect(semEspacos(investimento.replace(/<[^>]+>/g, ''))).toContain(semEspacos(valor).replace('R$', ''))

    // Read again because the lead held above was loaded before the sending changed it.
    const { atividades, etapa } = (await banco.ler<Oportunidade>(`${RAIZ}/oportunidades/${lead.id}`))!
    expect(etapa).toBe('Proposta')
    expect(atividades!.at(-1)).toMatchObject({ tipo: 'Proposta', texto: expect.stringContaining(valor) })

    await vendedor.getByRole('button', { name: 'Propostas', exact: true }).click()
    await expect(vendedor.getByRole('row').filter({ hasText: lead.nome })).toContainText(valor)
  })

  await percurso.step('reaberta, ela está como ficou, e segue o que um colega muda', async () => {
    await vendedor.getByRole('row').filter({ hasText: lead.nome }).click()
    await expect(vendedor.getByText(/^O cliente lê o que foi enviado/)).toBeVisible()
    await expect(vendedor.getByText(/^Veio do "Comparar escalas"/)).toBeHidden()
    // Written straight to the database while the proposal is open. The page must move from 5% to
    // 10% without a reload.
    await banco.atualizar(`${RAIZ}/propostas/${enviada.id}`, { descontoPct: 10 })
    await expect(vendedor.getByRole('combobox', { name: 'Desconto em percentual' })).toHaveText('10%')
    // A locator is looked up afresh by each assertion, so the same one can be required hidden now
    // and visible after the second sending.
    const aviso = vendedor.getByText('Pronta para enviar — o valor ficou congelado.')
    // O do primeiro envio ainda pode estar na tela.
    await expect(aviso).toBeHidden()
    await botao('Enviar de novo').click()
    await expect(aviso).toBeVisible()
  })

  await percurso.step('mudar um parâmetro comercial deixa os outros da empresa como estavam', async () => {
    // Amounts are in cents, with the separator placed before them: 77_00 is R$ 77,00. The list
    // serves first as the saved data and then as the expected result.
    const insumos = [
      { id: 'uniforme', nome: 'Uniforme', por: 'pessoa', mensalCentavos: 77_00 },
      { id: 'epi', nome: 'EPI', por: 'pessoa', mensalCentavos: 35_00 },
      { id: 'refeicao', nome: 'Refeição', por: 'pessoa', valorDiaCentavos: 36_50, dias: 22 },
    ]
    await banco.atualizar(`${RAIZ}/config/dp`, { comercial: { tributoPct: 11, insumos } })
    await botao('Propostas').click()
    await botao('Parâmetros comerciais').click()
    const janela = vendedor.getByRole('dialog', { name: 'Parâmetros comerciais' })
    const valores = janela.getByLabel(/^Por (mês|dia)$/)
    await expect(valores).toHaveCount(3)
    // Index 1 is the second row, EPI, which goes from 35,00 to 36,00.
    await valores.nth(1).fill('36,00')
    await janela.getByRole('button', { name: 'Salvar parâmetros' }).click()
    await expect(vendedor.getByText(/^Parâmetros salvos/)).toBeVisible()
    // Only this item changes in the expectation. Comparing the whole comercial object then catches
    // a save that drops tributoPct, or the days and daily value of the meal item.
    insumos[1]!.mensalCentavos = 36_00
    expect((await banco.ler<ParametrosDoDp>(`${RAIZ}/config/dp`))!.comercial).toEqual({ tributoPct: 11, insumos })
  })
})
