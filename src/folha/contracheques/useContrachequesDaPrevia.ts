import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import type { RubricaDaEmpresa } from '@/convencoes/rubricas/rubricaDaEmpresa'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import type { Previa } from '../previa/tipos'
import { contrachequesDaPrevia } from './holeritesDaPrevia'

/**
 * Nada antes de as rubricas chegarem: sem os códigos, todo contracheque pareceria outro. Quem não as lê imprime sem
 * eles, e por isso não publica.
 */
export function useContrachequesDaPrevia({ contexto }: Previa) {
  const rubricas = useColecaoConferida<RubricaDaEmpresa>('esocial_tabelas', onde('tipo', '==', 'rubrica'))
  const erro = rubricas.semAcesso ? null : rubricas.erro
  const lidas = rubricas.carregando || erro ? null : rubricas.data
  return { erro, contracheques: useMemo(() => lidas && contrachequesDaPrevia(contexto, lidas), [contexto, lidas]) }
}
