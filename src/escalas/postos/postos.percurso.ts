/*
 * Walks through the life of a post in the browser, checking both the screen and what ends up in
 * the database. HR creates the post, takes one person from a contract that another post already
 * fills, and changes the risk twice. Operations then looks up a post's team and saves the new
 * post, within what that role may change. The steps build on one another: later checks depend on
 * the post, the contract and the dates set earlier. The clock is fixed, because the expected dates
 * are written out in full.
 */
import { escolher, navegar } from '@ferramentas/percursos/gestos'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { atualizarDocumento, documentoPorCaminho } from '@nuvem/cliente/banco'
import { expect } from '@playwright/test'
import type { Cliente } from '@/cadastro/tipos'
import { somaDe } from '@/data/empresa/somaDe'
import type { Contrato } from '@/faturamento/tipos'
import type { Posto } from '../tipos'

// Em Greenwich já é o ano seguinte.
percurso.use({ agora: '2026-12-31 23:30' })

percurso(
  'o RH cria um posto, puxa o efetivo e muda o risco a partir de um dia',
  async ({ abrir, servidor, nuvemDe }) => {
    // Client and contract come from the seeded data, so names, numbers and quantities are read
    // from there instead of being repeated here.
    const { banco } = servidor.meios
    const contrato = (await banco.ler<Contrato>(`${RAIZ}/contratos/contrato-01`))!
    const cliente = (await banco.ler<Cliente>(`${RAIZ}/clientes/${contrato.clienteId}`))!
    const rh = await abrir('rh', '/app/postos')
    const botao = (name: string | RegExp) => rh.getByRole('button', { name, exact: true })

    // The first attempt has just a name, to see the form refuse a post without a client; the same
    // form is then completed and sent again.
    await botao('Novo posto').click()
    await rh.getByLabel('Nome do posto').fill('Almoxarifado Leste')
    await botao('Criar posto').click()
    await rh.getByText('Vincule o posto a um cliente.').first().waitFor()
    await escolher(rh, 'Cliente', cliente.nome)
    await rh.getByRole('combobox', { name: 'Contrato' }).click()
    await rh.getByRole('option', { name: contrato.numero }).click()
    // The click on the map places the fence; the radius typed next is checked later in `geo`.
    await rh.locator('.leaflet-container').click()
    await rh.getByLabel('Raio da cerca').fill('150')
    // The spaces around the street are deliberate: the stored address is expected without them.
    await rh.getByLabel('Rua', { exact: true }).fill(' Rua do Porto ')
    await rh.getByLabel('Insalubridade (%)').fill('20')
    await botao('Criar posto').click()
    await rh.getByText('Posto criado!').waitFor()

    // O contrato já tem outro posto, que espera toda a gente dele: a pergunta abre sozinha, com a equipe do posto novo.
    const [linha] = contrato.funcoes!
    const quemFica = rh.getByRole('dialog', { name: 'Quem fica em Almoxarifado Leste' })
    const quantos = quemFica.getByLabel(`${linha!.funcao} · ${linha!.escala}`).first()
    // One more than the contract has must be refused with a message, leaving the dialog open for
    // the next attempt.
    await quantos.fill(String(linha!.quantidade + 1))
    await quemFica.getByRole('button', { name: 'Salvar' }).click()
    await quemFica.getByText(`O contrato tem ${linha!.quantidade}.`).waitFor()
    // Taking one person leaves the other post with the contract's quantity minus one, and the
    // dialog must say so before saving.
    await quantos.fill('1')
    await quemFica.getByText(`fica com ${linha!.quantidade - 1}.`).waitFor()
    await quemFica.getByRole('textbox', { name: 'Mudou a partir de' }).fill('31/12/2026')
    await quemFica.getByRole('button', { name: 'Salvar' }).click()
    await rh.getByText(`Previstos puxados do contrato ${contrato.numero}.`).waitFor()
    await expect(rh.getByText(/ 0\/\d+ · faltam \d+/).first()).toBeVisible()
    await rh.keyboard.press('Escape')

    // The 40% starts on 1 December; the 50% has no date and so starts today, the 31st.
    // Integer-like keys are walked in ascending order, so 40 is saved before 50, which the history
    // below relies on.
    for (const [pct, desde] of Object.entries({ 40: '01/12/2026', 50: '' })) {
      await botao('Almoxarifado Leste').click()
      await rh.getByLabel('Insalubridade (%)').fill(pct)
      await rh.getByLabel('O risco novo vale a partir de').fill(desde)
      await botao('Salvar').click()
      await expect(rh.getByRole('dialog')).toBeHidden()
    }

    const [posto] = await banco.buscar<Posto>(`${RAIZ}/postos`, { filtros: [['nome', '==', 'Almoxarifado Leste']] })
    expect(posto).toMatchObject({
      geo: { raioM: 150 },
      endereco: { logradouro: 'Rua do Porto' },
      previstos: [{ ...linha, quantidade: 1 }],
    })
    // The person given to the new post must have left the other one: the posts of the contract
    // still add up to what the contract has.
    const daquele = await banco.buscar<Posto>(`${RAIZ}/postos`, { filtros: [['contratoId', '==', contrato.id]] })
    const esperados = daquele.flatMap(({ previstos = [] }) => previstos.map(({ quantidade }) => quantidade))
    expect(somaDe(esperados, n => n)).toBe(somaDe(contrato.funcoes!, ({ quantidade }) => quantidade))
    // Polled, since the risk lives in a separate document and may not be there at the first read.
    // Each version ends the day before the next begins: 20% on 30 November, 40% on 30 December. A
    // 50% starting on 1 January would mean the day was taken from Greenwich.
    await expect
      .poll(() => banco.ler(`${RAIZ}/postos_risco/${posto!.id}`))
      .toMatchObject({
        insalubridadePct: 50,
        vigenteDe: '2026-12-31',
        historico: [
          { insalubridadePct: 20, vigenteAte: '2026-11-30' },
          { insalubridadePct: 40, vigenteDe: '2026-12-01', vigenteAte: '2026-12-30' },
        ],
      })

    // A equipe é a do contrato: quem está lá hoje, diz o dia do posto.
    const operacional = await abrir('operacoes', '/app/dashboard')
    const busca = operacional.getByRole('combobox', { name: 'Buscar no sistema' })
    await busca.fill('Estacionamento')
    await operacional.getByRole('option', { name: /^Estacionamento/ }).waitFor()
    await busca.press('Enter')
    await operacional.getByRole('button', { name: 'Ver a equipe de Estacionamento' }).click()
    await operacional.getByRole('link', { name: 'Hoje neste posto' }).click()
    await expect(operacional.getByRole('dialog', { name: 'Estacionamento' })).toContainText('quinta, 31/12/2026')
    await navegar(operacional, '/app/postos')
    // Operations can open and save the post, but the holiday field, which belongs to payroll, is
    // locked.
    await operacional.getByRole('button', { name: 'Almoxarifado Leste', exact: true }).click()
    await expect(operacional.getByLabel('O posto fecha nos feriados')).toBeDisabled()
    await operacional.getByRole('button', { name: 'Salvar' }).click()
    await operacional.getByText('Posto atualizado!').waitFor()
    // The same change sent straight to the database, without the screen, must be refused too: the
    // disabled field alone would not prove the rule.
    const semTela = documentoPorCaminho((await nuvemDe('operacoes')).banco, `${RAIZ}/postos/${posto!.id}`)
    await expect(atualizarDocumento(semTela, { fechaNoFeriado: true })).rejects.toMatchObject({
      code: 'permission-denied',
    })
  },
)
