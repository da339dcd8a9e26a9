import { type Ator, atorPode, temPapel } from '@/sessao/permissoes/ator'
import { CAMPO } from '@/sessao/permissoes/conjuntos'
import { quemConfirmaAVistoria } from './regras/frota'
import type { ConfigDaFrota, Veiculo, Vistoria } from './tipos'

export const cuidaDaFrota = (quem: Ator): boolean => temPapel(quem, ...CAMPO)

type Recebedores = Pick<Veiculo & ConfigDaFrota, 'recebedoresUids' | 'recebedores'>

/** Quem dá baixa neste carro: os escolhidos para ele, os da frota ou, sem ninguém escolhido, quem tem o direito. */
export function confirmaVistorias(quem: Ator, veiculo: Recebedores, config: Recebedores): boolean {
  if (temPapel(quem, 'Admin')) return true
  const { origem, uids } = quemConfirmaAVistoria(veiculo, config)
  return origem === 'papel' ? atorPode(quem, 'frotaReceber') : uids.includes(quem.uid)
}

/** Também no telefone do posto, onde só a ficha diz quem a fez. */
export const registrouAVistoria = (
  { uid, perfil }: Pick<Ator, 'uid' | 'perfil'>,
  { motoristaUid, funcionarioId }: Pick<Vistoria, 'motoristaUid' | 'funcionarioId'>,
): boolean => motoristaUid === uid || (!!funcionarioId && funcionarioId === perfil?.funcionarioId)
