/*
 * Reads the 'orcamentos' collection through the shared reading hook.
 */
import { useCollection } from '@/data/leituras/ganchos'

export const useOrcamentos = () => useCollection('orcamentos')
