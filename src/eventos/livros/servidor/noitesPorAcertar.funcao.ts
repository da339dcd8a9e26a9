/*
 * Lets someone who closes months ask the server which nights are pending, with both months checked
 * on entry.
 */
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { ehMes } from '@/data/calendario/dias'
import { estaAoAlcance } from '@/sessao/permissoes/limites'
import { fechaAlgumMes } from '../direitos'
import { lerNoitesPorAcertar } from './lerNoitesPorAcertar'

const mes = z.string().refine(ehMes)

export default funcao({
  entrada: z.object({ de: mes, ate: mes }),
  quem: fechaAlgumMes,
  // The search covers the whole organization, and the caller's own limits decide just which nights
  // are named.
  executar: (meses, { banco, ator }) =>
    lerNoitesPorAcertar(banco, ator.orgId, meses, noite =>
      estaAoAlcance('eventos_em_lista', ator, { id: noite.id, dados: { ...noite } }),
    ),
})
