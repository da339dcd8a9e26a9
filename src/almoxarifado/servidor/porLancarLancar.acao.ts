import { z } from 'zod'
import { umId } from '@/data/servidor/umId'
import { acaoDoAlmoxarifado } from './acao'
import { gravarDocumento } from './gravarDocumento'
import { lerPorLancar } from './porLancarNaMesa'

/** Com o direito e o alcance de quem lança, e a hora e o autor de quem entregou. */
export default acaoDoAlmoxarifado({
  entrada: z.object({ id: umId }),
  async executar({ id: chave }, contexto) {
    const { ator, banco } = contexto
    const caminho = `orgs/${ator.orgId}/almox_por_lancar/${chave}` as const
    const { documento, feitoPor, feitoEm, enviadoPor } = await lerPorLancar(banco, ator, caminho)
    return gravarDocumento(contexto, documento, {
      quem: { criadoPor: feitoPor, enviadoPor, lancadoPor: { uid: ator.uid, nome: ator.nome } },
      quando: feitoEm,
      async junto(t) {
        await lerPorLancar(t, ator, caminho)
        t.apagar(caminho)
      },
    })
  },
})
