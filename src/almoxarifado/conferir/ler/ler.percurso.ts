import { cortarRede, riscar } from '@ferramentas/percursos/gestos'
import { CELULAR, percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect } from '@playwright/test'
import type { Funcionario } from '@/cadastro/tipos'
import { qrDaEtiquetaDoItem } from '../../saldos/codigos'
import type { DocumentoDoAlmoxarifado, ItemDoAlmoxarifado } from '../../tiposDoMaterial'

percurso.use({ serviceWorkers: 'allow' })

percurso('sem sinal, a bota entregue e assinada espera no aparelho e chega uma vez só', async ({ abrir, servidor }) => {
  const { banco } = servidor.casa
  const [bota] = await banco.buscar<ItemDoAlmoxarifado>(`${RAIZ}/almox_itens`, {
    filtros: [['nome', '==', 'Bota de segurança']],
  })
  const { nome } = (await banco.ler<Funcionario>(`${RAIZ}/funcionarios/pessoa-060`))!
  const celular = await abrir('operacoes', '/app/ler-codigo', CELULAR)
  await celular.getByLabel('Digite o número ou use o leitor de mão').fill(qrDaEtiquetaDoItem(bota!.id, '40'))
  await celular.keyboard.press('Enter')
  await celular.screenshot({ path: 'telas/ler1.png', fullPage: true })
  await celular.getByRole('button', { name: 'Entregar' }).click()
  await cortarRede(celular)

  const antes = new Date().toISOString()
  const janela = celular.getByRole('dialog')
  await janela
    .getByPlaceholder(/^Buscar/)
    .first()
    .fill(nome)
  await celular.getByRole('option', { name: nome }).first().click()
  await celular.screenshot({ path: 'telas/ler2.png', fullPage: true })
  await janela.getByRole('button', { name: 'Assinar na tela' }).click()
  await riscar(celular.getByLabel('Quadro para assinar'))
  await celular.getByRole('button', { name: 'Confirmar assinatura' }).click()
  await celular.screenshot({ path: 'telas/ler3.png', fullPage: true })
  await janela
    .getByRole('button', { name: /^Gravar|^Entregar|^Registrar/ })
    .last()
    .click()
  await expect(celular.getByText(/Ficou no aparelho/)).toBeVisible({ timeout: 30_000 })
  const depois = new Date().toISOString()
  await celular.screenshot({ path: 'telas/ler4.png', fullPage: true })

  await celular.reload()
  await expect(celular.getByText('1 documento espera a internet.')).toBeVisible()
  await celular.context().setOffline(false)
  const entregas = async () =>
    (
      await banco.buscar<DocumentoDoAlmoxarifado>(`${RAIZ}/almox_documentos`, {
        filtros: [['destino.funcionarioId', '==', 'pessoa-060']],
      })
    ).filter(({ quando }) => quando >= antes)
  await expect.poll(async () => (await entregas()).length, { timeout: 30_000 }).toBe(1)
  const [entrega] = await entregas()
  expect(entrega!.quando <= depois).toBe(true)
  expect(entrega).toMatchObject({ assinatura: { nome }, linhas: [{ itemId: bota!.id, tamanho: '40', ca: '38214' }] })
  await expect(celular.getByText('1 documento espera a internet.')).toBeHidden()
})
