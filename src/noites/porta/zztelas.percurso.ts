/*
 * Walks through the door clock and the device and gate screens in a real browser, saving a picture
 * at each step. It first stores two people and one face, then runs the same check-in twice, on a
 * tablet and on a phone, and ends with the management pages. The steps depend on each other: the
 * face must be stored before the camera opens, and each screen is reached from the one before.
 */
import { DESCRITOR_DA_PRIMEIRA, percursoComCamera as percurso } from '@ferramentas/percursos/cameraFalsa'
import { CELULAR, RAIZ } from '@ferramentas/percursos/percurso'
import { expect, type Page } from '@playwright/test'

// The whole walk is one test with many fixed pauses, so the limit covers both devices together.
percurso.describe.configure({ timeout: 400_000 })
const DEMORA = { timeout: 60_000 }
const P = '/tmp/telas-porta'
percurso('telas', async ({ abrir, servidor, camera }) => {
  const { banco } = servidor.casa
  const zelia = {
    nome: 'Zélia Quintanilha',
    cpf: '390.533.447-05',
    funcoes: ['Segurança'],
    status: 'Ativo',
    podeAutorizarSubstituicao: true,
  }
  await banco.gravar(`${RAIZ}/prestadores/zelia`, zelia)
  // Dani copies Zélia's record but may not authorise an exchange, which leaves Zélia as the one of
  // the two who can.
  await banco.gravar(`${RAIZ}/prestadores/dani`, {
    ...zelia,
    nome: 'Dani Reis',
    cpf: '111.444.777-35',
    podeAutorizarSubstituicao: false,
  })
  // Links the helper's face descriptor to Zélia, so the check-in by camera has someone to
  // recognise.
  await banco.gravar(`${RAIZ}/biometria_eventos/de-zelia`, {
    funcionarioId: 'zelia',
    nome: zelia.nome,
    ativo: true,
    descriptor: DESCRITOR_DA_PRIMEIRA,
  })
  const fazer = async (nome: string, opcoes: object) => {
    // The camera options are spread last, so they win over a viewport option of the same name.
    const p: Page = await abrir('admin', '/evento-relogio', { ...opcoes, ...camera.aparelho })
    const foto = (passo: string) => p.screenshot({ path: `${P}/${nome}-${passo}.png` })
    await p.getByRole('combobox').click(DEMORA)
    await foto('0-casas')
    await p
      .getByRole('option', {
        name: (await banco.ler<{ localNome: string }>(`${RAIZ}/eventos/noite-em-curso`))!.localNome,
      })
      .click()
    await p.waitForTimeout(6000)
    await foto('1-descanso')
    await p.getByRole('button', { name: 'CHECK-IN' }).click(DEMORA)
    await p.waitForTimeout(1500)
    await foto('2-camera')
    await expect(p.getByText('Não sou eu')).toBeVisible(DEMORA)
    await foto('3-confirmar')
    // The outcome may be a dialog, an alert or the record region; first() keeps the check valid
    // when several are visible.
    await expect(
      p
        .getByRole('dialog')
        .or(p.getByRole('alert'))
        .or(p.getByRole('region', { name: 'Registro' }))
        .first(),
    ).toBeVisible(DEMORA)
    await p.waitForTimeout(700)
    await foto('4-depois')
    // With a dialog open, its signature option is pictured and then abandoned, including the
    // confirmation that may follow. Without one, the wait gives the result time to leave the
    // screen.
    if (await p.getByRole('dialog').isVisible()) {
      await p.getByText('Com rubrica').click()
      await foto('4b-rubrica')
      await p.getByRole('button', { name: 'Cancelar' }).click()
      const largar = p.getByRole('button', { name: /Sair|Descartar/ })
      if (await largar.isVisible()) await largar.click()
    } else await p.waitForTimeout(6000)
    if (await p.getByRole('button', { name: 'Fechar' }).isVisible())
      await p.getByRole('button', { name: 'Fechar' }).click()
    await p.getByRole('button', { name: 'CHECK-IN' }).click(DEMORA)
    await p.getByRole('button', { name: 'Digitar CPF ou telefone' }).click()
    await p.getByLabel('Seu CPF').fill('123')
    await p.getByRole('button', { name: 'Continuar' }).click()
    await foto('5-numero')
    // The second number is Dani's CPF, typed after the short '123' has been pictured.
    await p.getByLabel('Seu CPF').fill('111.444.777-35')
    await p.getByRole('button', { name: 'Continuar' }).click()
    await p.waitForTimeout(800)
    await foto('6-foto')
    await expect(p.getByRole('dialog')).toBeVisible(DEMORA)
    await foto('7-troca')
  }
  await fazer('tablet', { viewport: { width: 1024, height: 720 } })
  await fazer('celular', CELULAR)
  const aparelhos = await abrir('operacoes', '/app/eventos-aparelhos')
  await expect(aparelhos.getByRole('button', { name: /^Abrir Quiosque/ }).first()).toBeVisible(DEMORA)
  await aparelhos.screenshot({ path: `${P}/aparelhos.png` })
  await aparelhos
    .getByRole('button', { name: /^Abrir Quiosque/ })
    .first()
    .click()
  await aparelhos.waitForTimeout(500)
  await aparelhos.screenshot({ path: `${P}/aparelhos-painel.png` })
  const cel = await abrir('operacoes', '/app/eventos-aparelhos', CELULAR)
  await expect(cel.getByRole('button', { name: /^Abrir Quiosque/ }).first()).toBeVisible(DEMORA)
  await cel.screenshot({ path: `${P}/aparelhos-celular.png` })
  const port = await abrir('operacoes', '/app/eventos-portaria', CELULAR)
  await port.waitForTimeout(3000)
  await port.screenshot({ path: `${P}/portaria-celular.png` })
})
