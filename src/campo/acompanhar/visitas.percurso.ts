/*
 * Drives three parties through the life of one visit report: the office, the mail server and a
 * reader with no session. The office refuses a request to close a route, sends the report and
 * authorises an extra address. The reader then takes the link from the letter, proves the address
 * with a mailed code and opens the page, until the office disables the link. The steps share one
 * database and one mailbox, so each depends on what the earlier ones left there.
 */
import { percursoComCorreio } from '@ferramentas/percursos/correio'
import { CELULAR, RAIZ } from '@ferramentas/percursos/percurso'
import { expect, type Page } from '@playwright/test'
import type { Posto } from '@/escalas/tipos'
import type { ExecucaoVisita } from '../visitar/tipos'

const percurso = percursoComCorreio.extend({
  variaveis: async ({ smtp }, usar) => usar({ ...smtp.variaveis, ENDERECO_PUBLICO: 'https://sistema.example' }),
})
percurso.describe.configure({ timeout: 180_000 })

const ZELADOR = 'zelador@condominio.example'
const botao = (onde: Pick<Page, 'getByRole'>, name: string) => onde.getByRole('button', { name, exact: true })

percurso(
  'a central acompanha uma rota, devolve-a ao supervisor, e o cliente lê só a visita ao posto dele',
  async ({ abrir, servidor, smtp }) => {
    const { banco } = servidor.meios
    const pedidas = await banco.buscar<ExecucaoVisita>(`${RAIZ}/visitas_execucoes`, {
      filtros: [['status', '==', 'aguardando_aprovacao']],
    })
    // The scenario needs seeded data with a route awaiting approval whose closing request came
    // from 'app'; the first such route is used.
    const rota = pedidas.find(({ encerramento }) => encerramento?.origem === 'app')!
    // The names come in the order of `visitas`, so `faltava` is the third post, the one the
    // request must mention as missing.
    const [nome, outro, faltava] = await Promise.all(
      rota.visitas.map(async ({ postoId }) => (await banco.ler<Posto>(`${RAIZ}/postos/${postoId}`))!.nome),
    )

    // Quem não fez a rota lê o pedido e o recusa; o que o supervisor faz depois aparece na hora.
    const central = await abrir('operacoes', `/app/visitas?execucao=${rota.id}`)
    const pedido = central.getByRole('region', { name: 'Pedido de encerramento' })
    await expect(pedido).toContainText(faltava!)
    await botao(pedido, 'Recusar').click()
    await central.getByLabel('Motivo da recusa').fill('O portão abre às 18h: volte lá.')
    await botao(central.getByRole('dialog'), 'Recusar').click()
    await expect(central.getByText('Encerramento recusado', { exact: true })).toBeVisible()
    const [feita, , ultima] = rota.visitas
    // The third visit receives the contents of the first but keeps its own `postoId`, which makes
    // it count as done. The write goes straight to the database while the office page is open, so
    // the "3 de 3" below must arrive without a reload.
    await banco.atualizar(`${RAIZ}/visitas_execucoes/${rota.id}`, {
      visitas: rota.visitas.with(2, { ...feita!, postoId: ultima!.postoId }),
    })
    await expect(central.getByText('3 de 3', { exact: true })).toBeVisible()

    // O relatório vai em PDF a quem o cliente marcou.
    const doPosto = central.getByRole('group', { name: nome, exact: true })
    // The pattern accepts either label, so the step works whether or not a report for this post
    // has already gone out.
    const enviar = doPosto.getByRole('button', { name: /^(Reenviar|Enviar)$/ })
    await enviar.click()
    await central.getByText(/^Relatório enviado ao cliente \(/).waitFor({ timeout: 60_000 })
    const carta = smtp.cartas.find(({ texto }) => texto.includes('O relatório está em anexo'))!
    expect(carta.anexos).toEqual([expect.objectContaining({ tipo: 'application/pdf' })])
    // The match starts at the path and leaves the public host behind, so the page can be opened on
    // the server under test.
    const [link] = /\/relatorio-da-visita\/\w+/.exec(carta.texto)!

    await botao(doPosto, 'Acesso').click()
    await central.getByLabel('Deixar mais um e-mail abrir').fill(ZELADOR)
    await botao(central, 'Autorizar').click()
    await expect(central.getByText(`${ZELADOR} já pode abrir este relatório.`)).toBeVisible()
    await botao(central.getByRole('dialog'), 'Fechar').click()

    const cliente = await abrir('ninguem', link, CELULAR)
    await cliente.getByLabel('Seu e-mail').fill(ZELADOR)
    await botao(cliente, 'Receber o código').click()
    // Each letter to this address adds one entry, so index 0 is the first code and index 1 the one
    // asked for later.
    const recebidos = () =>
      smtp.cartas.flatMap(({ para, texto }) => (para.includes(ZELADOR) ? /\b\d{6}\b/.exec(texto)! : []))
    await expect.poll(recebidos).toHaveLength(1)
    async function tentar(codigo: string) {
      await cliente.getByLabel('Código recebido').fill(codigo)
      await botao(cliente, 'Abrir o relatório').click()
      // O botão volta quando o servidor responde.
      await expect(botao(cliente, 'Mandar outro código')).toBeEnabled()
    }
    // Depois de cinco erros, nem o código certo abre.
    for (let erro = 1; erro <= 5; erro++) await tentar('errado')
    await tentar(recebidos()[0]!)
    await expect(cliente.getByRole('alert')).toContainText('não confere ou já venceu')
    await botao(cliente, 'Mandar outro código').click()
    // The second letter must have arrived before index 1 is read.
    await expect.poll(recebidos).toHaveLength(2)
    await cliente.getByLabel('Código recebido').fill(recebidos()[1]!)
    await botao(cliente, 'Abrir o relatório').click()
    await expect(cliente.getByRole('heading', { name: `Visita a ${nome}` })).toBeVisible()
    // The heading is awaited first because a count of zero would also pass on a page still
    // loading.
    await expect(cliente.getByText(outro!)).toHaveCount(0)

    await botao(doPosto, 'desativar').click()
    await botao(central, 'Desativar o link').click()
    await expect(central.getByText('Link desativado.')).toBeVisible()
    // The report is already on the reader's screen, so the page has to be loaded again to meet the
    // disabled link.
    await cliente.reload()
    await expect(cliente.getByText('O relatório não abriu')).toBeVisible()
  },
)
