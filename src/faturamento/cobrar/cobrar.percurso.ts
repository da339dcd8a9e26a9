/*
 * Browser journeys through charging, run against a real server and a test mailbox. They cover
 * grouping invoices and receiving part of the money, the scheduled charging routine run twice, and
 * the reach of the receive button on a small screen. The first two write their own client and
 * invoices before opening the page, and then check both the screen and the letters sent.
 */
import type { ServidorProprio } from '@ferramentas/base/servidorProprio'
import { assentar } from '@ferramentas/percursos/assentar'
import { percursoComCorreio } from '@ferramentas/percursos/correio'
import { RAIZ } from '@ferramentas/percursos/percurso'
import type { SmtpDeTeste } from '@nuvem/servidor/correio/paraTestes'
import { expect } from '@playwright/test'
import { VIGILANCIA } from '@/cadastro/demonstracao/empresas'
import { somarDias } from '@/data/calendario/dias'

const HOJE = '2026-11-30'
const EMAIL = 'contas@mirante.example'

/**
 * Narrows the mailbox to this client, so the counts below do not depend on letters to others.
 */
const doCliente = ({ cartas }: SmtpDeTeste) => cartas.filter(({ para }) => para.includes(EMAIL))

// The clock is fixed on `HOJE`, which keeps the days overdue of the seeded invoices exact.
percursoComCorreio.use({ agora: `${HOJE} 18:00` })

/**
 * Writes one client and one invoice of R$ 1.000,00 for each entry, numbered from 9000 in the order
 * given. Each entry is how many days ago the invoice fell due: 20 gives 2026-11-10.
 */
async function clienteDevendo({ meios: { banco } }: ServidorProprio, diasDeAtraso: readonly number[]) {
  await banco.gravar(`${RAIZ}/clientes/mirante`, { nome: 'Edifício Mirante', cnpj: '', email: EMAIL })
  for (const [i, dias] of diasDeAtraso.entries())
    await banco.gravar(`${RAIZ}/faturas/mirante-${i}`, {
      numero: `900${i}`,
      status: 'Emitida',
      clienteId: 'mirante',
      empresaId: VIGILANCIA,
      valorCentavos: 1000_00,
      competencia: '2026-10',
      dataEmissao: '2026-11-01',
      dataVencimento: somarDias(HOJE, -dias),
    })
}

percursoComCorreio(
  'três faturas vão juntas com um Pix; o pagamento parcial quita a mais antiga',
  async ({ abrir, servidor, smtp }) => {
    // The oldest invoice is deliberately the second, 9001, so paying by due date gives a different
    // result from paying by number. The order must be 9001, 9002, 9000.
    await clienteDevendo(servidor, [5, 20, 10])
    const pagina = await abrir('financeiro', '/app/cobrancas-agrupadas')
    await pagina.getByRole('button', { name: 'Juntar faturas' }).click()
    await pagina.getByRole('combobox', { name: 'Quem paga' }).click()
    await pagina.getByRole('option', { name: 'Edifício Mirante' }).click()
    await pagina.getByLabel('Vencimento da cobrança').fill('10/12/2026')
    await pagina.getByRole('button', { name: 'Juntar', exact: true }).click()

    await pagina.getByRole('button', { name: 'Mandar ao pagador' }).click()
    await expect(pagina.getByText('enviada para co***@mirante.example (capa + 3 fatura(s)).')).toBeVisible({
      timeout: 40_000,
    })
    const cartas = doCliente(smtp)
    // One letter with four attachments: the cover and the three invoices.
    expect(cartas.map(({ anexos }) => anexos.length)).toEqual([4])
    // A single match means a single Pix code in the text, and its amount is the sum of the three
    // invoices, 3000.00.
    expect(cartas[0]!.texto.match(/^000201.*/gm)).toEqual([expect.stringContaining('54073000.00')])

    await pagina.getByRole('button', { name: 'Receber', exact: true }).click()
    // Of the 1.250,00 received, 50,00 is interest and 1.200,00 pays principal: 1.000,00 settles
    // 9001 and 200,00 goes to 9002, leaving 800,00. Nothing reaches 9000.
    await pagina.getByLabel('Juros e multa').fill('50,00')
    await pagina.getByLabel('Valor recebido').fill('1.250,00')
    await pagina.getByRole('button', { name: 'Dar baixa' }).click()
    await expect(
      pagina.getByText(
        'Recebimento distribuído: 9001: R$ 1.000,00 + R$ 50,00 de juros/multa → quitada · 9002: R$ 200,00 → falta R$ 800,00',
      ),
    ).toBeVisible()

    await pagina.getByRole('button', { name: 'Desfazer', exact: true }).click()
    // The reason is long enough to pass the length check, so the refusal that follows can only
    // come from the money received.
    await pagina.getByLabel('Motivo').fill('O cliente quer pagar separado')
    await pagina.getByRole('button', { name: 'Desfazer a cobrança' }).click()
    await expect(pagina.getByText('Já entrou dinheiro por esta cobrança (fatura 9001').first()).toBeVisible()
  },
)

percursoComCorreio(
  'a régua manda a etapa da vez uma vez só, ainda que rode duas',
  async ({ abrir, servidor, smtp }) => {
    await clienteDevendo(servidor, [3])
    const pagina = await abrir('financeiro', '/app/faturas')
    await pagina.getByRole('button', { name: 'Régua de cobrança: desligada' }).click()
    // Waits until the window shows a named schedule before saving.
    await expect(pagina.getByLabel('Nome')).toHaveValue('Órgãos públicos')
    await pagina.getByRole('button', { name: 'Salvar e ligar' }).click()
    await expect(pagina.getByText('Régua ligada — as cobranças saem de segunda a sábado, às 8h05.')).toBeVisible()

    // The second run finds the step already recorded. `toMatchObject` on an array also compares
    // its length, so a repeated letter would fail the test.
    await servidor.meios.rotinas.rodar('reguaDeCobranca', 'demonstracao')
    await servidor.meios.rotinas.rodar('reguaDeCobranca', 'demonstracao')
    expect(doCliente(smtp)).toMatchObject([{ assunto: expect.stringContaining('Cobrança de atraso: fatura 9000') }])
  },
)

percursoComCorreio(
  'em Contas a Receber, num computador pequeno, "Receber" recebe em qualquer ponto, e não abre o menu do lado',
  async ({ abrir }) => {
    const pagina = await abrir('financeiro', '/app/faturas', { viewport: { width: 1280, height: 800 } })
    const receber = pagina.getByRole('button', { name: 'Receber', exact: true }).first()
    await receber.waitFor()
    // The page has to settle first, or the measured box could be out of date when the click comes.
    await assentar(pagina)
    const { width, height } = (await receber.boundingBox())!
    // Clicks 4 pixels inside the bottom right corner, where a neighbour overlapping the button
    // would catch the click. The centre, which Playwright uses by default, would not show that.
    await receber.click({ position: { x: width - 4, y: height - 4 } })
    await expect(pagina.getByRole('dialog')).toContainText('Dar baixa')
  },
)
