/*
 * Drives the ping round trip end to end: a supervisor's page stays open with a simulated location,
 * the central's session writes a ping for that uid, and the stored documents are polled until the
 * ping is marked answered and the position appears.
 */
import { CELULAR, percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { documentoPorCaminho, gravarDocumento } from '@nuvem/cliente/banco'
import { expect } from '@playwright/test'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'

percurso(
  'a central pergunta onde o supervisor está, e o telefone dele responde sozinho',
  async ({ abrir, servidor, nuvemDe }) => {
    const { uid } = QUEM_ENTRA.supervisor
    await abrir('supervisor', '/app/mensagens', {
      ...CELULAR,
      permissions: ['geolocation'],
      geolocation: { latitude: -22.9035, longitude: -43.2096, accuracy: 12 },
    })
    const { banco } = await nuvemDe('operacoes')
    const guardado = (colecao: string) => servidor.meios.banco.ler(`${RAIZ}/${colecao}/${uid}`)

    // The page must already be open here, because nothing in the test touches it after this write.
    await gravarDocumento(documentoPorCaminho(banco, `${RAIZ}/equipe_pings/${uid}`), { de: 'Central' })
    await expect.poll(() => guardado('equipe_pings')).toMatchObject({ atendidoEm: expect.any(String) })
    await expect
      .poll(() => guardado('equipe_localizacoes'))
      .toMatchObject({ uid, lat: -22.9035, lng: -43.2096, precisaoM: 12 })
  },
)
