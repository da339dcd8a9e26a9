/*
 * Turns the Central on for the org once the confirmation word matches. The config, the mark and
 * the trail entry are written through one transaction.
 */
import { z } from 'zod'
import { agoraEmISO } from '@/data/calendario/fuso'
import { ehAdminDoAmbiente } from '../../direitos'
import { funcaoDaCentral } from '../../servidor/funcaoDaCentral'
import { anotarNaCentral } from '../../servidor/trilhaDaCentral'
import { caminhoDaConfig, conferirPalavra, mudarAMarca, naCentralInteira } from './centralNaMesa'

export default funcaoDaCentral({
  entrada: z.object({ confirmacao: z.string().max(100) }),
  quem: ehAdminDoAmbiente,
  async executar({ confirmacao }, contexto) {
    const { ator } = contexto
    conferirPalavra('ativar', confirmacao)
    await naCentralInteira(contexto, async (t, { acesso, ativadaEm }) => {
      // Already on: a repeated call writes no mark and no trail entry.
      if (acesso) return
      const caminho = caminhoDaConfig(ator.orgId)
      // An existing config is left alone, so turning the Central back on keeps the earlier
      // duplaAprovacao choice.
      if (!(await t.ler(caminho))) t.criar(caminho, { duplaAprovacao: false })
      const motivo = ativadaEm ? 'religada' : 'ativada'
      mudarAMarca(t, ator.orgId, { acesso: true, ativadaEm: ativadaEm ?? agoraEmISO(), motivo })
      anotarNaCentral(t, ator, { acao: 'ativar' })
    })
  },
})
