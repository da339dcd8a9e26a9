/*
 * Runs the automatic linking on request for one company, optionally disregarding people's
 * decisions. recusadas is always empty because ligarSozinho reports only the links it made.
 */
import { z } from 'zod'
import { acaoDoEsocial } from '@/cadastro/esocial/servidor/acao'
import { umId } from '@/data/servidor/umId'
import { ligarSozinho } from './ligarSozinho'
import { naTabelaDaEmpresa } from './tabelaDaEmpresa'

export default acaoDoEsocial({
  entrada: z.object({ empresaId: umId, esquecerDecisoes: z.boolean().optional() }),
  executar: ({ empresaId, esquecerDecisoes }, contexto) =>
    naTabelaDaEmpresa(contexto, empresaId, tabela => ({
      ligadas: ligarSozinho(tabela, esquecerDecisoes),
      recusadas: [],
    })),
})
