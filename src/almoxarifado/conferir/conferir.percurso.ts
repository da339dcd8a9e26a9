/*
 * Walks a phone through a whole post audit in the browser: start and read without network, reload,
 * resume, go back online, transfer two goods and close. The steps build on each other, since the
 * readings made offline must survive the reload and later reach the database. The screen is
 * checked along the way, and the stored goods at the end.
 */
import { cortarRede, escolher } from '@ferramentas/percursos/gestos'
import { ABRE_SEM_REDE, CELULAR, percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect } from '@playwright/test'
import type { Ativo } from '../tipos'

percurso(
  'a auditoria começada sem sinal continua depois de recarregar, e traz para cá dois bens de outros postos',
  async ({ abrir, servidor }) => {
    const docs = await servidor.meios.banco.buscar<Ativo>(`${RAIZ}/ativos`, {
      filtros: [['posseTipo', '==', 'posto']],
    })
    // The first good found sets the post for the whole walk; its vistoEm, read here, is the value
    // the last database check compares with.
    const daqui = docs[0]!
    // Two goods held by some other post; the closing text counts on exactly two.
    const deFora = docs.filter(({ posseId }) => posseId !== daqui.posseId).slice(0, 2)

    const pagina = await abrir('operacoes', '/app/auditoria-posto', { ...CELULAR, ...ABRE_SEM_REDE })
    await escolher(pagina, 'Onde você está', daqui.posseNome!)
    // Cut after the post is chosen, so the start, both readings and the reload happen offline.
    await cortarRede(pagina)
    await pagina.getByRole('button', { name: 'Começar a conferência' }).click()
    const ler = async (codigo: string) => {
      await pagina.getByLabel('Digite o número ou use o leitor de mão').fill(codigo)
      await pagina.keyboard.press('Enter')
    }
    await ler(daqui.patrimonio)
    await expect(pagina.getByText(`${daqui.patrimonio} conferido.`)).toBeVisible()
    await ler('ETIQUETA-DE-FORA')
    await expect(pagina.getByText(/Anotada nos inesperados\.$/)).toBeVisible()
    await pagina.reload()
    await pagina.getByRole('button', { name: 'Continuar' }).first().click()
    await expect(pagina.getByText('Conferidos (1)')).toBeVisible()
    await expect(pagina.getByText('Etiqueta ETIQUETA-DE-FORA')).toBeVisible()
    await pagina.context().setOffline(false)
    for (const { patrimonio } of deFora) await ler(patrimonio)
    // Both goods were read beforehand, so each alert is found by its patrimonio.
    for (const { patrimonio } of deFora) {
      await pagina
        .getByRole('alert')
        .filter({ hasText: patrimonio })
        .getByRole('button', { name: 'Transferir' })
        .click()
      await expect(pagina.getByText(`${patrimonio} passou a responder por ${daqui.posseNome}.`)).toBeVisible()
    }
    await pagina.getByRole('button', { name: 'Fechar a conferência' }).click()
    await expect(pagina.getByText('2 apareceram aqui vindos de outro lugar')).toBeVisible()
    await expect(pagina.getByRole('button', { name: 'Fechar a conferência' })).toBeHidden()
    const guardado = (id: string) => servidor.meios.banco.ler<Ativo>(`${RAIZ}/ativos/${id}`)
    // Polled, because the screen can confirm before the database holds the new post.
    for (const { id } of deFora) await expect.poll(async () => (await guardado(id))?.posseId).toBe(daqui.posseId)
    // O que se leu sem sinal também chegou.
    await expect.poll(async () => (await guardado(daqui.id))?.vistoEm).not.toBe(daqui.vistoEm)

    await pagina.getByRole('button', { name: 'Conferir outro lugar' }).click()
    await expect(pagina.getByRole('button', { name: 'Imprimir o resultado' }).first()).toBeVisible()
  },
)
