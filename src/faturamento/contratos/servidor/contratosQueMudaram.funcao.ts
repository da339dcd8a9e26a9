import { SEMPRE } from '@nuvem/comum/anteriores'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { type ComPassado, desdeQuandoVale, naData, ultimoDiaEmQue } from '@/data/passado/passado'
import { estaAoAlcance } from '@/sessao/permissoes/limites'
import { cuidaDoFaturamento } from '../../direitos'
import type { Contrato } from '../../tipos'
import { LEMBRADOS_DO_CONTRATO } from '../contratoNoMes'

/**
 * Quem só alcança alguns clientes ou empresas já não lê o contrato que passou a outro, e o serviço de antes ainda é ele que o
 * cobra: vai como se tivesse a vigência dos meses que foram seus.
 */
export default funcao({
  entrada: z.object({}),
  quem: cuidaDoFaturamento,
  async executar(_, { banco, ator }): Promise<Contrato[]> {
    const alcanca = ({ id, ...dados }: Contrato) => estaAoAlcance('contratos', ator, { id, dados })
    const contratos = await banco.buscar<Contrato & ComPassado>(`orgs/${ator.orgId}/contratos`)
    return contratos.flatMap(contrato => {
      const ultimo = ultimoDiaEmQue(contrato, alcanca)
      if (!ultimo) return []
      const { anteriores, ...deEntao }: Contrato & ComPassado = naData(contrato, ultimo)
      const { vigenciaInicio = '', vigenciaFim } = deEntao
      const desde = Object.keys(LEMBRADOS_DO_CONTRATO.porMes)
        .map(campo => desdeQuandoVale(contrato, campo, ultimo))
        .filter(dia => dia !== SEMPRE)
      return {
        ...deEntao,
        vigenciaInicio: [vigenciaInicio, ...desde].sort().at(-1)!,
        vigenciaFim: vigenciaFim && vigenciaFim < ultimo ? vigenciaFim : ultimo,
      }
    })
  },
})
