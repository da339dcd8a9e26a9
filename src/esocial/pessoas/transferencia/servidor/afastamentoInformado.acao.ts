/*
 * Appends the key of one absence to the list kept on a transfer, marking it as already reported.
 * The transfer is read first, because it names the two companies whose limits are checked and the
 * person whose name goes into the log. The write touches only that list, and both companies then
 * get the same note.
 */
import { z } from 'zod'
import { RecusaDoEsocial } from '@/cadastro/esocial/pendencia'
import { acaoDoEsocial } from '@/cadastro/esocial/servidor/acao'
import { umId } from '@/data/servidor/umId'
import { conferirLimites } from '@/sessao/servidor/limites'
import { COLECOES_DO_ESOCIAL } from '../../../eventos/colecoes'
import { naMesa } from '../../../eventos/servidor/mesa'
import { fichaPedida } from '../../servidor/daPessoa'
import type { TransferenciaEntreEmpresas } from '../transferencia'

export default acaoDoEsocial({
  entrada: z.object({ transferenciaId: umId, chave: z.string().min(1).max(300) }),
  executar: ({ transferenciaId, chave }, contexto) =>
    naMesa(contexto, async mesa => {
      const registro = await mesa.ler<TransferenciaEntreEmpresas>(COLECOES_DO_ESOCIAL.transferencias, transferenciaId)
      if (!registro) throw new RecusaDoEsocial('Não há transferência registrada para esta pessoa.')
      // A transfer with no list yet counts as having an empty one. With ['a'] stored and 'b'
      // received, the list below is rewritten as ['a', 'b'].
      const { empresaOrigemId, empresaDestinoId, funcionarioId, afastamentosInformados = [] } = registro
      await conferirLimites(contexto, { empresa: [empresaOrigemId, empresaDestinoId] })
      const { nome } = await fichaPedida(mesa, funcionarioId)
      mesa.t.atualizar(`${mesa.raiz}/${COLECOES_DO_ESOCIAL.transferencias}/${transferenciaId}`, {
        afastamentosInformados: [...afastamentosInformados, chave],
      })
      for (const id of [empresaOrigemId, empresaDestinoId]) mesa.anotar('afastamentoInformado', id, nome)
      return { transferenciaId }
    }),
})
