/*
 * Walks through the financial reports in a browser with Playwright, checking that figures agree
 * between screens. The first walk compares a client's statement with the invoice list and sends it
 * by e-mail to a test mailbox. The second compares the ABC curve total with the net revenue of the
 * income statement, and sees the warning when no mail is configured. numeroDe reads the indicators
 * and mandarPorEmail fills in the sending dialog, both shared by the two walks.
 */
import { assentar } from '@ferramentas/percursos/assentar'
import { percursoComCorreio } from '@ferramentas/percursos/correio'
import { escolher } from '@ferramentas/percursos/gestos'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect, type Page } from '@playwright/test'
import { enderecoNaCentral } from '@/faturamento/central/enderecos'

// The clock is fixed because the labels depend on it: the statement's indicator is looked up as
// "Saldo em 30/11/2026", and "Este ano" must mean the same year on each run.
percurso.use({ agora: '2026-11-30 18:00' })

const EMAIL = 'contas@cliente.example'

async function numeroDe(pagina: Page, rotulo: string) {
  const indicador = pagina.locator(`[data-indicador="${rotulo}"]`)
  await indicador.waitFor()
  // O do filtro de antes fica à vista até a conta nova estar pronta.
  await assentar(pagina)
  // Takes just the figure, such as "12.345,67", without currency or sign, so that it can be
  // searched for inside other texts. With no amount in the indicator, the match is null and the
  // walk stops here.
  return /[\d.]+,\d\d/.exec(await indicador.innerText())![0]
}

/**
 * Ends at the click on send; what happens next is up to each walk, delivery in one and a warning
 * in the other.
 */
async function mandarPorEmail(pagina: Page) {
  await pagina.getByRole('button', { name: 'Enviar por e-mail' }).click()
  await pagina.getByRole('dialog').getByLabel('Para').fill(EMAIL)
  await pagina.getByRole('button', { name: 'Enviar', exact: true }).click()
}

percursoComCorreio(
  'o extrato termina no saldo da lista de faturas, e vai por e-mail',
  async ({ abrir, servidor, smtp }) => {
    // Reads straight from the test database, so the client and its name come from the stored data
    // instead of being repeated here.
    const ler = async (caminho: string) =>
      (await servidor.meios.banco.ler<Record<string, string>>(`${RAIZ}/${caminho}`))!
    const { clienteId: cliente } = await ler('contratos/contrato-04')
    // The list opens on its own page, already filtered by the same client, and stays open for the
    // comparison further down.
    const lista = await abrir('financeiro', enderecoNaCentral({ aba: 'faturas', filtros: { cliente } }))
    const pagina = await abrir('financeiro', '/app/relatorios-financeiros?aba=extrato')
    await escolher(pagina, 'Cliente', (await ler(`clientes/${cliente}`)).nome!)
    const saldo = await numeroDe(pagina, 'Saldo em 30/11/2026')
    // A zero balance would let the comparisons below pass without proving much, since "0,00" is
    // also part of "10,00".
    expect(saldo).not.toBe('0,00')
    await expect(
      pagina
        .getByRole('row', { name: /Saldo final/ })
        .getByRole('cell')
        .last(),
    ).toContainText(saldo)
    await expect(lista.locator('[data-indicador="Saldo em aberto"]')).toContainText(saldo)

    await mandarPorEmail(pagina)
    await pagina.getByText('Enviado para').waitFor()
    // Looks for the message by recipient, after the screen has confirmed the sending; before that
    // it might not have arrived yet.
    const [carta] = smtp.cartas.filter(({ para }) => para.includes(EMAIL))
    // A PDF begins with these five bytes, so the check proves the kind of attachment, not its
    // content.
    expect(new TextDecoder().decode(carta!.anexos[0]!.bytes.subarray(0, 5))).toBe('%PDF-')
  },
)

percurso('o total da curva ABC é a receita líquida da DRE; sem correio, o envio avisa', async ({ abrir }) => {
  const pagina = await abrir('financeiro', '/app/relatorios-financeiros?aba=abc')
  await pagina.getByRole('radio', { name: 'Este ano' }).click()
  // The total is kept before leaving the curve, as its indicator belongs to that tab.
  const total = await numeroDe(pagina, 'Total')
  await mandarPorEmail(pagina)
  await expect(pagina.getByRole('dialog').getByRole('alert')).toContainText('Ainda não há e-mail por onde mandar.')
  // The recipient is already typed, so cancelling asks for confirmation; both clicks are needed to
  // get back to the tabs.
  await pagina.getByRole('button', { name: 'Cancelar' }).click()
  await pagina.getByRole('button', { name: 'Sair sem salvar' }).click()

  await pagina.getByRole('radio', { name: 'DRE comparativa' }).click()
  // The comparison holds when both reports cover the same period, hence "Este ano" here as well.
  await pagina.getByRole('link', { name: /^Este ano/ }).click()
  await expect(pagina.getByRole('row', { name: /Receita líquida/ })).toContainText(total)
})
