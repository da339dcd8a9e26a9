import { recusa } from '@nuvem/comum/erros'
import type { Banco, Transacao } from '@nuvem/servidor/banco'
import type { Ator } from '@/sessao/permissoes/ator'
import { estaAoAlcance } from '@/sessao/permissoes/limites'
import type { DocumentoPorLancar } from '../tiposDoMaterial'

/** Só uma pessoa o resolve: a segunda a chegar ouve que já está, e quem não o vê também. */
export async function lerPorLancar(
  lugar: Pick<Banco | Transacao, 'ler'>,
  ator: Ator,
  caminho: string,
): Promise<DocumentoPorLancar> {
  const guardado = await lugar.ler<DocumentoPorLancar>(caminho)
  const aindaEspera =
    guardado && !guardado.negado && estaAoAlcance('almox_por_lancar', ator, { id: guardado.id, dados: { ...guardado } })
  if (!aindaEspera) throw recusa('Este documento já foi resolvido.')
  return guardado
}
