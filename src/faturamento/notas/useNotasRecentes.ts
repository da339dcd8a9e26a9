import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import type { Dia } from '@/data/calendario/dias'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { juntarLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import type { NotaFiscalServico as Nota } from '../tipos'
import { EM_ANDAMENTO } from './situacaoDaNota'

/** As criadas desde o dia e, de qualquer idade, as que esperam resposta: uma nota velha também se cancela. */
export function useNotasRecentes(desde: Dia) {
  const novas = useCollection<Nota>('notas_fiscais', onde('criadaEm', '>=', desde))
  const andando = useCollection<Nota>('notas_fiscais', onde('situacao', 'in', [...EM_ANDAMENTO]))
  const data = useMemo(() => [...mapaPorId([...andando.data, ...novas.data]).values()], [novas.data, andando.data])
  return { data, ...juntarLeituras(novas, andando) }
}
