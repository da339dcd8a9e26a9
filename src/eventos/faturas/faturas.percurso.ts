/*
 * Walks a browser through one night: the house signs, gets the invoice by mail, pays part, sees
 * the rest charged on its page, and after a cancellation signs again. The steps depend on their
 * order, since the invoice read after the first letter gives the number, total and issuer used
 * later. Financeiro and the house have separate pages over one server, and work that follows a
 * signature is awaited by polling.
 */
import { percursoComCorreio } from '@ferramentas/percursos/correio'
import { escolher } from '@ferramentas/percursos/gestos'
import { CELULAR, RAIZ } from '@ferramentas/percursos/percurso'
import { noServidor } from '@nuvem/cliente/funcoes'
import { expect } from '@playwright/test'
import type { ClienteDeEvento } from '@/cadastro/clienteDeEvento'
import { assinarPelaCasa } from '../termo/paraPercursos'
import type { Evento } from '../tipos'
import type { FaturaDeEvento } from '../tiposDaNoite'

const percurso = percursoComCorreio.extend({
  // Placed after the spread so that this address holds whatever smtp.variaveis brings.
  variaveis: async ({ smtp }, usar) => usar({ ...smtp.variaveis, ENDERECO_PUBLICO: 'https://sistema.example' }),
})

// No começo de um mês ainda não há noites por cobrar.
percurso.use({ agora: '2026-11-30 18:00' })

percurso(
  'a casa assina o termo e recebe a fatura; com parte paga, a página dela cobra o resto; cancelada, a noite se corrige e se cobra de novo',
  async ({ abrir, servidor, smtp, nuvemDe }) => {
    const { banco } = servidor.meios
    const noites = await banco.buscar<Evento>(`${RAIZ}/eventos`, {
      filtros: [['status', '==', 'Encerrado']],
      ordem: [['data', 'desc']],
    })
    // As últimas ainda não foram cobradas.
    const noite = noites.find(({ assinaturaLocal, clienteId }) => !assinaturaLocal && clienteId)!
    // This setting is why the letter is later expected to have two attachments, and the address is
    // what carta searches for.
    await banco.mesclar(`${RAIZ}/eventos_clientes/${noite.clienteId}`, {
      email: 'gerente@casa.example',
      envioDaFatura: 'fatura_e_termo',
    } satisfies Partial<ClienteDeEvento>)
    const acaoDoTermo = noServidor<typeof import('../termo/servidor/acaoDoTermo.funcao')>('acaoDoTermo', {
      nuvem: await nuvemDe('admin'),
    })
    const abrirTermo = async () => {
      const { token } = await acaoDoTermo({ eventoId: noite.id, pedido: { acao: 'linkDaCasa' } })
      return abrir('ninguem', `/termo/demonstracao/${noite.id}/${token}`, CELULAR)
    }
    // No status filter: after the second signing it has to return the cancelled invoice as well as
    // the new one.
    const daNoite = () =>
      banco.buscar<FaturaDeEvento>(`${RAIZ}/eventos_faturas`, { filtros: [['eventoIds', 'array-contains', noite.id]] })
    // Undefined until a matching letter arrives, which is what the poll waits on; findLast takes
    // the newest.
    const carta = () =>
      smtp.cartas.findLast(
        ({ para, texto }) => para.includes('gerente@casa.example') && texto.includes('/fatura-evento/'),
      )

    await assinarPelaCasa(await abrirTermo())
    await expect.poll(carta, { timeout: 30_000 }).toBeTruthy()
    expect(carta()!.anexos).toHaveLength(2)
    const [fatura] = await daNoite()

    const financeiro = await abrir('financeiro', '/app/eventos-financeiro?secao=faturas')
    // O formulário abre com o que está guardado: vazio, salvar apagaria a empresa que emite.
    await financeiro.getByRole('button', { name: 'Dados de cobrança' }).click()
    await expect(financeiro.getByLabel('Empresa que emite')).toHaveText(fatura!.emissor.nome)
    await financeiro.getByRole('dialog').getByRole('button', { name: 'Cancelar' }).click()

    const faturadas = await banco.buscar<FaturaDeEvento>(`${RAIZ}/eventos_faturas`)
    // Nights of cancelled invoices count too, and so does the one just signed, so outra is a night
    // no stored invoice mentions.
    const cobradas = new Set(faturadas.flatMap(({ eventoIds }) => eventoIds))
    const outra = noites.find(({ id, clienteId }) => clienteId && !cobradas.has(id))!
    const contratante = await banco.ler<ClienteDeEvento>(`${RAIZ}/eventos_clientes/${outra.clienteId}`)
    await financeiro.getByRole('button', { name: 'Emitir fatura' }).click()
    await escolher(financeiro, 'Contratante', contratante!.nome)
    await financeiro.getByLabel('Como pagar').fill('Pix ou boleto, até o vencimento.')
    await financeiro.getByRole('button', { name: 'Emitir a fatura' }).click()
    await expect(financeiro.getByText(/^Fatura EV-\S+ emitida — /)).toBeVisible()
    // The text typed for one invoice must also end up in the shared settings; polling allows for
    // that write landing late.
    await expect
      .poll(() => banco.ler(`${RAIZ}/config/faturamento`))
      .toMatchObject({ instrucoesPagamento: 'Pix ou boleto, até o vencimento.' })

    const agir = async (acao: string) => {
      await financeiro.getByRole('button', { name: `Ações da fatura ${fatura!.numero}` }).click()
      await financeiro.getByRole('menuitem', { name: acao }).click()
    }
    await agir('Dar baixa')
    await financeiro.getByLabel('Valor recebido').fill('100,00')
    await financeiro.getByRole('dialog').getByRole('button', { name: 'Dar baixa' }).click()
    await expect(financeiro.getByText(/^Recebimento parcial de R\$\s100,00 lançado/)).toBeVisible()

    // Just the path is taken from the letter, since its host is the made-up public address and not
    // the server under test.
    const casa = await abrir('ninguem', /\/fatura-evento\/\S+/.exec(carta()!.texto)![0], CELULAR)
    // With a total of 50_000 cents, 10_000 received leaves 400: the page shows 400,00 and the Pix
    // text carries 400.00, with a point.
    const falta = (fatura!.totalCentavos - 10_000) / 100
    await expect(casa.getByText(falta.toLocaleString('pt-BR', { minimumFractionDigits: 2 })).first()).toBeVisible()
    await expect(casa.getByText(/^000201/)).toContainText(falta.toFixed(2))
    // Listening starts before the click; a download that began earlier than the wait would be
    // missed.
    const chegada = casa.waitForEvent('download')
    await casa.getByRole('button', { name: 'Baixar em PDF' }).click()
    expect((await chegada).suggestedFilename()).toMatch(/^Fatura-EV-.*\.pdf$/)

    await agir('Cancelar')
    await financeiro.getByRole('dialog').getByRole('button', { name: 'Cancelar a fatura' }).click()
    await expect(financeiro.getByText(/os eventos voltaram para a fila de cobrança\.$/)).toBeVisible()
    // The signature is annulled with the invoice already cancelled, and abrirTermo then asks for a
    // link again.
    await acaoDoTermo({ eventoId: noite.id, pedido: { acao: 'anularDaCasa', motivo: 'Faltou uma pessoa' } })
    await assinarPelaCasa(await abrirTermo())
    // Sorted because the query sets no order.
    await expect
      .poll(async () => (await daNoite()).map(({ status }) => status).sort(), { timeout: 30_000 })
      .toEqual(['cancelada', 'emitida'])
  },
)
