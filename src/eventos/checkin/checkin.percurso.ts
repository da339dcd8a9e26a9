/*
 * Drives the check-in screen in a browser with a simulated camera, through two arrivals in a row.
 * First a person on the roster is let in by her face alone, then the camera switches to a second
 * face, which is registered through the quick window. The second half depends on the first having
 * finished, and each half is checked both on the screen and in the database.
 */
import { DESCRITOR_DA_PRIMEIRA, percursoComCamera as percurso } from '@ferramentas/percursos/cameraFalsa'
import { RAIZ } from '@ferramentas/percursos/percurso'
import { expect } from '@playwright/test'
import type { Prestador } from '@/cadastro/prestador'
import type { PresencaDeEvento } from '../tiposDaNoite'

percurso.describe.configure({ timeout: 200_000 })
const DEMORA = { timeout: 60_000 }

percurso(
  'a central recebe pela câmera quem está na escala, e cadastra quem chega sem ficha',
  async ({ abrir, servidor, camera }) => {
    const { banco } = servidor.meios
    const zelia = { nome: 'Zélia Quintanilha', cpf: '390.533.447-05', funcoes: ['Segurança'], status: 'Ativo' }
    await banco.gravar(`${RAIZ}/prestadores/zelia`, zelia)
    const rosto = { funcionarioId: 'zelia', nome: zelia.nome, ativo: true, descriptor: DESCRITOR_DA_PRIMEIRA }
    await banco.gravar(`${RAIZ}/biometria_eventos/de-zelia`, rosto)
    // The roster becomes this single person, which is what makes the count of missing people
    // exactly one.
    const escalada = { prestadorId: 'zelia', nome: zelia.nome, funcao: 'Segurança', confirmacao: 'confirmado' }
    await banco.atualizar(`${RAIZ}/eventos/noite-em-curso`, { escalados: [escalada] })

    const central = await abrir('operacoes', '/app/eventos-checkin?evento=noite-em-curso', camera.aparelho)
    await expect(central.getByText('1 ainda não chegaram')).toBeVisible()
    // Quem já tinha entrado, e deixou de estar na escala, continua lá dentro.
    const resumo = await central.getByText(/\d+ na casa agora/).innerText()
    // parseInt reads the leading number of the sentence, and the later check expects that baseline
    // plus one instead of a fixed total.
    const jaDentro = Number.parseInt(resumo, 10)
    await central.getByRole('button', { name: 'Abrir a câmera' }).click(DEMORA)
    await expect(central.getByText(/^Zélia Quintanilha entrou às \d/)).toBeVisible(DEMORA)
    await expect(central.getByText(`${jaDentro + 1} na casa agora`)).toBeVisible()
    await expect
      .poll(() => banco.ler<PresencaDeEvento>(`${RAIZ}/eventos_presencas/noite-em-curso__zelia`))
      .toMatchObject({ foraDaEscala: false, saidaEm: null })

    // The face must change before registering: with the first one still showing, the duplicate
    // check would point to Zélia.
    await camera.mostrar('segunda')
    await central.getByRole('button', { name: 'Cadastro rápido' }).click()
    const janela = central.getByRole('dialog', { name: 'Cadastro rápido' })
    await janela.getByLabel('Nome').fill('Nilo Barreto')
    await janela.getByLabel('CPF').fill('111.444.777-35')
    await janela.getByLabel('Chave PIX').fill('21999998888')
    // This hint appears only once the models and the camera are ready, so clicking earlier could
    // be refused.
    await expect(janela.getByText(/^De frente/)).toBeVisible(DEMORA)
    await janela.getByRole('button', { name: 'Cadastrar' }).click()
    await expect(central.getByText(/^Nilo cadastrado \(provisório\)/)).toBeVisible(DEMORA)
    // Queries again at each poll, by the formatted CPF, which is how the record is stored.
    const novo = async () =>
      (await banco.buscar<Prestador>(`${RAIZ}/prestadores`, { filtros: [['cpf', '==', '111.444.777-35']] }))[0]
    // The photo arrives after the success message, so it needs its own wait.
    await expect.poll(async () => (await novo())?.fotoUrl, DEMORA).toBeTruthy()
    await expect.poll(novo, DEMORA).toMatchObject({ provisorio: true, pixTipo: 'celular', temBiometria: true })
  },
)
