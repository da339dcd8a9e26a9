/*
 * Drives the studio in a real browser, from editing the company's presentation to seeing the
 * result in a proposal draft. The steps share one page and one database and build on each other,
 * so they cannot be reordered or run alone: later counts and PDF checks rely on the photos, the
 * circle and the frame left by earlier steps. The helpers make a recognizable photo, hold back an
 * image load on demand and read a pixel out of the exported PDF.
 */
import { readFileSync } from 'node:fs'
import { navegar } from '@ferramentas/percursos/gestos'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect, type Page } from '@playwright/test'
import type { ModeloDeApresentacao } from '../apresentacao/resolverApresentacao'
import type { Proposta } from '../propostas/tipos'

percurso.describe.configure({ timeout: 180_000 })

/** Uma foto de uma cor só, que nada mais nos slides tem. */
const fotoMagenta = async (pagina: Page): Promise<Buffer> => {
  // The picture is drawn inside the browser, which has a canvas, and comes back as base64 because
  // evaluate returns serializable values, not a Node Buffer.
  const dados = await pagina.evaluate(() => {
    const tela = document.createElement('canvas')
    const pincel = tela.getContext('2d')!
    pincel.fillStyle = '#ff00ff'
    pincel.fillRect(0, 0, tela.width, tela.height)
    return tela.toDataURL('image/png').split(',')[1]!
  })
  return Buffer.from(dados, 'base64')
}

/** A próxima foto que se abrir só acaba quando se chamar o que volta. */
async function segurarAFoto(pagina: Page): Promise<() => Promise<void>> {
  await pagina.evaluate(() => {
    const DeSempre = window.Image
    // The native setter is kept so the held address can be applied later to the same element. The
    // first assignment of src puts the usual Image back, so just one image is held and later ones
    // load normally.
    const { set } = Object.getOwnPropertyDescriptor(HTMLImageElement.prototype, 'src')!
    window.Image = class extends DeSempre {
      override set src(endereco: string) {
        window.Image = DeSempre
        addEventListener('soltar-a-foto', () => set!.call(this, endereco), { once: true })
      }
    }
  })
  return () => pagina.evaluate(() => void dispatchEvent(new Event('soltar-a-foto')))
}

/** A cor deste ponto, em partes da largura e da altura, na primeira folha do PDF: cada folha é uma imagem. */
function corNaPrimeiraFolha(pagina: Page, pdf: Buffer, x: number, y: number): Promise<number[]> {
  // Takes the first JPEG in the file, from its opening marker to the end of its PDF stream, and so
  // relies on the first sheet being the first JPEG written.
  const de = pdf.indexOf(Buffer.from([0xff, 0xd8, 0xff]))
  const imagem = pdf.subarray(de, pdf.indexOf('endstream', de)).toString('base64')
  return pagina.evaluate(
    async ([dados, emX, emY]) => {
      const folha = new Image()
      folha.src = `data:image/jpeg;base64,${dados}`
      await folha.decode()
      const tela = document.createElement('canvas')
      const pincel = tela.getContext('2d')!
      // The image is shifted left and up so that the wanted point lands on pixel 0,0: on a sheet
      // 1000 wide, 0.25 draws it from -250. That way a canvas of default size is enough.
      pincel.drawImage(folha, -folha.width * emX, -folha.height * emY)
      return [...pincel.getImageData(0, 0, 1, 1).data]
    },
    [imagem, x, y] as const,
  )
}

percurso(
  'a apresentação da empresa ganha uma foto, uma forma e uma moldura no estúdio',
  async ({ abrir, servidor }) => {
    const { banco } = servidor.meios
    const daEmpresa = () => banco.ler<ModeloDeApresentacao>(`${RAIZ}/propostas_apresentacoes/_empresa`)
    const enviadas = async () => (await banco.buscar<Proposta>(`${RAIZ}/propostas`)).filter(p => p.papelEnviado)
    // Taken before any edit, to be compared in the last step with the proposals already sent.
    const antes = await enviadas()
    const pagina = await abrir('financeiro', '/app/central-propostas')
    const botao = (name: string) => pagina.getByRole('button', { name, exact: true })
    const folha = pagina.locator('[data-folha]')
    const elementos = folha.locator('[data-livre]')
    const escolhido = folha.locator('[data-escolhido]')
    const porFoto = async () =>
      pagina
        .getByLabel('Imagem', { exact: true })
        .setInputFiles({ name: 'posto.png', mimeType: 'image/png', buffer: await fotoMagenta(pagina) })

    await percurso.step('põe uma foto, e arrasta um círculo', async () => {
      await botao('Abrir no estúdio').first().click()
      await porFoto()
      await expect(elementos.locator('img')).toBeVisible()
      await botao('Formas e decorações').click()
      await botao('Círculo').click()
      const { x, y, width, height } = (await escolhido.boundingBox())!
      await pagina.mouse.move(x + width / 2, y + height / 2)
      await pagina.mouse.down()
      await pagina.mouse.move(x + width / 2 - 120, y + height / 2, { steps: 4 })
      await pagina.mouse.up()
      // The circle was dragged 120 pixels to the left, and asking for more than 100 leaves some
      // slack. Polling waits for the new position to be drawn.
      await expect.poll(async () => (await escolhido.boundingBox())!.x).toBeLessThan(x - 100)
    })

    await percurso.step('um arrasto se desfaz de uma vez, e a moldura também', async () => {
      const onde = (await escolhido.boundingBox())!
      await pagina.keyboard.press('ArrowUp')
      // Undoing the arrow key must return exactly to where the drag ended, which shows that the
      // key press has its own undo entry, apart from the drag.
      await pagina.keyboard.press('Control+z')
      await expect.poll(() => escolhido.boundingBox()).toEqual(onde)
      await pagina.getByRole('radio', { name: 'Tema e formato' }).click()
      await botao('Barra inferior').click()
      await botao('Ondas no topo').click()
      // Two frames were chosen in a row, so one undo must bring back the first. It stays on the
      // deck and is checked again in the saved copy.
      await botao('Desfazer').click()
      await expect(botao('Barra inferior')).toHaveAttribute('aria-pressed', 'true')
    })

    await percurso.step('a foto que demora a subir não interrompe quem escreve no slide', async () => {
      // Has to come before the file is chosen, since it only affects the next Image to be created.
      const soltarAFoto = await segurarAFoto(pagina)
      await porFoto()
      const titulo = folha.locator('[data-espaco=titulo]')
      const doTitulo = { position: { x: 10, y: 10 } }
      await titulo.click(doTitulo)
      await titulo.click(doTitulo)
      await pagina.keyboard.type('Proposta para ')
      await soltarAFoto()
      await expect(botao('Enviando…')).toBeHidden()
      // Typing goes on without a new click, so the full sentence appears only if the arriving
      // photo left focus and cursor alone. The three elements are the first photo, the circle and
      // this second photo.
      await pagina.keyboard.type('todos')
      await pagina.keyboard.press('Enter')
      await expect(titulo).toHaveText('Proposta para todos')
      await expect(elementos).toHaveCount(3)
    })

    await percurso.step('o terceiro slide, arrastado, passa a ser o segundo', async () => {
      const slides = pagina.getByRole('list', { name: 'Slides' }).getByRole('listitem')
      // The id is read before the drag because the locator is resolved again on each use, and
      // afterwards nth(2) points to another slide.
      const terceiro = (await slides.nth(2).getAttribute('data-do-slide'))!
      await slides.nth(2).dragTo(slides.nth(1), { targetPosition: { x: 70, y: 10 } })
      await expect(slides.nth(1)).toHaveAttribute('data-do-slide', terceiro)
    })

    await percurso.step('salva, e o PDF tem uma folha para cada slide que sai, com a foto', async () => {
      await botao('Salvar').click()
      await expect(pagina.getByText('Apresentação da empresa salva')).toBeVisible()
      // The wait starts before the click, or a quick download could be missed.
      const descida = pagina.waitForEvent('download')
      await botao('PDF').click()
      const pdf = readFileSync(await (await descida).path())
      const { deck } = (await daEmpresa())!
      // Reading as latin1 keeps one character per byte, and the word boundary stops the /Pages
      // tree node from being counted as a sheet.
      const folhas = pdf.toString('latin1').match(/\/Type \/Page\b/g)
      expect(folhas).toHaveLength(deck.slides.filter(({ oculto }) => !oculto).length)
      expect(deck.moldura!.preset).toBe('barraBase')
      const { x, y, w, h } = deck.slides[0]!.livres.find(({ tipo }) => tipo === 'imagem')!.geo
      // Positions are stored in thousandths of the sheet. A photo at x 200 with w 400 is sampled
      // at (200 + 360) / 1000 = 0.56 of the width. The colour test allows a margin because JPEG
      // does not keep exact values.
      const [r, g, b] = await corNaPrimeiraFolha(pagina, pdf, (x + w * 0.9) / 1000, (y + h / 2) / 1000)
      expect(r! > 230 && g! < 30 && b! > 230, `${r}, ${g}, ${b}`).toBe(true)
    })

    await percurso.step('continua lá depois de recarregar, e um colega não é apagado sem aviso', async () => {
      await pagina.reload()
      await botao('Abrir no estúdio').first().click()
      await expect(elementos).toHaveCount(3)
      await expect(elementos.locator('img')).toHaveCount(2)
      const { deck } = (await daEmpresa())!
      const doColega = { deck: { ...deck, tema: 'tecnico' }, atualizadoPor: 'Bia' }
      // Written straight to the database, as another person's save would arrive while this studio
      // is open. The tema read at the end shows that pressing "Salvar" and then "Voltar" left the
      // colleague's version in place.
      await banco.atualizar(`${RAIZ}/propostas_apresentacoes/_empresa`, doColega)
      await expect(pagina.getByText('Mudada por Bia.')).toBeAttached()
      await botao('Salvar').click()
      await expect(pagina.getByText('Bia salvou esta apresentação depois que você começou a editar.')).toBeVisible()
      await botao('Voltar').click()
      expect((await daEmpresa())!.deck.tema).toBe('tecnico')
      await botao('Sair do estúdio').click()
    })

    await percurso.step('um rascunho de proposta já a tem; as enviadas não mudaram', async () => {
      const propostas = await banco.buscar<Proposta>(`${RAIZ}/propostas`)
      // Needs a draft with neither slides nor a model of its own, so that what it shows comes from
      // the company's presentation.
      const rascunho = propostas.find(p => !p.papelEnviado && !p.apresentacao && !p.modeloApresentacaoId)!
      await navegar(pagina, `/app/propostas?proposta=${rascunho.id}`)
      await botao('Mudar os slides desta proposta').click()
      await expect(elementos.locator('img')).toHaveCount(2)
      await expect(elementos).toHaveCount(3)
      expect(await enviadas()).toEqual(antes)
    })
  },
)
