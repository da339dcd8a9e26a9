/*
 * Walks the whole life of a report in a browser with two pages open: the coordinator's phone and
 * the house's view of the link. The phone records an occurrence, fills in and signs the report,
 * closes it and copies the link; the house then opens it without an account. The steps depend on
 * each other in this order, since the correction at the end is only meaningful against a version 1
 * the house has already seen.
 */
import { riscar } from '@ferramentas/percursos/gestos'
import { CELULAR, percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect, type Page } from '@playwright/test'
import { fotoDeExemplo } from '@/data/demonstracao/foto'
import type { Evento } from '../tipos'
import type { RelatorioDaNoite } from '../tiposDaNoite'

const COPIADO = 'Link copiado! Cole no WhatsApp do dono da casa.'

const etapa = (pagina: Page, titulo: string) => pagina.getByRole('button', { name: titulo }).click()
/**
 * The report is shown inside an iframe, so its text has to be looked up in that frame and not in
 * the page.
 */
const doRelatorio = (casa: Page) => casa.frameLocator('iframe[title="Relatório da noite"]').locator('body')

percurso(
  'no celular, a coordenação registra, fecha e manda o relatório; a casa vê a versão 1 enquanto se corrige, e depois a 2',
  async ({ abrir, servidor }) => {
    const { banco } = servidor.meios
    const noites = await banco.buscar<Evento>(`${RAIZ}/eventos`, {
      filtros: [['status', '==', 'Encerrado']],
      ordem: [['data', 'desc']],
    })
    const relatorios = await banco.buscar<RelatorioDaNoite>(`${RAIZ}/eventos_fechamentos`)
    // The latest ended night that has no report yet, found by comparing ids because a report
    // carries the id of its event. The sample data must hold at least one such night, or the next
    // step fails on undefined.
    const noite = noites.find(({ id }) => !relatorios.some(r => r.id === id))!
    // The clipboard permissions are needed further on, when the test reads back the link the app
    // copied.
    const celular = await abrir('operacoes', `/app/eventos-campo-relatorio?noite=${noite.id}`, {
      ...CELULAR,
      permissions: ['clipboard-read', 'clipboard-write'],
    })
    const foto = { name: 'porta.png', mimeType: 'image/png', buffer: Buffer.from(fotoDeExemplo('porta')) }

    await celular.getByRole('radio', { name: 'Ocorrências' }).click()
    await celular.getByLabel('O que aconteceu').fill('Vidro da porta quebrado por um cliente')
    await celular.getByLabel('Foto da ocorrência').setInputFiles(foto)
    // Waits for the preview so that the occurrence is not registered before the photo has loaded.
    await expect(celular.getByAltText('Foto desta ocorrência')).toBeVisible()
    await celular.getByRole('button', { name: 'Registrar ocorrência' }).click()
    await expect(celular.getByText('Ocorrência registrada.')).toBeVisible()

    await celular.getByRole('radio', { name: 'Relatório' }).click()
    await etapa(celular, '1. Efetivo')
    await celular.getByRole('button', { name: 'Confirmar o efetivo' }).click()
    await etapa(celular, '2. Fotos')
    await celular.getByLabel('Foto da equipe em forma').setInputFiles(foto)
    await expect(celular.getByAltText('Foto 1')).toBeVisible()
    await etapa(celular, '3. A noite')
    await celular.getByLabel('Público aproximado').fill('900')
    await etapa(celular, '4. Ocorrências')
    await celular.getByRole('button', { name: 'Avaria ?' }).first().click()
    await etapa(celular, '7. Assinatura')
    await celular.getByRole('button', { name: 'Assinar o relatório' }).click()
    await riscar(celular.getByRole('dialog').locator('canvas'))
    await celular.getByRole('button', { name: 'Confirmar assinatura' }).click()
    await celular.getByRole('button', { name: 'Fechar o relatório' }).click()
    await expect(celular.getByText(/^Relatório fechado e travado \(versão 1\)/)).toBeVisible()
    // Closing must also lock the fields, not just announce it.
    await expect(celular.getByLabel('Público aproximado')).toBeDisabled()
    await celular.getByRole('button', { name: 'Mandar o link' }).click()
    await expect(celular.getByText(COPIADO)).toBeVisible()

    const mensagem = await celular.evaluate(() => navigator.clipboard.readText())
    // The path is cut out of the copied message and ends at the first blank, so the test follows
    // the same link the house would receive.
    const casa = await abrir('ninguem', /\/relatorio-noite\/\S+/.exec(mensagem)![0], CELULAR)
    await expect(doRelatorio(casa)).toContainText('900 pessoas')
    await expect(doRelatorio(casa)).toContainText('Vidro da porta quebrado por um cliente')

    await celular.getByRole('button', { name: 'Reabrir para correção' }).click()
    await celular.getByLabel('Por que corrigir?').fill('A bilheteria mandou o público certo')
    // `exact` matters: names match by substring otherwise, and "Reabrir para correção" would fit
    // as well.
    await celular.getByRole('button', { name: 'Reabrir', exact: true }).click()
    await celular.getByLabel('Público aproximado').fill('1250')
    await expect(celular.getByText('Em correção: a casa continua vendo a versão 1.')).toBeVisible()
    await casa.reload()
    // The field on the phone already says 1250, yet a reload must still bring 900: the correction
    // stays out of the house's sight until it is concluded.
    await expect(doRelatorio(casa)).toContainText('900 pessoas')

    await celular.getByRole('button', { name: 'Concluir a correção' }).click()
    // Only the audience was altered since version 1, hence a single change.
    await expect(celular.getByText(/^Correção concluída — versão 2, 1 mudança/)).toBeVisible()
    await casa.reload()
    await expect(doRelatorio(casa)).toContainText('1.250 pessoas')
    // The new version also has to tell the house what changed, with the old and the new value side
    // by side.
    await expect(doRelatorio(casa)).toContainText('Público aproximado: 900 → 1.250')
  },
)
