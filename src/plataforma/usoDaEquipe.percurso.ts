/*
 * Signed in as the team, writes a usage record for `plataforma`, which must be accepted, and one
 * for `outro`, which must be refused, first with no environment chosen and then in the
 * demonstration one.
 */
import { percurso } from '@ferramentas/percursos/percurso'
import { documentoPorCaminho, gravarDocumento } from '@nuvem/cliente/banco'
import { expect } from '@playwright/test'

percurso('a equipe que só atende a demonstração conta o seu uso, e não o de um cliente', async ({ nuvemDe }) => {
  const nuvem = await nuvemDe('equipe')
  const contar = (orgId: string) =>
    gravarDocumento(documentoPorCaminho(nuvem.banco, 'uso_dados', `${orgId}_dia_0`), { orgId, leituras: 1 })
  for (const ambiente of [undefined, 'demonstracao']) {
    nuvem.escolherAmbiente(ambiente)
    await contar('plataforma')
    await expect(contar('outro')).rejects.toMatchObject({ code: 'permission-denied' })
  }
})
