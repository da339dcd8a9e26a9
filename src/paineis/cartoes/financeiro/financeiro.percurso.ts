/*
 * Walks the finance dashboard end to end: it prepares the data on the server, reads the amounts
 * shown by four cards, then follows the links of three of them and expects the same amounts on the
 * screens they open. It finishes with access, checking that another profile is refused the
 * underlying collections and that an admin sees the restriction when adding a card for that role.
 * The order matters, because the data must exist before the page opens and the card values must be
 * read before the first navigation leaves the dashboard.
 */
import { navegar } from '@ferramentas/percursos/gestos'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { colecaoPorCaminho, consulta, lerConsulta } from '@nuvem/cliente/banco'
import { expect, type Locator } from '@playwright/test'
import { centavosDoTexto } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { FaturaDeEvento } from '@/eventos/tiposDaNoite'
import type { Fatura } from '@/faturamento/tipos'
import type { PecaDoPainel } from '../../quadro/tipos'

// The last day of November, so October, the month whose invoice is deleted below, is already over.
percurso.use({ agora: '2026-11-30 18:00' })

/**
 * Accepts a hyphen or the typographic minus, and demands two decimals, so a shortened amount does
 * not match.
 */
const EM_REAIS = /[-−]?\s?R\$\s?[\d.]+,\d\d/
/**
 * Gives only the first amount in the element, or an empty string when there is none.
 */
const valorEm = async (lugar: Locator): Promise<string> =>
  EM_REAIS.exec((await lugar.textContent()) ?? '')?.[0].trim() ?? ''

percurso(
  'a cobrança, o caixa e a margem do painel são os das telas que eles abrem, e só de quem cuida do dinheiro',
  async ({ abrir, servidor, nuvemDe }) => {
    const CARTOES = ['quem-cobrar', 'a-faturar', 'saldo-em-caixa', 'margem-por-cliente']
    const geral: PecaDoPainel[] = CARTOES.map(id => ({ id, largura: 'metade', altura: 'auto', secao: 'Dinheiro' }))
    const doServidor = servidor.meios.banco
    await doServidor.gravar(`${RAIZ}/config/painel`, { arranjo: { geral, papeis: {} } })
    // Removing one recurring October invoice leaves a contract month unbilled, which gives
    // "a-faturar" something to show.
    const [porFaturar] = await doServidor.buscar<Fatura>(`${RAIZ}/faturas`, {
      filtros: [
        ['competencia', '==', '2026-10'],
        ['origem', '==', 'recorrencia'],
      ],
    })
    await doServidor.apagar(`${RAIZ}/faturas/${porFaturar!.id}`)
    const [doEvento] = await doServidor.buscar<FaturaDeEvento>(`${RAIZ}/eventos_faturas`, {
      filtros: [['status', '==', 'paga']],
    })
    // All three fields change together: a paid event invoice goes back to issued with nothing
    // received, so event money enters the amount to collect.
    const porReceber = { status: 'emitida', valorPagoCentavos: 0, recebimentos: [] } as const
    await doServidor.atualizar(`${RAIZ}/eventos_faturas/${doEvento!.id}`, porReceber)
    const pagina = await abrir('financeiro', '/app/dashboard')
    const cartao = (id: string) => pagina.locator(`[data-bloco="${id}"]`)
    const cliente = cartao('margem-por-cliente').locator('li').first()
    await expect(cliente).toContainText('R$')
    // textContent does not wait for a value to appear, so the retrying assertions must pass before
    // any amount is read.
    for (const id of CARTOES) await expect(cartao(id)).toContainText('R$')
    const aCobrar = centavosDoTexto(await valorEm(cartao('quem-cobrar')))
    // The card's note states which part of its total comes from events; it is read apart to be
    // subtracted later.
    const dosEventos = centavosDoTexto(await valorEm(cartao('quem-cobrar').getByText('são dos eventos')))
    const aFaturar = await valorEm(cartao('a-faturar'))
    const emCaixa = await valorEm(cartao('saldo-em-caixa'))
    const margem = await valorEm(cliente)
    const nome = (await cliente.locator('[title]').getAttribute('title'))!

    // Climbs two ancestors from the label to reach the block that also holds its value.
    const indicador = (rotulo: string) => pagina.getByText(rotulo, { exact: true }).first().locator('xpath=../..')
    await cartao('quem-cobrar').getByRole('link').click()
    await expect(pagina.getByText('ainda sem a fatura de 10/2026')).toContainText(aFaturar)
    await pagina.getByRole('radio', { name: 'Recebimentos e atraso' }).click()
    // This screen leaves event invoices out, so a card showing R$ 1.500,00 with R$ 300,00 from
    // events must match R$ 1.200,00 here.
    await expect(indicador('Vencido')).toContainText(formatarCentavos(aCobrar - dosEventos))
    await navegar(pagina, '/app/dashboard')
    await cartao('saldo-em-caixa').getByRole('link').click()
    await expect(indicador('No fluxo de caixa')).toContainText(emCaixa)
    await navegar(pagina, '/app/dashboard')
    await cartao('margem-por-cliente').getByRole('link').click()
    await expect(pagina.getByRole('row', { name: nome }).filter({ hasText: '%' }).first()).toContainText(margem)

    const { banco } = await nuvemDe('operacoes')
    // Reads the collections directly, so the refusal has to come from the database and not from a
    // hidden card.
    for (const colecao of ['faturas', 'contas_financeiras', 'despesas', 'planilhas_custo'])
      await expect(lerConsulta(consulta(colecaoPorCaminho(banco, `${RAIZ}/${colecao}`)))).rejects.toMatchObject({
        code: 'permission-denied',
      })
    const admin = await abrir('admin', '/app/painel-inicial')
    await admin.getByRole('radio', { name: 'Operacional' }).click()
    await admin.getByRole('button', { name: 'Dar a Operacional um painel próprio' }).click()
    await admin.locator('[data-peca="quem-cobrar"]').click()
    await expect(admin.getByText('Os dados deste cartão são só de Admin e Financeiro.').first()).toBeAttached()
  },
)
