/*
 * Walks through the whole signing of time sheets in a real browser, with a server and a mailbox of
 * its own. HR sends one client's sheets, the company's signer signs them as a batch while the
 * network and then the server fail, and an employee answers from the emailed link with a
 * reservation that HR must be able to read. The screens drive each step, and the database is read
 * directly to prove that each document was answered once. A second, short course covers opening a
 * single document in another tab.
 */
import { expect, type Page } from '@playwright/test'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'
import { agruparPor } from '@/data/empresa/agruparPor'
import { compararTexto } from '@/data/texto/basico'
import type { Lotacao, Posto } from '@/escalas/tipos'
import { percursoComCorreio } from '../../../ferramentas/percursos/correio'
import { escolher, navegar } from '../../../ferramentas/percursos/gestos'
import { CELULAR, RAIZ } from '../../../ferramentas/percursos/percurso'
import { codigoQueChegou, confirmarCodigo } from '../assinar/paraPercursos'
import type { Envelope, EventoGuardado } from '../tipos'

const percurso = percursoComCorreio.extend({
  // Links in the emails start with this fixed address, which is why the course later takes only
  // their path.
  variaveis: async ({ smtp }, usar) => usar({ ...smtp.variaveis, ENDERECO_PUBLICO: 'https://sistema.example' }),
})
// With the clock in November, "Mês anterior" leads to October, the month of COMPETENCIA and of the
// day contested at the end.
percurso.use({ agora: '2026-11-30 18:00' })

const botao = (pagina: Page, name: string | RegExp) => pagina.getByRole('button', { name, exact: true })
const COMPETENCIA = '2026-10'
const MOTIVO = 'No dia 5 entrei às 6h.'

percurso(
  'a empresa assina primeiro os espelhos de um cliente, de uma vez só, e uma queda no meio não assina nenhum duas vezes',
  async ({ abrir, servidor, smtp }) => {
    percurso.setTimeout(240_000)
    const { banco } = servidor.meios
    const [escalas, postos, clientes] = await Promise.all([
      banco.buscar<Lotacao>(`${RAIZ}/escalas`),
      banco.buscar<Posto>(`${RAIZ}/postos`),
      banco.buscar<{ nome: string }>(`${RAIZ}/clientes`),
    ])
    const clienteDoPosto = new Map(postos.map(({ id, clienteId }) => [id, clienteId]))
    // Staff are grouped by the client of their post; those whose post is not found share the key
    // ''.
    const porCliente = agruparPor(escalas, ({ postoId }) => clienteDoPosto.get(postoId) ?? '')
    // Takes the first client with 20 to 40 people. If the demonstration data has none, the
    // destructuring throws and the course stops here.
    const [clienteId] = [...porCliente].find(([, gente]) => gente.length >= 20 && gente.length <= 40)!

    const rh = await abrir('rh', '/app/espelho-ponto')
    await botao(rh, 'Mês anterior').click()
    await botao(rh, 'Enviar para assinatura').click()
    await botao(rh, 'Continuar').click()
    await escolher(rh, 'Cliente', clientes.find(({ id }) => id === clienteId)!.nome)
    await botao(rh, 'Continuar').click()
    await botao(rh, '+ Adicionar assinatura da empresa').click()
    await escolher(rh, 'Setor que assina pela empresa', 'Diretoria (1 responsável)')
    await rh.getByRole('combobox', { name: 'Responsável que assina pela empresa' }).click()
    await rh.getByRole('option', { name: new RegExp(QUEM_ENTRA.admin.nome) }).click()
    await botao(rh, 'Usar este responsável').click()
    await rh.getByRole('radio', { name: 'Empresa assina primeiro' }).click()
    await botao(rh, 'Continuar').click()
    const enviar = botao(rh, /^Enviar \d+ espelho\(s\)$/)
    // The number is read from the button itself, as in "Enviar 25 espelho(s)" giving 25, and later
    // compared with what was signed.
    const quantos = Number(/\d+/.exec(await enviar.innerText())![0])
    expect(quantos).toBeGreaterThanOrEqual(15)
    await enviar.click()
    await rh.getByText(`${quantos} espelho(s) enviado(s).`).waitFor({ timeout: 120_000 })
    await botao(rh, 'Fechar').click()

    // Reads again on each call. Two signatories and HR as creator pick out the sheets that wait
    // for company and employee.
    const daEmpresa = async () =>
      (
        await banco.buscar<Envelope>(`${RAIZ}/assinaturas`, { filtros: [['origem.competencia', '==', COMPETENCIA]] })
      ).filter(({ criadoPorUid, signatarios }) => criadoPorUid === QUEM_ENTRA.rh.uid && signatarios?.length === 2)
    // Sheets the company had answered before this batch, taken before anything is signed here.
    // Without this set, they would be mistaken for the work of the batch.
    const antes = new Set((await daEmpresa()).flatMap(({ id, signatarios }) => (signatarios![0]!.resposta ? id : [])))

    const admin = await abrir('admin', '/app/minhas-assinaturas')
    await botao(admin, 'Assinar em lote').click()
    await admin.getByLabel(/^Marcar todos/).check()
    await botao(admin, 'Digitar meu nome').click()
    await botao(admin, 'Usar esta assinatura').click()
    await admin.getByLabel('Li os documentos marcados.').check()
    await admin.getByLabel(/Concordo em assinar eletronicamente/).check()
    await botao(admin, /^Mandar o código para /).click()
    await expect(admin.getByLabel('Código de 6 números')).toBeVisible()
    await admin.getByLabel('Código de 6 números').fill(codigoQueChegou(smtp))
    // Sem rede, o que se marcou e o código ficam na tela, para o segundo toque.
    await admin.context().setOffline(true)
    await botao(admin, /^Assinar \d+ documentos$/).click()
    await expect(admin.getByText(/^Sem conexão com o servidor agora/)).toBeVisible()
    await admin.context().setOffline(false)
    await botao(admin, /^Assinar \d+ documentos$/).click()
    // Assim que o primeiro fica assinado, o servidor cai.
    await expect
      .poll(
        async () => (await daEmpresa()).some(({ id, signatarios }) => !antes.has(id) && signatarios![0]!.resposta),
        {
          intervals: [5],
        },
      )
      .toBe(true)
    // The poll above looks every 5 ms so that the fall comes close to the first signature. Much
    // later, the batch could be over and there would be nothing to resume.
    await servidor.matarEReabrir()
    const acabou = admin.getByText('Lote concluído')
    // The screen may recover by itself or offer the button, so each round presses it if it is
    // there and waits 2 seconds for the end, for up to 60 seconds.
    await expect(async () => {
      const deNovo = botao(admin, 'Tentar de novo')
      if (await deNovo.isVisible()) await deNovo.click()
      await acabou.waitFor({ timeout: 2_000 })
    }).toPass({ timeout: 60_000 })

    const assinados = (await daEmpresa()).filter(({ id }) => !antes.has(id))
    expect(assinados.length).toBeGreaterThanOrEqual(quantos)
    for (const { id, signatarios } of assinados) {
      expect(signatarios![0]!.resposta).toBe('assinou')
      const historico = await banco.buscar<EventoGuardado>(`${RAIZ}/assinaturas_historico`, {
        filtros: [['envelopeId', '==', id]],
      })
      // The employee has not answered yet, so the company's answer is the only one expected. A
      // second "respondeu" would mean that resuming signed the document again.
      expect(historico.filter(({ tipo }) => tipo === 'respondeu')).toHaveLength(1)
    }

    // Quem vem depois recebe o link, e responde com uma ressalva. A lista só desenha as linhas de cima.
    const quemConfere = assinados.map(({ signatarios }) => signatarios![1]!)
    const colaborador = quemConfere.sort((a, b) => compararTexto(a.nome, b.nome))[0]!
    // The same person may get other letters; only one with a signing address will do.
    const doLink = () =>
      smtp.cartas.find(({ para, texto }) => para.includes(colaborador.email!) && /assinatura\//.test(texto))
    await expect.poll(doLink, { timeout: 60_000 }).toBeTruthy()
    // The host is dropped, and the path opens on the server of the test instead of the fixed
    // public address.
    const [caminho] = /\/assinatura\/demonstracao\/\w+/.exec(doLink()!.texto)!
    // Opened with no login: the link and the code sent by email are what let the employee in.
    const celular = await abrir('ninguem', caminho, CELULAR)
    await confirmarCodigo(celular, smtp)
    await botao(celular, 'Digitar meu nome').click()
    await botao(celular, 'Usar esta assinatura').click()
    await celular.getByRole('radio', { name: /com ressalvas/ }).check()
    await botao(celular, /^5 de outubro de 2026/).click()
    await celular.getByLabel('O que está errado?').fill(MOTIVO)
    await celular.getByLabel('Conferi os meus horários neste espelho de ponto.').check()
    await celular.getByLabel(/Concordo em assinar eletronicamente/).check()
    // Antes de o documento abrir, a resposta não sai.
    await expect(celular.getByRole('img', { name: /^Página 1 de/ })).toBeVisible()
    await botao(celular, 'Enviar a minha resposta').click()
    await expect(celular.getByRole('heading', { name: 'As suas ressalvas ficaram registradas' })).toBeVisible()

    // This page has been open since the sending; the reservation must show up both here and on the
    // panel.
    await botao(rh, 'Acompanhar assinaturas').click()
    await expect(rh.getByRole('dialog').getByText(`"${MOTIVO}"`)).toBeVisible()
    await navegar(rh, '/app/assinaturas-painel')
    await expect(rh.getByText(`${colaborador.nome}: concordou com ressalvas — "${MOTIVO}"`)).toBeVisible()
  },
)

// Uses the base course, without the public address set above, since here the opened tab has to
// load the signing page itself.
percursoComCorreio('da lista de quem entrou abre-se a página de assinar, noutra aba', async ({ abrir }) => {
  const admin = await abrir('admin', '/app/minhas-assinaturas')
  // The wait starts before the click; started after it, the tab could already have opened and the
  // event be missed.
  const aberta = admin.waitForEvent('popup')
  await admin.getByRole('link', { name: 'Assinar agora' }).first().click()
  await expect(botao(await aberta, /^Receber por E-mail/)).toBeVisible()
})
