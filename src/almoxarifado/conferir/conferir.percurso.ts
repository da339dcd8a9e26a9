import { cortarRede, escolher } from '@ferramentas/percursos/gestos'
import { CELULAR, percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect } from '@playwright/test'
import type { Ativo } from '../tipos'

percurso.use({ serviceWorkers: 'allow' })

percurso('a auditoria lê um bem que é de outro posto e o traz para cá', async ({ abrir, servidor }) => {
  const docs = await servidor.casa.banco.buscar<Ativo>(`${RAIZ}/ativos`, {
    filtros: [['posseTipo', '==', 'posto']],
  })
  const daqui = docs[0]!
  const deFora = docs.find(({ posseId }) => posseId !== daqui.posseId)!

  const pagina = await abrir('operacoes', '/app/auditoria-posto', CELULAR)
  await escolher(pagina, 'Onde você está', daqui.posseNome!)
  await pagina.getByRole('button', { name: 'Começar a conferência' }).click()
  const ler = async (codigo: string) => {
    await pagina.getByLabel('Digite o número ou use o leitor de mão').fill(codigo)
    await pagina.keyboard.press('Enter')
  }
  await cortarRede(pagina)
  await ler(daqui.patrimonio)
  await expect(pagina.getByText(`${daqui.patrimonio} conferido.`)).toBeVisible()
  await pagina.context().setOffline(false)
  await ler('ETIQUETA-DE-FORA')
  await expect(pagina.getByText(/Anotada nos inesperados\.$/)).toBeVisible()
  await ler(deFora.patrimonio)
  await pagina.getByRole('button', { name: 'Transferir para cá' }).click()
  await expect(pagina.getByText(`${deFora.patrimonio} passou a responder por ${daqui.posseNome}.`)).toBeVisible()
  await pagina.getByRole('button', { name: 'Fechar a conferência' }).click()
  await expect(pagina.getByText('1 apareceu aqui vindo de outro lugar')).toBeVisible()
  await expect(pagina.getByRole('button', { name: 'Fechar a conferência' })).toBeHidden()
  const guardado = (id: string) => servidor.casa.banco.ler<Ativo>(`${RAIZ}/ativos/${id}`)
  await expect.poll(async () => (await guardado(deFora.id))?.posseId).toBe(daqui.posseId)
  // O que se leu sem sinal também chegou.
  await expect.poll(async () => (await guardado(daqui.id))?.vistoEm).not.toBe(daqui.vistoEm)

  await pagina.getByRole('button', { name: 'Conferir outro lugar' }).click()
  await expect(pagina.getByRole('button', { name: 'Imprimir o resultado' }).first()).toBeVisible()
})
