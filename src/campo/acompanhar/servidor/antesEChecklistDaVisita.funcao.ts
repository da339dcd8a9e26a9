import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { umId } from '@/data/servidor/umId'
import type { Posto } from '@/escalas/tipos'
import { temPapel } from '@/sessao/permissoes/ator'
import { NA_RUA } from '@/sessao/permissoes/conjuntos'
import { visitaNaMesa } from './envioDaVisita'
import { type AntesEChecklist, lerAntesEChecklist } from './lerAntesEChecklist'

export default funcao({
  entrada: z.object({ execId: umId, postoId: umId }),
  quem: ator => temPapel(ator, ...NA_RUA),
  async executar({ execId, postoId }, contexto): Promise<AntesEChecklist> {
    const daRota = await visitaNaMesa(contexto, execId, postoId)
    const raiz = `orgs/${contexto.ator.orgId}`
    const posto = await contexto.banco.ler<Posto>(`${raiz}/postos/${postoId}`)
    return lerAntesEChecklist(contexto, raiz, daRota, posto?.clienteId || null)
  },
})
