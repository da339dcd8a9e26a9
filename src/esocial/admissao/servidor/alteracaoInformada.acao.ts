/*
 * Takes off the porGerar list an event that can be informed only on the government's site, and
 * notes it down under the company.
 */
import { z } from 'zod'
import { RecusaDoEsocial } from '@/cadastro/esocial/pendencia'
import { acaoDoEsocial } from '@/cadastro/esocial/servidor/acao'
import { umId } from '@/data/servidor/umId'
import { conferirLimites } from '@/sessao/servidor/limites'
import { COLECOES_DO_ESOCIAL } from '../../eventos/colecoes'
import { naMesa } from '../../eventos/servidor/mesa'
import { type EventoPorGerar, soNoSiteDoGoverno } from '../../porGerar'

export default acaoDoEsocial({
  entrada: z.object({ porGerarId: umId }),
  executar: ({ porGerarId }, contexto) =>
    naMesa(contexto, async mesa => {
      const registro = await mesa.ler<EventoPorGerar>(COLECOES_DO_ESOCIAL.porGerar, porGerarId)
      // Already gone, as on a repeated request: answers normally and notes nothing.
      if (!registro) return {}
      const { empresaId, funcionarioId, rotulo } = registro
      // The company and person to check come from the record, so it has to be read first.
      await conferirLimites(contexto, { empresa: empresaId, pessoa: funcionarioId })
      if (!soNoSiteDoGoverno(registro)) throw new RecusaDoEsocial('Este evento sai por aqui: complete o que lhe falta.')
      mesa.t.apagar(`${mesa.raiz}/${COLECOES_DO_ESOCIAL.porGerar}/${porGerarId}`)
      mesa.anotar('alteracaoInformada', empresaId, rotulo ?? '')
      return {}
    }),
})
