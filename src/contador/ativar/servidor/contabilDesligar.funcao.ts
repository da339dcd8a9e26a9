/*
 * Turns the Central off after the confirmation word matches, clearing access and lock in one write
 * to the mark and noting it in the trail.
 */
import { z } from 'zod'
import { ehAdminDoAmbiente } from '../../direitos'
import { funcaoDaCentral } from '../../servidor/funcaoDaCentral'
import { anotarNaCentral } from '../../servidor/trilhaDaCentral'
import { conferirPalavra, mudarAMarca, naCentralInteira } from './centralNaMesa'

export default funcaoDaCentral({
  entrada: z.object({ confirmacao: z.string().max(100) }),
  quem: ehAdminDoAmbiente,
  async executar({ confirmacao }, contexto) {
    const { ator } = contexto
    conferirPalavra('desligar', confirmacao)
    await naCentralInteira(contexto, (t, { acesso, trava }) => {
      // A lock without access still goes on and gets cleared; with neither set there is nothing to
      // write.
      if (!acesso && !trava) return
      mudarAMarca(t, ator.orgId, { acesso: false, trava: false, motivo: 'desligada' })
      anotarNaCentral(t, ator, { acao: 'desligar' })
    })
  },
})
