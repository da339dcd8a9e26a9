import { z } from 'zod'
import { acaoDoEsocial, idDeRegistro } from '@/cadastro/esocial/servidor/acao'
import { ligarSozinho } from './ligarSozinho'
import { naTabelaDaEmpresa } from './tabelaDaEmpresa'

export default acaoDoEsocial({
  entrada: z.object({ empresaId: idDeRegistro, esquecerDecisoes: z.boolean().optional() }),
  executar: ({ empresaId, esquecerDecisoes }, contexto) =>
    naTabelaDaEmpresa(contexto, empresaId, tabela => ({
      ligadas: ligarSozinho(tabela, esquecerDecisoes),
      recusadas: [],
    })),
})
