/*
 * Takes a first and a last month, refuses values that `ehMes` rejects, and reads the nights to
 * settle in the caller's organisation.
 */
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { ehMes } from '@/data/calendario/dias'
import { fechaAlgumMes } from '../direitos'
import { lerNoitesPorAcertar } from './lerNoitesPorAcertar'

const mes = z.string().refine(ehMes)

export default funcao({
  entrada: z.object({ de: mes, ate: mes }),
  quem: fechaAlgumMes,
  executar: ({ de, ate }, { banco, ator }) => lerNoitesPorAcertar(banco, ator.orgId, de, ate),
})
