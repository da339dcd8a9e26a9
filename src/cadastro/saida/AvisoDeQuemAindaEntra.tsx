/*
 * Warns that a person still has office roles through the accounts linked to their record, and
 * shows nothing when there is no phrase.
 */
import { onde } from '@nuvem/cliente/banco'
import { useCollection } from '@/data/leituras/ganchos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import type { Funcionario } from '../tipos'
import { fraseDeQuemAindaEntra, papeisNoEscritorio } from './papeisNoEscritorio'

/** Some quando alguém desliga a conta. */
export function AvisoDeQuemAindaEntra({ ficha: { id, nome } }: { ficha: Funcionario }) {
  const { data: contas } = useCollection('usuarios', onde('funcionarioId', '==', id))
  const { data: grupos, carregando } = useCollection('grupos')
  // Waits for the groups, since the roles are worked out from accounts and groups together.
  const frase = !carregando && fraseDeQuemAindaEntra(nome.trim().split(/\s+/)[0]!, papeisNoEscritorio(contas, grupos))
  return frase && <Aviso>{frase}</Aviso>
}
