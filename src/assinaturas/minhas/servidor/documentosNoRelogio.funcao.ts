/*
 * Tells a time-clock device how many documents wait for one employee, unless the organisation has
 * the notice turned off.
 */
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { umId } from '@/data/servidor/umId'
import { conferirLimites } from '@/sessao/servidor/limites'
import { lerConfig } from '../../servidor/config'
import { chavesDeBusca } from '../../servidor/naMesa'
import type { Envelope } from '../../tipos'
import { minhaVez } from './meusDocumentos'

/** Quantos documentos esperam por quem acaba de bater o ponto. Só o número: no relógio, a fila também lê. */
export default funcao({
  entrada: z.object({ funcionarioId: umId }),
  // A device without a profile passes too, since undefined differs from 'eventos'.
  quem: ({ role, perfil }) => role === 'Dispositivo' && perfil?.dispositivoTipo !== 'eventos',
  async executar({ funcionarioId }, contexto): Promise<number> {
    const { ator, banco } = contexto
    await conferirLimites(contexto, { pessoa: funcionarioId })
    if (!(await lerConfig(banco, ator.orgId)).avisoNoRelogio) return 0
    const chaves = chavesDeBusca({ funcionarioId })
    // The search finds every running envelope that lists the person, whatever the order; minhaVez
    // then drops those where someone else must answer first.
    const emCurso = await banco.buscar<Envelope>(`orgs/${ator.orgId}/assinaturas`, {
      filtros: [
        ['pessoas', 'array-contains', chaves[0]!],
        ['situacao', '==', 'em_curso'],
      ],
    })
    const agora = new Date().toISOString()
    return emCurso.filter(envelope => minhaVez(envelope, chaves, agora)).length
  },
})
