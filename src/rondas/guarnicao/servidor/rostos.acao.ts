/*
 * Reads the mission, looks up the biometrics of its crew alone and pairs each usable record with
 * the name in the crew list. It writes nothing, so it works on the database directly, without a
 * transaction.
 */
import { recusarSe } from '@nuvem/comum/erros'
import { z } from 'zod'
import type { Autorizador } from '@/data/rosto/autorizacao'
import { umId } from '@/data/servidor/umId'
import type { BiometriaFacial } from '@/ponto/tipos'
import { abrirEscolta } from '../../escolta/servidor/abrirEscolta'
import { acaoDaEscolta } from '../../escolta/servidor/acao'

/** Os rostos cadastrados da guarnição, para o chefe conferir a saída no telefone dele. */
export default acaoDaEscolta({
  entrada: z.object({ escoltaId: umId }),
  async executar({ escoltaId }, { banco, ator }): Promise<{ rostos: Autorizador[] }> {
    const { equipe, confirmacaoFacial, status } = await abrirEscolta(banco, ator, escoltaId, 'chefe')
    // Once the mission has left, its faces are no longer handed out.
    recusarSe(!(confirmacaoFacial && status === 'planejada') && 'Esta missão não espera a confirmação pelo rosto.')
    const guardados = await banco.buscar<BiometriaFacial>(`orgs/${ator.orgId}/biometria`, {
      filtros: [['funcionarioId', 'in', equipe.map(({ funcionarioId }) => funcionarioId)]],
    })
    const nomes = new Map(equipe.map(({ funcionarioId, nome }) => [funcionarioId, nome]))
    // Inactive records and those with no descriptor are dropped, so the list can be shorter than
    // the crew, or empty.
    return {
      rostos: guardados.flatMap(({ funcionarioId, ativo, descriptor }) =>
        ativo && descriptor?.length ? { funcionarioId, nome: nomes.get(funcionarioId) ?? '', descriptor } : [],
      ),
    }
  },
})
