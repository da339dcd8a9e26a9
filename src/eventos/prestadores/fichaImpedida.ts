import type { Prestador } from '@/cadastro/prestador'
import { primeiroNome } from '@/data/texto/basico'

/** A ficha que não entra em evento nenhum; nulo para a que entra. A que se juntou a outra está inativa; a excluída falta. */
export function fichaImpedida(
  ficha: Pick<Prestador, 'nome' | 'status'> | null | undefined,
  nomeNaLista = '',
): { motivo: 'cadastro_bloqueado' | 'cadastro_inativo'; frase: string } | null {
  const nome = primeiroNome(ficha?.nome ?? nomeNaLista)
  if (!ficha)
    return { motivo: 'cadastro_inativo', frase: `${nome} não está mais no cadastro — fale com a coordenação.` }
  if (ficha.status === 'Bloqueado')
    return {
      motivo: 'cadastro_bloqueado',
      frase: `${nome} está com o cadastro BLOQUEADO — fale com a coordenação.`,
    }
  if (ficha.status !== 'Inativo') return null
  return { motivo: 'cadastro_inativo', frase: `${nome} está com o cadastro inativo — fale com a coordenação.` }
}
