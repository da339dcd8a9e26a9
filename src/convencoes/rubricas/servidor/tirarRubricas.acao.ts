import { z } from 'zod'
import { acaoDoEsocial, idDeRegistro } from '@/esocial/servidor/acao'
import { podeTirarRubrica } from '../tabela/situacaoDaRubrica'
import { codigosPedidos, paraCadaRubrica } from './emLote'
import { naTabelaDaEmpresa } from './tabelaDaEmpresa'

export default acaoDoEsocial({
  entrada: z.object({ empresaId: idDeRegistro, codigos: codigosPedidos }),
  executar: ({ empresaId, codigos }, contexto) =>
    naTabelaDaEmpresa(contexto, empresaId, async tabela => {
      const { feitas, recusadas } = await paraCadaRubrica(tabela, codigos, (linha, eventos) => {
        const { motivo } = podeTirarRubrica(linha, eventos)
        if (motivo) return { motivo }
        tabela.tirar(linha)
        return null
      })
      return { tiradas: feitas, recusadas }
    }),
})
