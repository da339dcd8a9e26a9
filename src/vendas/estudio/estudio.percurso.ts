import { readFileSync } from 'node:fs'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect } from '@playwright/test'
import { fotoDeExemplo } from '@/data/demonstracao/foto'
import type { ModeloDeApresentacao } from '../apresentacao/resolverApresentacao'
import type { Proposta } from '../propostas/tipos'

percurso.describe.configure({ timeout: 180_000 })

percurso(
  'a apresentação da empresa ganha uma foto, uma forma e uma moldura no estúdio',
  async ({ abrir, servidor }) => {
    const { banco } = servidor.casa
    const daEmpresa = () => banco.ler<ModeloDeApresentacao>(`${RAIZ}/propostas_apresentacoes/_empresa`)
    const enviadas = async () => (await banco.buscar<Proposta>(`${RAIZ}/propostas`)).filter(p => p.papelEnviado)
    const antes = await enviadas()
    const pagina = await abrir('financeiro', '/app/central-propostas')
    const botao = (name: string) => pagina.getByRole('button', { name, exact: true })
    const folha = pagina.locator('[data-folha]')
    const elementos = folha.locator('[data-livre]')
    const escolhido = folha.locator('[data-escolhido]')

    await percurso.step('põe uma foto, e arrasta um círculo', async () => {
      await botao('Abrir no estúdio').first().click()
      await pagina
        .getByLabel('Imagem', { exact: true })
        .setInputFiles({ name: 'posto.png', mimeType: 'image/png', buffer: Buffer.from(fotoDeExemplo('posto')) })
      await expect(elementos.locator('img')).toBeVisible()
      await botao('Formas e decorações').click()
      await botao('Círculo').click()
      const { x, y, width, height } = (await escolhido.boundingBox())!
      await pagina.mouse.move(x + width / 2, y + height / 2)
      await pagina.mouse.down()
      await pagina.mouse.move(x + width / 2 - 120, y + height / 2, { steps: 4 })
      await pagina.mouse.up()
      expect((await escolhido.boundingBox())!.x).toBeLessThan(x - 100)
    })

    await percurso.step('um arrasto se desfaz de uma vez, e a moldura também', async () => {
      const onde = (await escolhido.boundingBox())!
      await pagina.keyboard.press('ArrowUp')
      await pagina.keyboard.press('Control+z')
      expect(await escolhido.boundingBox()).toEqual(onde)
      await pagina.getByRole('radio', { name: 'Tema e formato' }).click()
      await botao('Barra inferior').click()
      await botao('Ondas no topo').click()
      await botao('Desfazer').click()
      await expect(botao('Barra inferior')).toHaveAttribute('aria-pressed', 'true')
    })

    await percurso.step('salva, e o PDF tem uma folha para cada slide que sai', async () => {
      await botao('Salvar').click()
      await expect(pagina.getByText('Apresentação da empresa salva')).toBeVisible()
      const descida = pagina.waitForEvent('download')
      await botao('PDF').click()
      const pdf = readFileSync(await (await descida).path(), 'latin1')
      const { deck } = (await daEmpresa())!
      expect(pdf.match(/\/Type \/Page\b/g)).toHaveLength(deck.slides.filter(({ oculto }) => !oculto).length)
      expect(deck.moldura!.preset).toBe('barraBase')
    })

    await percurso.step('continua lá depois de recarregar, e as propostas enviadas não mudaram', async () => {
      await pagina.reload()
      await botao('Abrir no estúdio').first().click()
      await expect(elementos).toHaveCount(2)
      await expect(elementos.locator('img')).toBeVisible()
      expect(await enviadas()).toEqual(antes)
    })
  },
)
