/*
 * Walks through the life of a badge in a real browser: a model is designed and saved, printing is
 * refused until the company has a signature, and the printed QR is then followed as a stranger
 * would follow it. The steps depend on each other, since the signature unlocks printing and the
 * second print replaces the badges of the first. State is shared through the database, which the
 * script also edits directly to stand in for a colleague's change and for ended contracts.
 */
import { navegar, riscar } from '@ferramentas/percursos/gestos'
import { CELULAR, percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect, type Page } from '@playwright/test'
import lerQr from 'jsqr'
import type { Funcionario } from '@/cadastro/tipos'
import { somarDias } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'

/** Os pontos da imagem, pelo próprio navegador. */
async function pontosDe(pagina: Page, png: Buffer) {
  // The callback runs inside the page, so the image goes in as base64 text and the pixels come
  // back as a plain array of numbers.
  const { largura, altura, pontos } = await pagina.evaluate(async dados => {
    const imagem = await createImageBitmap(await (await fetch(`data:image/png;base64,${dados}`)).blob())
    const pincel = new OffscreenCanvas(imagem.width, imagem.height).getContext('2d')!
    pincel.drawImage(imagem, 0, 0)
    const { width: largura, height: altura, data } = pincel.getImageData(0, 0, imagem.width, imagem.height)
    return { largura, altura, pontos: [...data] }
  }, png.toString('base64'))
  // jsQR takes its pixels as a Uint8ClampedArray, so the typed array is rebuilt on this side.
  return { largura, altura, pontos: Uint8ClampedArray.from(pontos) }
}

percurso(
  'o vigilante só ganha crachá com a assinatura da empresa, e o QR diz a quem o lê se ele ainda vale',
  async ({ abrir, servidor }) => {
    const { banco } = servidor.meios
    const hoje = diaNoFuso(servidor.agora())
    // Removed before the page opens, so no saved model or signature remains and the refusal to
    // print can be observed.
    await banco.apagar(`${RAIZ}/config/crachas`)
    const vigilantes = await banco.buscar<Funcionario>(`${RAIZ}/funcionarios`, {
      filtros: [
        ['cargo', '==', 'Vigilante'],
        ['status', '==', 'Ativo'],
        ['cnvValidade', '>', hoje],
        ['desligamentoEm', '==', null],
      ],
    })
    // Os primeiros já têm um crachá de exemplo.
    const [ana, bia] = vigilantes.filter(({ fotoUrl }) => fotoUrl).slice(-2)
    const rh = await abrir('rh', '/app/crachas?aba=estudio')
    const botao = (nome: string) => rh.getByRole('button', { name: nome, exact: true })
    const irPara = (aba: string) => rh.getByRole('radio', { name: aba, exact: true }).click()

    await botao('Novo modelo').click()
    const janela = rh.getByRole('dialog')
    await janela.getByRole('combobox', { name: 'Empresa' }).click()
    await rh.getByRole('option', { name: /^Atalaia do Porto/ }).click()
    await janela.getByText('Crachá de vigilante').click()
    await janela.getByRole('button', { name: 'Mínimo' }).click()
    await botao('Abrir no estúdio').click()
    await expect(rh.getByText('Todos os campos exigidos pela IN 340/2026 estão no crachá.')).toBeVisible()
    const nome = rh.getByTitle('Nome completo', { exact: true }).first()
    // Rounded to whole pixels because the check after the undo compares positions with toBe, which
    // fractions of a pixel would upset.
    const alturaDoNome = async () => Math.round((await nome.boundingBox())!.y)
    const antes = await alturaDoNome()
    await nome.hover()
    await rh.mouse.down()
    // hover leaves the pointer at the middle of the name while antes is its top edge, so the
    // pointer travels 90 pixels less half the name's height. That is why the check below asks for
    // just over 20.
    await rh.mouse.move(700, antes + 90, { steps: 6 })
    await rh.mouse.up()
    await expect.poll(alturaDoNome).toBeGreaterThan(antes + 20)
    await botao('Desfazer').click()
    await expect.poll(alturaDoNome).toBe(antes)
    await botao('Salvar modelo').click()
    await expect(rh.getByText('Modelo "Crachá mínimo" salvo.')).toBeVisible()

    const { modelos } = (await banco.ler<{ modelos: object[] }>(`${RAIZ}/config/crachas`))!
    const doColega = { ...modelos[0], nome: 'Da portaria', atualizadoEm: '9999' }
    // The copy keeps the saved model's id and changes its name. As text, '9999' sorts after an ISO
    // timestamp of the present day. The new heading must appear without a reload.
    await banco.atualizar(`${RAIZ}/config/crachas`, { modelos: [doColega] })
    await expect(rh.getByRole('heading', { name: 'Da portaria' })).toBeVisible()

    await irPara('Emitir')
    for (const { nome } of [ana!, bia!]) {
      await rh.getByPlaceholder(/^Buscar pessoa/).fill(nome)
      await rh.getByText(nome, { exact: true }).click()
    }
    await expect(rh.getByText(/não tem a assinatura do responsável guardada/)).toBeVisible()
    // With no signature stored the click must end in a refusal that leaves nobody to print.
    await botao('Imprimir crachás').click()
    await expect(rh.getByText(/^Ninguém da seleção pode sair agora/)).toBeVisible()

    await irPara('Assinaturas')
    const daEmpresa = rh.getByRole('listitem').filter({ hasText: 'Atalaia do Porto' })
    await daEmpresa.getByRole('button', { name: 'Desenhar a assinatura' }).click()
    await riscar(rh.getByLabel('Quadro para assinar'))
    await botao('Continuar').click()
    await rh.getByLabel('Nome de quem autentica').fill('Helena Duarte')
    // A Playwright click fails when its locator matches several elements; last() settles on one if
    // an earlier step still shows its own button.
    await botao('Continuar').last().click()
    await botao('Guardar a assinatura').click()
    await expect(rh.getByText(/^Assinatura de Helena Duarte guardada/)).toBeVisible()

    await irPara('Emitir')
    const imprimir = async () => {
      // The wait for the popup has to start before the click, or a window that opens quickly would
      // be missed.
      const [papel] = await Promise.all([rh.waitForEvent('popup'), botao('Imprimir 2 crachás').click()])
      await expect(papel.locator('.cracha')).toHaveCount(2)
      await expect(papel.locator('.rubrica .figura').first()).toHaveCSS('background-image', /^url\("data:image/)
      // The code is photographed in the print window but decoded with the canvas of the rh page,
      // so what is tested is the QR as drawn.
      const { largura, altura, pontos } = await pontosDe(rh, await papel.locator('.qr').first().screenshot())
      await expect(papel.locator('.cracha img').first()).toHaveJSProperty('naturalWidth', 240)
      await papel.close()
      // The notices checked after each print, that the new badges are valid and the old ones are
      // not, come after this confirmation.
      await botao('Sim, saíram bem').click()
      return lerQr(pontos, largura, altura)!.data
    }
    const primeiro = await imprimir()
    await expect(rh.getByText('Pronto: os 2 crachá(s) novos valem.')).toBeVisible()

    // Only the path of the scanned link is used, so the visit goes to the server under test
    // whatever host the QR carries.
    const rua = await abrir('ninguem', new URL(primeiro).pathname, CELULAR)
    await expect(rua.getByText('CRACHÁ VÁLIDO')).toBeVisible()
    await expect(rua.getByRole('img', { name: /^Foto de/ })).toHaveJSProperty('naturalWidth', 240)
    // Prints the same two people again, so the address opened above must now report a replaced
    // badge.
    const segundo = await imprimir()
    await expect(rh.getByText(/e 2 crachá\(s\) antigo\(s\) deixaram de valer\.$/)).toBeVisible()
    await rua.reload()
    await expect(rua.getByText('Este crachá foi trocado por um mais novo.')).toBeVisible()
    await navegar(rua, '/cracha/demonstracao')
    await expect(rua.getByText(/^Este código não é de nenhum crachá/)).toBeVisible()
    await navegar(rua, new URL(segundo).pathname)
    await expect(rua.getByText('CRACHÁ VÁLIDO')).toBeVisible()

    // Both contracts end yesterday, so the check does not depend on whose badge came first on the
    // sheet.
    for (const { id } of [ana!, bia!])
      await banco.atualizar(`${RAIZ}/funcionarios/${id}`, { desligamentoEm: somarDias(hoje, -1) })
    await rua.reload()
    await expect(rua.getByText(/^O contrato desta pessoa com a empresa acabou/)).toBeVisible()
  },
)
