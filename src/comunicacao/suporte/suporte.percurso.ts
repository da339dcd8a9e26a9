/*
 * Follows one support request across two pages kept open on the same server: the requester sends
 * it with an image, the team's account reads and resolves it, and the answer shows up on the first
 * page. The steps after the reply rest on what the second page wrote, so their order can't change.
 * The count on the help button goes 1, 2, 1, because one unread answer is there before the request
 * is made.
 */
import { escolher } from '@ferramentas/percursos/gestos'
import { percurso } from '@ferramentas/percursos/percurso'
import { expect } from '@playwright/test'
import { criarConta } from '@/contador/paraTestes'
import { fotoDeExemplo } from '@/data/demonstracao/foto'

percurso.use({ agora: '2026-11-30 18:00' })

percurso(
  'do painel de ajuda, um pedido com uma imagem chega à plataforma, e a resposta volta a quem pediu',
  async ({ abrir, servidor }) => {
    const rh = await abrir('rh', '/app/ferias')
    const ajuda = rh.getByRole('button', { name: /^Ajuda e suporte/ })
    await expect(ajuda).toHaveAccessibleName('Ajuda e suporte: 1 resposta nova')
    await ajuda.click()
    await rh.getByRole('button', { name: 'Falar com o suporte' }).click()
    const janela = rh.getByRole('dialog', { name: 'Novo pedido ao suporte' })
    await janela.getByLabel('Assunto').fill('O holerite sai em branco')
    await escolher(rh, 'De que se trata', 'Algo não funciona')
    await escolher(rh, 'Urgência', 'Parou a operação')
    await janela.getByLabel('O que aconteceu').fill('Ao imprimir o de novembro.')
    const tela = { name: 'tela.png', mimeType: 'image/png', buffer: Buffer.from(fotoDeExemplo('holerite')) }
    await janela.locator('input[type=file]').setInputFiles(tela)
    await janela.getByRole('button', { name: 'Enviar pedido' }).click()
    await expect(rh.getByText('enviado ao suporte.')).toBeVisible()

    const equipe = await abrir(
      await criarConta(servidor.meios, 'equipe@plataforma.example', { equipe: true }),
      '/console?secao=pedidos',
    )
    const pedidos = equipe.getByRole('navigation', { name: 'Pedidos' })
    // naOrdemDeAtender gives weight 0 to an open request whose urgency is "parou", ahead of the
    // other open ones, and puts the newest message first among equals. That is why this one is
    // expected at the top.
    await expect(pedidos.getByRole('button').first()).toContainText('O holerite sai em branco')
    await expect(pedidos.getByRole('button').first()).toContainText('parou a operação')
    await pedidos.getByText('O holerite sai em branco').click()
    await equipe.getByRole('button', { name: 'tela.png' }).click()
    const foto = equipe.getByRole('dialog').getByRole('img', { name: 'tela.png' })
    // An img element can be on screen with a file that failed to load. naturalWidth leaves 0 only
    // when the bytes have arrived and decoded, so this shows that the team's account can really
    // open the attachment.
    await expect.poll(() => foto.evaluate((img: HTMLImageElement) => img.naturalWidth)).toBeGreaterThan(0)
    await equipe.getByRole('dialog').getByRole('button', { name: 'Fechar' }).click()

    await equipe.getByLabel('Escreva a resposta').fill('Corrigido. Imprima de novo, por favor.')
    await escolher(equipe, 'Situação depois da resposta', 'Resolvido')
    await equipe.getByRole('button', { name: 'Enviar', exact: true }).click()
    await expect(equipe.getByText('Resposta enviada (Resolvido).')).toBeVisible()

    // Quem pediu continua na tela em que estava, e o botão de ajuda o avisa.
    await rh.getByRole('link', { name: 'Ler as respostas (2)' }).click()
    // Reaching the list marks nothing as read: the count is still 2 here, and falls only after the
    // row itself is clicked.
    await expect(ajuda).toHaveAccessibleName('Ajuda e suporte: 2 respostas novas')
    const linha = rh
      .getByRole('navigation', { name: 'Pedidos' })
      .getByRole('button', { name: /holerite sai em branco/ })
    await expect(linha.getByRole('img', { name: 'Resposta nova' })).toBeVisible()
    await linha.click()
    await expect(rh.getByText('Corrigido. Imprima de novo, por favor.')).toBeVisible()
    // The locator is resolved again at each use, so this looks at the same row after it was
    // opened.
    await expect(linha.getByRole('img', { name: 'Resposta nova' })).toBeHidden()
    await expect(ajuda).toHaveAccessibleName('Ajuda e suporte: 1 resposta nova')
  },
)
