/*
 * Walks through a round in the browser with two people: the supervisor, on a phone whose position
 * the test controls, and the operations desk, which sees the early exit. It relies on the example
 * data, where this route has a finished run from the night before and none for tonight. Each step
 * waits for its effect on the screen before the next, and the end checks what reached the server.
 */
import { navegar } from '@ferramentas/percursos/gestos'
import { CELULAR, percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect } from '@playwright/test'
import type { ParadaDaRota, RotaDaNoite } from '../../tipos'
import type { ExecucaoDaRota } from '../../tiposDaNoite'

const FOTO = {
  name: 'porta.png',
  mimeType: 'image/png',
  buffer: Buffer.from(
    'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
    'base64',
  ),
}
const aqui = ({ lat, lng }: ParadaDaRota) => ({ latitude: lat!, longitude: lng!, accuracy: 8 })

percurso(
  'o telefone marca a chegada e a saída do supervisor, e a central vê a parada que ele deixou cedo',
  async ({ abrir, servidor }) => {
    const { banco } = servidor.meios
    const rota = (await banco.ler<RotaDaNoite>(`${RAIZ}/eventos_rotas/rota-da-noite-1`))!
    const [primeira, segunda] = rota.paradas as [ParadaDaRota, ParadaDaRota]
    const celular = await abrir('supervisor', '/app/eventos-campo-rota', {
      ...CELULAR,
      permissions: ['geolocation'],
      geolocation: aqui(primeira),
    })
    const casa = ({ localNome }: ParadaDaRota) => celular.getByRole('article', { name: localNome })
    await celular.getByRole('button', { name: 'Iniciar a rota' }).click()
    // The arrival must be on screen before the phone moves on, otherwise there would be no stay to
    // cut short.
    await expect(casa(primeira).getByText(/^chegou \d/)).toBeVisible()

    const [tarefa] = rota.obrigacoes as [string]
    await casa(primeira).getByLabel('Foto da tarefa').setInputFiles(FOTO)
    await expect(casa(primeira).getByRole('button', { name: tarefa })).toContainText('feito')
    await casa(primeira).getByRole('button', { name: 'Anotar alguma coisa desta casa' }).click()
    await celular.getByLabel('O que você viu').fill('Portão lateral aberto')
    await celular.getByRole('button', { name: 'Registrar' }).click()
    await expect(casa(primeira).getByText('Portão lateral aberto')).toBeVisible()

    // One jump both leaves the first house and enters the second. The stay lasted seconds, which
    // rounds to 0 minutes, under the agreed 15.
    await celular.context().setGeolocation(aqui(segunda))
    const aviso = `Você ficou 0 min em ${primeira.localNome} — o combinado é 15. A central é avisada.`
    await expect(celular.getByText(aviso)).toBeVisible()
    await expect(casa(segunda).getByText(/^chegou \d/)).toBeVisible()
    await expect(casa(primeira).getByRole('button', { name: 'Anotar' })).toBeDisabled()

    const central = await abrir('operacoes', '/app')
    await navegar(central, '/app/eventos-aovivo')
    const curta = `Ficou 0 min em ${primeira.localNome} — o combinado é 15.`
    await expect(central.getByText(curta)).toBeVisible()
    // Filtering on an open run leaves out the example run of the previous night, which belongs to
    // the same route but has an end.
    const feitas = () =>
      banco.buscar<ExecucaoDaRota>(`${RAIZ}/eventos_rotas_execucoes`, {
        filtros: [
          ['rotaId', '==', rota.id],
          ['finalizadaEm', '==', null],
        ],
      })
    await expect.poll(async () => (await feitas())[0]!.trilha.length).toBeGreaterThan(0)
    // The empty object accepts the second task in whatever state, but has to be there, since the
    // lengths of the lists must match.
    await expect
      .poll(async () => (await feitas())[0]!.passagens[0])
      .toMatchObject({ tarefas: [{ nome: tarefa, fotoId: expect.any(String) }, {}] })
  },
)
