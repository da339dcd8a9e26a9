/*
 * Drives the equipment screens in a real browser against the demonstration data, in two
 * independent journeys. The first follows one radio through signed delivery, repair and return,
 * then dismisses its holder and looks for it among the pendencies. The second explains a shortage
 * at one posto, then issues a custody paper at another and checks that a reprint still says the
 * same after the data beneath it changes. Steps depend on the ones before them, so their order
 * matters.
 */
import { navegar, riscar } from '@ferramentas/percursos/gestos'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { SEMPRE } from '@nuvem/comum/anteriores'
import { expect, type Page } from '@playwright/test'
import { VIGILANCIA } from '@/cadastro/demonstracao/empresas'
import type { Funcionario } from '@/cadastro/tipos'
import type { Posto } from '@/escalas/tipos'
import type { Ativo } from '../tipos'

/**
 * A dialog may repeat the name of a button on the page beneath it; last() takes the one latest in
 * the document.
 */
const botao = (pagina: Page, nome: string | RegExp) => pagina.getByRole('button', { name: nome }).last()
const janela = (pagina: Page, nome: string) => pagina.getByRole('dialog', { name: nome })

async function fazer(pagina: Page, acao: string) {
  await botao(pagina, 'Outras ações').click()
  await pagina.getByRole('menuitem', { name: acao }).click()
}

percurso('um rádio se entrega com termo, vai a conserto e volta com o custo', async ({ abrir, servidor }) => {
  const { banco } = servidor.meios
  const equipe = await banco.buscar<Funcionario>(`${RAIZ}/funcionarios`, { filtros: [['status', '==', 'Ativo']] })
  const quemRecebe = equipe.find(({ id }) => id.startsWith('pessoa-1'))!
  // Reads the database on each call, which lets the poll further down see fresh values.
  const radio = async () => (await banco.ler<Ativo>(`${RAIZ}/ativos/bem-0014`))!

  // É o endereço que a etiqueta diz.
  const pagina = await abrir('operacoes', '/app/equipamentos?bem=bem-0014')
  await botao(pagina, 'Entregar a alguém').click()
  const entrega = janela(pagina, 'Entregar a alguém')
  await entrega.getByRole('combobox', { name: 'Quem recebe' }).fill(quemRecebe.nome)
  await pagina.getByRole('option', { name: quemRecebe.nome }).first().click()
  // No signature exists yet at this first click; the signing step comes next, and the second
  // Registrar is the one that opens the paper.
  await botao(pagina, 'Registrar').click()
  await botao(pagina, 'Assinar na tela').click()
  await riscar(pagina.locator('canvas').last())
  await botao(pagina, 'Confirmar assinatura').click()
  // The wait for the popup starts before the click. Waiting afterwards could miss a window that
  // had already opened.
  const [termo] = await Promise.all([pagina.waitForEvent('popup'), botao(pagina, 'Registrar').click()])
  await expect(termo.getByText('Termo de responsabilidade').first()).toBeVisible()
  await termo.close()
  await expect(pagina.getByText('Entrega · termo assinado')).toBeVisible()
  await expect(pagina.getByText(`Com ${quemRecebe.nome}`, { exact: true })).toBeVisible()
  // A second copy is printed from the recorded event, so the signature must come from what was
  // stored and not from the form.
  const [outraVia] = await Promise.all([pagina.waitForEvent('popup'), botao(pagina, 'Imprimir o termo').click()])
  await expect(outraVia.getByRole('img', { name: /assinatura/i }).first()).toBeVisible()
  await outraVia.close()

  await fazer(pagina, 'Mandar para conserto')
  const ida = janela(pagina, 'Mandar para conserto')
  await ida.getByRole('combobox', { name: 'Assistência' }).fill('Casa do Rádio')
  await ida.getByLabel('Defeito').fill('Não transmite')
  await botao(pagina, 'Registrar').click()
  // Sent today and with no promised date, the bem shows 0 days and a request for a deadline.
  await expect(pagina.getByText('Há 0 dia(s) na Casa do Rádio — ninguém prometeu data. Peça um prazo.')).toBeVisible()

  await botao(pagina, 'Voltou do conserto').click()
  await janela(pagina, 'Voltou do conserto').getByLabel('Quanto a assistência cobrou').fill('90,00')
  await botao(pagina, 'Registrar').click()
  await expect(pagina.getByText('Voltou da manutenção')).toBeVisible()
  // The cost reaches the bem some time after the screen responds, hence the poll. The typed 90,00
  // must arrive as 9000 cents, with the radio back with the same person and the termo still
  // signed.
  await expect
    .poll(radio)
    .toMatchObject({ posseId: quemRecebe.id, termoAssinado: true, custoManutencaoCentavos: 90_00 })

  // Changed straight in the database, without returning the radio, so that the bem is left with
  // someone who has gone.
  await banco.atualizar(`${RAIZ}/funcionarios/${quemRecebe.id}`, { status: 'Desligado', desligamentoEm: '2020-01-31' })
  await navegar(pagina, '/app/equipamentos?aba=pendencias')
  await pagina.getByRole('button', { name: 'Ver bens', description: 'Com quem já saiu' }).click()
  await expect(pagina.getByText('PAT-0014 · Rádio HT')).toBeVisible()
})

percurso('uma falta se explica, e a custódia reimpressa diz o que disse quando saiu', async ({ abrir, servidor }) => {
  const pagina = await abrir('operacoes', '/app/equipamentos?aba=postos')
  await pagina.getByText('Portaria Principal').click()
  const falta = pagina.getByTitle('Explicar esta falta')
  // Two of four radios are present; the two missing split into one already justified and one not,
  // and the latter is what gets explained next.
  await expect(falta).toContainText(/Rádio HT 2\/4 · 1 justificado até .* · 1 sem justificativa/)
  await falta.click()
  await botao(pagina, 'Explicar').click()
  await expect(falta).toContainText('(não é "tem")')
  await expect(janela(pagina, 'Falta Rádio HT')).toBeHidden()
  await botao(pagina, 'Fechar').click()

  await pagina.getByText('Garagem').click()
  await botao(pagina, 'Emitir custódia').click()
  // Takes a function rather than a started click, so the popup wait is in place first. It reads
  // just the brand and the table rows, and those are what the two copies are compared on.
  const escrito = async (abrirPapel: () => Promise<void>) => {
    const [papel] = await Promise.all([pagina.waitForEvent('popup'), abrirPapel()])
    await expect(papel.getByText('Geladeira')).toBeVisible()
    const lido = await papel.locator('.topo .marca, .dados tbody').allInnerTexts()
    await papel.close()
    return lido
  }
  const emitido = await escrito(() => botao(pagina, 'Emitir').click())
  expect(emitido[0]).toContain('Maré Clara')
  const { banco } = servidor.meios
  const [garagem] = await banco.buscar<Posto>(`${RAIZ}/postos`, { filtros: [['nome', '==', 'Garagem']] })
  // Puts the posto's contract under another company, which would alter the brand on a paper built
  // from current data.
  await banco.atualizar(`${RAIZ}/contratos/${garagem!.contratoId}`, { empresaId: VIGILANCIA, valeDesde: SEMPRE })
  // Moving the fridge out changes the second thing the paper shows, its rows.
  await pagina.getByRole('button', { name: /· Geladeira$/ }).click()
  await botao(pagina, 'Mudar de lugar').click()
  const mudanca = janela(pagina, 'Mudar de lugar')
  await mudanca.getByRole('combobox', { name: 'Para onde' }).click()
  await pagina.getByRole('option', { name: 'Almoxarifado' }).click()
  await botao(pagina, 'Registrar').click()
  await expect(mudanca).toBeHidden()
  await botao(pagina, 'Fechar').click()
  await expect(pagina.getByRole('button', { name: /· Geladeira$/ })).toBeHidden()
  // Both the company and the contents have changed by now, yet the reprint must equal the first
  // issue.
  expect(await escrito(() => botao(pagina, 'Reimprimir').click())).toEqual(emitido)
})
