/*
 * Plays both ends of the line between the control room and a supervisor's phone: a position
 * request that the phone answers by itself, then an alarm that waits for a person. Requests are
 * written with the operations account, and results are read back through the server's database.
 */
import { documentoPorCaminho, gravarDocumento } from '@nuvem/cliente/banco'
import { expect } from '@playwright/test'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'
import { CELULAR, percurso, RAIZ } from '../../../ferramentas/percursos/percurso'

percurso(
  'a central pergunta onde o supervisor está, e o alarme fica no telefone dele até "Entendi"',
  async ({ abrir, servidor, nuvemDe }) => {
    const { uid } = QUEM_ENTRA.supervisor
    const telefone = await abrir('supervisor', '/app/mensagens', {
      ...CELULAR,
      permissions: ['geolocation'],
      geolocation: { latitude: -22.9035, longitude: -43.2096, accuracy: 12 },
    })
    const { banco } = await nuvemDe('operacoes')
    // Each collection holds the document under the supervisor's uid, so guardado reads back the
    // very one mandar wrote.
    const mandar = (colecao: string, dados: object) =>
      gravarDocumento(documentoPorCaminho(banco, `${RAIZ}/${colecao}/${uid}`), { ...dados })
    const guardado = (colecao: string) => servidor.casa.banco.ler(`${RAIZ}/${colecao}/${uid}`)

    await mandar('equipe_pings', { pedidoEm: new Date().toISOString() })
    await expect.poll(() => guardado('equipe_pings')).toMatchObject({ atendidoEm: expect.any(String) })
    // Read once, without polling: the position must already be stored by the time the request is
    // marked as answered.
    expect(await guardado('equipe_localizacoes')).toMatchObject({ uid, lat: -22.9035, lng: -43.2096, precisaoM: 12 })

    await mandar('equipe_avisos', {
      texto: 'Volte à base agora.',
      de: 'Central',
      criadoEm: new Date().toISOString(),
      lidoEm: null,
      alarme: true,
    })
    const alarme = telefone.getByRole('alertdialog', { name: '🚨 ALARME DA CENTRAL' })
    await expect(alarme).toContainText('Volte à base agora.')
    // Starting at the corner and as large as the viewport, the alarm has to cover the whole phone
    // screen.
    expect(await alarme.boundingBox()).toMatchObject({ x: 0, y: 0, ...CELULAR.viewport })
    await alarme.getByRole('button', { name: 'Entendi ✔' }).click()
    await expect(alarme).toBeHidden()
    // The alarm may vanish before the reading time reaches the server, hence the poll.
    await expect.poll(() => guardado('equipe_avisos')).toMatchObject({ lidoEm: expect.any(String) })
  },
)
