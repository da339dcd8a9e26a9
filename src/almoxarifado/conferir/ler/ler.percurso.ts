/*
 * Walks through a whole handover on a phone that loses its connection, using Playwright and a fake
 * camera. It prepares the person's face and the signature rule, opens the reading screen online,
 * then cuts the network and completes the form. After a reload and a change of screen the
 * connection returns, and the server must hold exactly one new document with its photo. The order
 * matters: the cut comes after the form opens, and the reconnection after leaving the reading
 * screen.
 */
import { DESCRITOR_DA_PRIMEIRA, percursoComCamera as percurso } from '@ferramentas/percursos/cameraFalsa'
import { cortarRede, navegar, riscar } from '@ferramentas/percursos/gestos'
import { ABRE_SEM_REDE, CELULAR, RAIZ } from '@ferramentas/percursos/percurso'
import { expect } from '@playwright/test'
import type { Funcionario } from '@/cadastro/tipos'
import { qrDaEtiquetaDoItem } from '../../saldos/codigos'
import type { DocumentoDoAlmoxarifado, ItemDoAlmoxarifado } from '../../tiposDoMaterial'

percurso(
  'sem sinal, a bota entregue com o rosto, a foto e a assinatura espera no aparelho, e chega uma vez só de qualquer tela',
  async ({ abrir, servidor, camera }) => {
    const { banco, arquivos } = servidor.meios
    const [bota] = await banco.buscar<ItemDoAlmoxarifado>(`${RAIZ}/almox_itens`, {
      filtros: [['nome', '==', 'Bota de segurança']],
    })
    const { nome } = (await banco.ler<Funcionario>(`${RAIZ}/funcionarios/pessoa-060`))!
    const rosto = { funcionarioId: 'pessoa-060', nome, ativo: true, descriptor: DESCRITOR_DA_PRIMEIRA }
    await banco.gravar(`${RAIZ}/biometria/da-camera`, rosto)
    // Asks for face and drawing together, so the form has to go through both steps.
    await banco.atualizar(`${RAIZ}/config/patrimonio`, { assinaturaNaEntrega: 'rosto-e-desenho' })
    const daPessoa = () =>
      banco.buscar<DocumentoDoAlmoxarifado>(`${RAIZ}/almox_documentos`, {
        filtros: [['destino.funcionarioId', '==', 'pessoa-060']],
      })
    // The person may already have documents, so their ids are set aside and entregas counts only
    // what appears later.
    const deAntes = new Set((await daPessoa()).map(({ id }) => id))
    const entregas = async () => (await daPessoa()).filter(({ id }) => !deAntes.has(id))

    await camera.mostrar('primeira')
    const celular = await abrir('operacoes', '/app/ler-codigo', { ...CELULAR, ...ABRE_SEM_REDE, ...camera.aparelho })
    // Typing the label's text stands in for the camera. The label carries size 40, which must come
    // out in the saved line.
    await celular.getByLabel('Digite o número ou use o leitor de mão').fill(qrDaEtiquetaDoItem(bota!.id, '40'))
    await celular.keyboard.press('Enter')
    await celular.getByRole('button', { name: 'Entregar' }).click()
    // From here to the reconnection the form has only what is already on the phone.
    await cortarRede(celular)

    const janela = celular.getByRole('dialog')
    await janela.getByPlaceholder('Nome ou matrícula…').fill(nome)
    await celular.getByRole('option', { name: nome }).first().click()
    await janela.getByRole('button', { name: `Confirmar pelo rosto de ${nome}` }).click()
    await celular.getByRole('button', { name: 'Tirar a foto' }).click({ timeout: 60_000 })
    await janela.getByRole('button', { name: 'Assinar na tela' }).click()
    await riscar(celular.getByLabel('Quadro para assinar'))
    await celular.getByRole('button', { name: 'Confirmar assinatura' }).click()
    await janela.getByRole('button', { name: 'Gravar a saída' }).click()
    await celular.getByText(/Ficou no aparelho/).waitFor({ timeout: 30_000 })
    // Taken from the phone's own clock, the same one that dates the handover, and used below as
    // its upper limit.
    const saiuAte = await celular.evaluate(() => new Date().toISOString())

    // Reloading throws away the page's memory, so the waiting document must come from what the
    // phone stored.
    await celular.reload()
    await expect(celular.getByText('1 documento espera a internet.')).toBeVisible()
    // Leaves the reading screen before the signal returns, to prove that sending does not depend
    // on it being open.
    await navegar(celular, '/app')
    await celular.context().setOffline(false)
    await expect.poll(async () => (await entregas()).length, { timeout: 30_000 }).toBe(1)
    const [entrega] = await entregas()
    // Both are ISO texts and compare as dates. The document must keep the hour of the handover,
    // not the later hour at which it reached the server.
    expect(entrega!.quando <= saiuAte).toBe(true)
    expect(entrega).toMatchObject({
      assinatura: { nome },
      // Os rostos cadastrados não estão neste aparelho.
      confirmacaoFacial: { resultado: 'falhou' },
      linhas: [{ itemId: bota!.id, tamanho: '40', ca: '38214' }],
    })
    const { caminho } = entrega!.fotoComprovacao!
    // Removes the last part of the path to list its folder: "a/b/foto.jpg" becomes "a/b". One file
    // means the photo was not sent twice, and polling allows for it landing after the document.
    await expect.poll(() => arquivos.listar(caminho!.replace(/\/[^/]+$/, ''))).toHaveLength(1)
  },
)
