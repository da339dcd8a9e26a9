import { ErroDaNuvem } from '@nuvem/comum/erros'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { caminhoDaFicha } from '@/cadastro/servidor/fichas'
import type { Funcionario } from '@/cadastro/tipos'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import type { RespostaDoPortalMeu } from '../tipos'

/** Quem está no portal, e o que as partes dele leem: só da própria pessoa. */
export interface QuemPedeNoPortal {
  contexto: Contexto
  ambiente: string
  uid: string
  ficha: Funcionario
  hoje: string
  agora: string
}

export type ParteDoPortal<Dados> = (quem: QuemPedeNoPortal, mes: string) => Promise<RespostaDoPortalMeu<Dados>>

export async function quemPedeNoPortal(contexto: Contexto): Promise<QuemPedeNoPortal> {
  const { orgId: ambiente, uid, portal } = contexto.ator
  const ficha = portal && (await contexto.banco.ler<Funcionario>(caminhoDaFicha(ambiente, portal.funcionarioId)))
  if (!ficha) throw new ErroDaNuvem('permission-denied', 'O seu acesso ao portal está desligado. Fale com o RH.')
  return { contexto, ambiente, uid, ficha, hoje: hoje(), agora: agoraEmISO() }
}
