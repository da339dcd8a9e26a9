import { useCollection } from '@/data/leituras/ganchos'
import type { Orcamento } from './orcamento'

export const useOrcamentos = () => useCollection<Orcamento>('orcamentos')
