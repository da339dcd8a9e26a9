/*
 * Changes the double-approval setting of the Central and records the change in the trail. The
 * config is read, compared and updated in the transaction that naCentralInteira opens, and it must
 * already exist.
 */
import { recusa } from '@nuvem/comum/erros'
import { z } from 'zod'
import { agoraEmISO } from '@/data/calendario/fuso'
import { ehAdminDoAmbiente } from '../../direitos'
import { funcaoDaCentral } from '../../servidor/funcaoDaCentral'
import { anotarNaCentral } from '../../servidor/trilhaDaCentral'
import type { ConfigDaCentral } from '../../tipos'
import { caminhoDaConfig, naCentralInteira } from './centralNaMesa'

export default funcaoDaCentral({
  entrada: z.object({ duplaAprovacao: z.boolean() }),
  quem: ehAdminDoAmbiente,
  executar: ({ duplaAprovacao }, contexto) =>
    naCentralInteira(contexto, async t => {
      const caminho = caminhoDaConfig(contexto.ator.orgId)
      const config = await t.ler<ConfigDaCentral>(caminho)
      if (!config) throw recusa('Ative a Central antes de mudar os ajustes dela.')
      // A config without the field counts as false, so asking for false there ends with no update,
      // no new change date and no trail entry.
      if ((config.duplaAprovacao ?? false) === duplaAprovacao) return
      t.atualizar(caminho, { duplaAprovacao, duplaAprovacaoMudadaEm: agoraEmISO() })
      // The trail keeps this sentence, so the history tells which mode was chosen without looking
      // up the config.
      const resumo = duplaAprovacao
        ? 'Toda publicação passa a esperar o administrador.'
        : 'Só esperam o administrador a linha de base, o desfazer e a mudança de regime.'
      anotarNaCentral(t, contexto.ator, { acao: 'configurar', resumo })
    }),
})
