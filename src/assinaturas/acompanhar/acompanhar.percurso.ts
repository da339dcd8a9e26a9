/*
 * Drives two browser journeys over signature documents. The first takes one document through
 * refusal, duplication, trash, restoration and final erasure, beside a second one held by a legal
 * guard that must survive the same routine. The second archives documents in bulk and restores one
 * while its request is held back. Steps depend on the state left by earlier ones, so their order
 * matters.
 */
import { expect, type Page, type Route } from '@playwright/test'
import { percursoComCorreio } from '../../../ferramentas/percursos/correio'
import { escolher, navegar, noPrimeiroPedido } from '../../../ferramentas/percursos/gestos'
import { CELULAR, percurso, RAIZ } from '../../../ferramentas/percursos/percurso'
import { confirmarCodigo } from '../assinar/paraPercursos'
import { codigoParaLer } from '../envelope/situacao'
import type { Envelope } from '../tipos'

/**
 * With a string the name must match whole, which keeps 'Restaurar' from also finding 'Restaurar da
 * lixeira'. A regular expression matches by its own pattern.
 */
const botao = (pagina: Page, name: string | RegExp) => pagina.getByRole('button', { name, exact: true })

/**
 * The items exist in the menu only after it opens, so the click on the button comes first.
 */
async function noMenu(pagina: Page, acao: string): Promise<void> {
  await botao(pagina, 'Mais ações do documento').click()
  await pagina.getByRole('menuitem', { name: acao }).click()
}

/**
 * Expects the document's detail to be open, and leaves it open with the trash banner showing, so
 * the caller can restore straight away.
 */
async function excluir(pagina: Page): Promise<void> {
  await noMenu(pagina, 'Excluir')
  const janela = pagina.getByRole('dialog')
  await janela.getByLabel(/^Motivo/).fill('Mandado com o cargo errado')
  // The reason alone must not enable the button; the confirmation word is still missing at this
  // point.
  await expect(janela.getByRole('button', { name: 'Excluir o documento' })).toBeDisabled()
  // Lower case on purpose: the label asks for EXCLUIR, and the confirmation has to accept either.
  await janela.getByLabel(/digite EXCLUIR/).fill('excluir')
  await janela.getByRole('button', { name: 'Excluir o documento' }).click()
  await expect(pagina.getByText('Na lixeira — apagado de vez em 30 dias')).toBeVisible()
}

percursoComCorreio(
  'recusado com um motivo, o documento é duplicado, excluído, restaurado e excluído; passado o prazo, só resta o registro',
  async ({ abrir, servidor, smtp }) => {
    const { banco, links, rotinas } = servidor.meios
    const [recusado, guardado] = ['exemplo-02', 'exemplo-11']
    // Read now because the document is gone by the end, when the public page is opened with this
    // code.
    const { codigoVerificacao } = (await banco.ler<Envelope>(`${RAIZ}/assinaturas/${recusado}`))!
    // The target is document plus person: 'exemplo-02/p1' is the person p1 of the refused
    // document.
    const destino = { ambiente: 'demonstracao', finalidade: 'assinatura', alvo: `${recusado}/p1` }
    // The refusal happens in a separate session with nobody signed in, reached through the link
    // alone.
    const celular = await abrir('ninguem', `/assinatura/demonstracao/${await links.criar(destino, 10)}`, CELULAR)
    await confirmarCodigo(celular, smtp)
    await botao(celular, 'Recusar o documento').click()
    await escolher(celular, 'Motivo da recusa', 'Outro')
    await celular.getByLabel(/Explique com as suas palavras/).fill('O meu cargo mudou em março')
    // Two buttons now carry this name, the one on the page and the one that confirms; the last is
    // the confirmation.
    await botao(celular, 'Recusar o documento').last().click()
    await expect(celular.getByRole('heading', { name: 'Você recusou o documento' })).toBeVisible()

    const admin = await abrir('admin', `/app/assinaturas?doc=${recusado}`)
    await expect(admin.getByText('“O meu cargo mudou em março”')).toBeVisible()
    await expect(admin.getByText(/motivo: O meu cargo mudou em março/)).toBeVisible()
    // Taken from the screen to check the duplicate, find the row in the list and search the
    // history later.
    const titulo = (await admin.getByRole('heading', { level: 2 }).textContent())!
    await noMenu(admin, 'Duplicar')
    // The duplicate must open with the same title. It is then abandoned without saving, so no
    // second document with that title is created.
    await expect(admin.getByLabel('Título do documento')).toHaveValue(titulo)
    await admin.getByRole('link', { name: 'Cancelar' }).click()
    await botao(admin, 'Sair sem salvar').click()

    await admin.getByRole('row', { name: titulo }).click()
    await excluir(admin)
    await botao(admin, 'Restaurar da lixeira').click()
    await expect(admin.getByText(/^Na lixeira/)).toBeHidden()
    // Excluded a second time so that the history ends up with one restored record and one erased
    // record for the same title.
    await excluir(admin)

    await navegar(admin, `/app/assinaturas?doc=${guardado}`)
    // O documento de antes fica à vista enquanto este se lê, e tem o mesmo menu.
    await expect(admin.getByText(/Motivo: Enviado em duplicidade para a mesma pessoa/)).toBeVisible()
    // The second document is already in the trash; turning the guard on must change its banner
    // from a deadline to "não será apagado".
    await noMenu(admin, 'Guardar por processo judicial')
    await admin.getByLabel(/Processo ou motivo/).fill('Reclamação nº 1')
    await botao(admin, 'Ligar a guarda').click()
    await expect(admin.getByText('Na lixeira — guardado por processo, não será apagado')).toBeVisible()

    // O prazo dos dois acabou há um minuto.
    const apagarEm = new Date(servidor.agora() - 60_000).toISOString()
    // Both deadlines are moved into the past, so the guard is the one thing that can spare the
    // second document when the routine runs.
    for (const id of [recusado, guardado])
      await banco.atualizar(`${RAIZ}/assinaturas/${id}`, { 'lixeira.apagarEm': apagarEm })
    await rotinas.rodar('assinaturas', 'demonstracao')
    // Polls until the document and then its history events are gone, instead of relying on a
    // single reading.
    await expect.poll(() => banco.ler(`${RAIZ}/assinaturas/${recusado}`)).toBeNull()
    await expect
      .poll(() => banco.buscar(`${RAIZ}/assinaturas_historico`, { filtros: [['envelopeId', '==', recusado]] }))
      .toEqual([])

    await navegar(admin, '/app/assinaturas?aba=lixeira')
    // Matching by the guard text finds the surviving document, which must still offer restoration.
    const segura = admin.getByRole('listitem').filter({ hasText: 'guardado por processo — não será apagado' })
    await expect(segura.getByRole('button', { name: 'Restaurar' })).toBeVisible()
    await admin.getByRole('link', { name: 'histórico de exclusões' }).first().click()
    await admin.getByLabel('Documento, código, motivo…').fill(titulo)
    // Exact text is needed: "Será apagado de vez" and similar phrases must not satisfy the check.
    await expect(admin.getByText('Apagado de vez', { exact: true }).first()).toBeVisible()
    await expect(admin.getByText('Restaurado', { exact: true }).first()).toBeVisible()
    // The public page must still recognise the code and say that the document was eliminated.
    await navegar(admin, `/v/${codigoParaLer(codigoVerificacao)}`)
    await expect(admin.getByText(/Este documento foi eliminado pela empresa em/)).toBeVisible()
  },
)

// Mixes one document in progress with one concluded, because the warning must count just the
// first: 2 marked, 1 to be cancelled.
percurso('arquivar em lote diz antes quantos serão cancelados, e a lista volta com eles', async ({ abrir }) => {
  const rh = await abrir('rh', '/app/assinaturas')
  await botao(rh, 'Nova').click()
  await rh.getByLabel('Nome da pasta nova').fill('Campanhas')
  await botao(rh, 'Criar').click()
  // Creating the folder also selects it, so the list is empty until another folder is chosen.
  await expect(rh.getByText('Nenhum documento com estes filtros.')).toBeVisible()
  await botao(rh, /^Contratos/).click()
  const linhas = rh.getByRole('row')
  await linhas.filter({ hasText: 'Em curso' }).first().getByRole('checkbox').check()
  await linhas.filter({ hasText: 'Concluído' }).first().getByRole('checkbox').check()
  await expect(rh.getByText('2 documentos marcados')).toBeVisible()
  await botao(rh, 'Arquivar').click()
  await expect(rh.getByText(/^1 deles ainda está em curso e será cancelado/)).toBeVisible()
  await rh.getByLabel(/Motivo do cancelamento/).fill('Enviado em duplicidade')
  await botao(rh, 'Cancelar e arquivar').click()
  await expect(rh.getByText('2 documentos arquivados.')).toBeVisible()

  await rh.getByRole('radio', { name: 'Arquivados' }).click()
  // The cancelled one identifies the row: it was the document in progress before archiving.
  const arquivado = rh.getByRole('row').filter({ hasText: 'Cancelado' })
  await arquivado.getByRole('checkbox').check()
  // Placeholder replaced just below by the promise's resolver, so the route handler can hand the
  // held request to the test.
  let prender = (_rota: Route) => {}
  const presa = new Promise<Route>(pronto => {
    prender = pronto
  })
  // Must be set before the click on 'Restaurar', or the request would leave without being held.
  await noPrimeiroPedido(rh, /assinaturaAcao/, prender)
  await botao(rh, 'Restaurar').click()
  // Trying to open the row during the pending restoration must raise the question about stopping
  // midway.
  await arquivado.getByText(/^Contrato de/).click()
  await expect(rh.getByText('Parar no meio?')).toBeVisible()
  await botao(rh, 'Continuar').click()
  // Releases the request only after the question was answered; released earlier, the restoration
  // could finish before the question appeared.
  await (await presa).continue()
  await expect(rh.getByText('1 documento restaurado.')).toBeVisible()
  await expect(arquivado).toBeHidden()
})
